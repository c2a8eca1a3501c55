/*
 * Lights one button for each body part whose IK handle has full pose weight, and writes 1 or 0 to
 * that weight on a click; HandleOf links button names to handles.
 */
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>Chooses the parts of the body that take on a pose when one is played.</summary>
sealed class ControlPanelPoseMixView() : ControlPanelBaseView("CONTROL_PANEL_MAIN_POSE_MIX_EVENT", "CONTROL_PANEL_MAIN_POSE_MIX_EVENT")
{
    public override void Refresh()
    {
        ShowDiagram(Diagrams.PoseMix);
        ShowBodyButtons("pose混合模式");
        leftDownGrid.Set(Row(eventKey,
            new[] { "手掌", "手臂", "身体与腿部", "腿部", "上半身" }.Select(static part => Push(part).WithoutEffect())));
        rightUpGrid.Set(DefaultPoseButtons);
    }

    public override void UpdateSelect(string[] ikfkNames)
    {
        // A partial weight such as 0.5 shows as unpicked, and so does a name that has no handle.
        foreach (var (name, button) in buttonDic) button.isSelected = HandleOf(name)?.poseWeight == 1;
    }

    protected override void OnBtnClick(bool isOn, string name) => HandleOf(name)?.poseWeight = isOn ? 1 : 0;

    static IKCtrl? HandleOf(string name) => Enum.TryParse<IKtype>(name, ignoreCase: true, out var type) ? Rig?.GetIK(type) : null;
}
