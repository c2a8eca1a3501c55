/*
 * Supplies the shared digit view with the foot's diagram and sliders. The captions double as the
 * keys with which values are read from the rig and posted back to it, so renaming one changes
 * both.
 */
using Tovix3;

namespace RuruzAdi;

/// <summary>The toes, instep and heel of one foot.</summary>
sealed class ControlPanelFootView()
    : ControlPanelDigitView("CONTROL_PANEL_FOOT_VIEW_EVENT", "CONTROL_PANEL_FOOT_VIEW_VALUE", "Foot", "脚掌")
{
    protected override Diagram RightDiagram => Diagrams.Foot;
    protected override EditedPart PartOf(FKComponet figure) => figure.Foot(IsRight);
    protected override IEnumerable<string> Sliders => ["旋转", "脚尖", "脚背", "脚后跟", "握合度", "开合度"];

    protected override float ReadSlider(IKComponent rig, string slider) => rig.GetDictValue(slider, IsRight);
    protected override void PostSlider(string slider, float value) =>
        EventManager.Post(IKComponent.CHANGE_FOOTGERS, slider, value, IsRight);
}
