using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A captioned button: a push button, a toggle, or a row of a tree that can be folded.</summary>
sealed class ControlPanelButton : ControlPanelBaseButton
{
    // Automatic wrapping would split a word in these.
    static readonly Dictionary<string, string> TwoLineCaptions =
        new[] { "保存\n默认动作", "读取\n默认动作", "镜像动作\n全身", "pose\n混合模式", "FK\n骨骼列表" }
            .ToDictionary(static caption => caption.Replace("\n", ""));

    ButtonType buttonType;
    Image? circelBackground;

    public Label text { get; private set; } = null!;

    /// <summary>The depth of a tree row.</summary>
    public int col { get; set; }

    /// <summary>Makes a tree row toggle its picked state instead of folding.</summary>
    public bool isMultiSelect { get; set; }

    public bool isExtended
    {
        get;
        set
        {
            field = value;
            circelBackground?.Color = value ? ButtonDefines.enableTextColor : Look.Black;
        }
    }

    /// <summary>The object is named after the parameter, or after the caption if there is none.</summary>
    public static ControlPanelButton Create(RectNode parent, ButtonParams parms, Vector2 size)
    {
        var node = parent.New(parms.eventParms as string ?? parms.name!).Fix(size.X, size.Y);
        node.AddImage(ButtonDefines.unSelectAColor, Look.Corner, hitTarget: true);
        var button = node.Add<ControlPanelButton>();
        button.text = AddCaption(node, TwoLineCaptions.GetValueOrDefault(parms.name!, parms.name!));
        if (parms.hasNoEffect) button.text.Color = ButtonDefines.disableTextColor;
        button.buttonType = parms.type;
        if (parms.type == ButtonType.ExtendToggle) button.circelBackground = Kit.Dot(node);
        if (parms.newEvent is EventKey<bool, object> key) button.eventKey = new(key);
        button.isExtended = false;
        button.SwitchState(parms.beginState);
        return button;
    }

    public void SwitchState(ButtonState state)
    {
        Interactable = state != ButtonState.Disable;
        isSelected = state == ButtonState.Selected;
    }

    protected override void OnPointerClick()
    {
        var isPush = buttonType == ButtonType.SingleButton;
        if (buttonType == ButtonType.ExtendToggle && isSelected && !isMultiSelect) isExtended = !isExtended;
        else if (!isPush) isSelected = !isSelected;
        eventKey?.Post(isPush || isSelected, Object.Name);
    }

    protected override void ShowState() => Face!.Color = isSelected ? ButtonDefines.selectAColor : ButtonDefines.unSelectAColor;
}
