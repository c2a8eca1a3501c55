using Tovix3;
using static Tovix3.SwitchDisplay.Types;
using static Tovix3.ViewOperation.Types;

namespace RuruzAdi;

/// <summary>Operations on the current view, the kinds of object that the main view and the mini view show, and the AI panel.</summary>
public sealed class BottomMenuExtraInfo : Menu
{
    const string ViewPath = "功能视图_";
    const string ChooseViewLabel = "选定视图";

    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT");
    public static readonly ClickKey<DisplayType> disTypeKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT_disType");

    /// <summary>Each type's value is also its bit in a camera's layer mask.</summary>
    static readonly (string Label, DisplayType Type)[] displayTypes =
    [
        ("角色", DisplayType.Actor),
        ("道具", DisplayType.Prop),
        ("面片", DisplayType.Quad),
        ("特效", DisplayType.Effect),
        ("摄像机", DisplayType.Camera),
        ("灯光", DisplayType.Light),
        ("路径", DisplayType.Path),
        ("定位器", DisplayType.Locator),
        ("IK", DisplayType.Ik),
        ("FK", DisplayType.Fk),
        ("控制器", DisplayType.SubLine),
        ("网格", DisplayType.Mesh),
    ];

    bool isSetMiniShowType;

    public BottomMenuExtraInfo()
    {
        LogClicks(evtKey);
        On(evtKey, "视图功能", static isOn => Bottom.Open(2, isOn, ViewRow));
        On(evtKey, "AI生图", static isOn => EventManager.Post(UIEvent.SHOW_AI_PANEL, isOn));
        On(evtKey, ViewPath + ChooseViewLabel, static _ => SendOperation(Operation.ChooseView));
        On(evtKey, ViewPath + "新建视图", static _ => SendOperation(Operation.NewView));
        On(evtKey, ViewPath + "快照视图", static _ => TakeSnapshot());
        On(evtKey, ViewPath + "显示类型", isOn => OpenDisplayTypes(isOn, isMini: false));
        On(evtKey, ViewPath + "Mini类型", isOn => OpenDisplayTypes(isOn, isMini: true));
        On(disTypeKey, SetShown);
        On(evtKey, SetShownByPath);
    }

    /// <summary>Takes a picture of the view. The host sets this, because it knows where to store the picture.</summary>
    public static Action TakeSnapshot { get; set; } = static () => SendOperation(Operation.CopyView);

    int curDisState => (int)(isSetMiniShowType ? LayerCom.Get.cameraMini : LayerCom.Get.cameraMain).Mask;

    // Camera 0 is the default view, which cannot be selected.
    static ButtonState ChooseState(CameraNode? camera) => camera is { CameraIndex: not 0 } ? ButtonState.Enable : ButtonState.Disable;

    static ButtonParams[] ViewRow() => RowBelow(ViewPath, evtKey,
        Push(ChooseViewLabel) with { beginState = ChooseState(CameraCom.Get.GetCurVCameraNode()) },
        Push("新建视图").Enabled(),
        Push("快照视图").Enabled(),
        Branch("显示类型"),
        Branch("Mini类型"));

    ButtonParams[] DisplayTypeRow() =>
        [.. displayTypes.Select(entry => Toggle(entry.Label, IsShown(entry.Type)).Posts(disTypeKey, entry.Type))];

    static void SendOperation(Operation operation) => Send(Method.ViewOperation, new ViewOperation { Operation = operation });

    void OpenDisplayTypes(bool isOn, bool isMini)
    {
        isSetMiniShowType = isMini;
        Bottom.Open(3, isOn, DisplayTypeRow);
    }

    bool IsShown(DisplayType type) => TovixUtils.IsComBit(curDisState, (int)type);

    // A path such as "功能视图_显示类型_8" ends with the number of a display type.
    void SetShownByPath(bool isShown, string path)
    {
        if (path.Split('_') is [_, _, var number] && int.TryParse(number, out var bit)) SetShown(isShown, (DisplayType)bit);
    }

    void SetShown(bool isShown, DisplayType type) => Send(Method.SwitchDisplay, new SwitchDisplay
    {
        OperType = OperType.SetData,
        IsMini = isSetMiniShowType,
        DisType = WithBit(curDisState, (int)type, isShown),
    });
}
