/*
 * Bends the digits of one hand or foot, with subclasses supplying the diagram, the slider captions
 * and the way values are read and posted. Refresh shows either the pickable diagram or the slider
 * panel with its thumbnail, depending on isControlMode, for the side in IsRight. A moved slider
 * posts its value, and then the sliders are read back from the rig, so they show the rig's state
 * and not the raw input. Picking stays with the base class, which asks HandleName for the engine's
 * names.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.IKFKOperation.Types;

namespace RuruzAdi;

/// <summary>One hand or foot. In control mode its joints are picked on a diagram; in drive mode sliders bend it.</summary>
/// <param name="part">The word for it in the names of bones.</param>
/// <param name="partCaption">The word for it on buttons.</param>
abstract class ControlPanelDigitView(string keyName, string valueKeyName, string part, string partCaption)
    : ControlPanelPickingView(keyName, keyName)
{
    const float ThumbnailScale = 0.44f;

    readonly EventKey<float, object> valueKey = new(valueKeyName);
    readonly Dictionary<string, ControlPanelSlider> driveButtons = [];
    RectNode drivePanel = null!;
    DiagramGraphic thumbnail = null!;
    bool isControlMode = true;

    /// <summary>
    /// Read on each use by HandleName, Refresh and the subclasses, so call Refresh after setting it
    /// or the diagram keeps showing the old side.
    /// </summary>
    public bool IsRight { get; set; } = true;

    protected abstract Diagram RightDiagram { get; }

    /// <summary>The sliders' captions, from the bottom up.</summary>
    protected abstract IEnumerable<string> Sliders { get; }

    protected override ButtonParams[] RightUpButtons => isControlMode ? base.RightUpButtons : [];

    /// <summary>The name of the button that changes sides, whichever side is shown.</summary>
    string FlipName => "切换至左" + partCaption;

    protected abstract float ReadSlider(IKComponent rig, string slider);
    protected abstract void PostSlider(string slider, float value);

    /// <summary>
    /// Joins side, part and button: for the right hand, a button "X" gives "RightHandX". The "ik"
    /// name is used if the engine knows it as an IK handle, otherwise the "fk" name.
    /// </summary>
    protected override string HandleName(string button)
    {
        var name = (IsRight ? "Right" : "Left") + part + button;
        return IKFKControlCom.Get.IsIK("ik" + name) ? "ik" + name : "fk" + name;
    }

    protected override void Created()
    {
        base.Created();
        drivePanel = round.New("drivePanel").Fill();
        // Keeps the sliders clear of the single row of buttons in the bottom corners.
        drivePanel.InsetLow = new(0, ControlPanelButtonGrid.ButtonSize.Y + Grid.Gap);
        foreach (var (row, name) in Sliders.Index())
        {
            driveButtons[name] = ControlPanelSlider.Create(drivePanel, name, row, valueKey);
            driveButtons[name].EditBegan += ControlPanelMainView.BeginEdit;
        }
        thumbnail = drivePanel.New("thumbnail").Fill().Add<DiagramGraphic>();
        // Starts the thumbnail above the topmost slider: with six sliders, at six times the slider
        // height.
        thumbnail.Node.InsetLow = new(0, driveButtons.Count * ControlPanelSlider.Height);
        this.Listen(valueKey, (value, slider) => onValueChanged(value, (string)slider));
    }

    public override void Refresh()
    {
        var side = IsRight ? BodySide.Right : BodySide.Left;
        var diagram = RightDiagram with { Side = side, Spots = [.. RightDiagram.Spots.Select(spot => spot with { Side = side })] };
        ShowDiagram(diagram);
        thumbnail.Diagram = diagram with { Scale = diagram.Scale * ThumbnailScale };
        center.Object.Active = isControlMode;
        drivePanel.Object.Active = !isControlMode;
        leftUpGrid.Set(Row(eventKey, ModeButtons(isControlMode ? "控制模式" : "驱动模式", "控制模式", "驱动模式")));
        leftDownGrid.Set(Push("切换至躯干").Posts(eventKey));
        rightDownGrid.Set(Push(IsRight ? FlipName : "切换至右" + partCaption).Posts(eventKey, FlipName));
        // Comes last because it shows the picks on the buttons that ShowDiagram has made.
        base.Refresh();
    }

    public override void UpdateSelect(string[] ikfkNames)
    {
        base.UpdateSelect(ikfkNames);
        ShowValues();
    }

    void ShowValues()
    {
        // The sliders are hidden in control mode, and without a figure there is nothing to read.
        if (isControlMode || Rig is not { } rig) return;
        foreach (var (name, slider) in driveButtons) slider.SetValue(ReadSlider(rig, name));
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        if (name is "控制模式" or "驱动模式")
        {
            isControlMode = name == "控制模式";
            Refresh();
            // Refresh has emptied the picks and read no slider values; UpdateSelect is what fills
            // in both.
            EventManager.Post(UIEvent.CONTROL_PANEL_UPDATE_SELECT);
        }
        else if (name == FlipName)
        {
            IsRight = !IsRight;
            Refresh();
            ShowPart();
            // The engine's selection still belongs to the side just left.
            ControlPanelMainView.Send(new() { OperType = OperType.ClearSelect });
        }
        else if (name == "切换至躯干") WindowKey.Post(isOn: true, name);
        else base.OnBtnClick(isOn, name);
    }

    void onValueChanged(float value, string slider)
    {
        PostSlider(slider, value);
        ShowValues();   // a slider for all fingers moves those of each finger
    }
}
