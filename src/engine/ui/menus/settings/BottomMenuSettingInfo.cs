/*
 * Builds the rows for the view, the controls and new objects, each of which opens in row 2 of the
 * bottom bar. A row reads its current values from the components that own them when it is built;
 * only the menu lock is mirrored here. Its buttons post a label or a setting under one of the
 * keys, and the handlers registered in the constructor then set a value on InputCom, post an event
 * or send a command.
 */
using Tovix.Platform;
using Tovix3;
using static Tovix3.EditCameraNode.Types;
using static Tovix3.EditCreateSettings.Types;

namespace RuruzAdi;

/// <summary>The preferences: camera sensitivities, the gizmo and the rig, and how new objects are placed.</summary>
public sealed class BottomMenuSettingInfo : Menu
{
    const string KeyPrefix = "MAIN_UI_ON_BOTTOMMENU_SETTING_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "EVENT");
    static readonly ClickKey<string> viewKey = new(KeyPrefix + "VIEW");
    static readonly ClickKey<string> controllKey = new(KeyPrefix + "CONTROLL");
    static readonly ClickKey<CreateSetType> newKey = new(KeyPrefix + "NEW");
    static readonly ValueKey<string> valueKey = new(KeyPrefix + "VALUE");

    // No row posts these two yet.
    public static readonly ClickKey<string> normalKey = new(KeyPrefix + "NORMAL");
    public static readonly ClickKey<string> projectKey = new(KeyPrefix + "PROJECT");

    /// <summary>
    /// Serves both the handlers in the constructor and the buttons in ControlRow, so a size added
    /// here gets its button and its action together.
    /// </summary>
    static readonly (string Label, SublineSizeType Size)[] gizmoSizes =
    [
        ("大", SublineSizeType.Big),
        ("中", SublineSizeType.Centre),
        ("小", SublineSizeType.Little),
    ];

    bool isMenuLocked;

    public BottomMenuSettingInfo()
    {
        // Has no label, so it answers each click under evtKey. It must run ahead of the handlers
        // below, or it would close the row they have just opened.
        On(evtKey, static (_, _) => Bottom.Remove(2));
        On(evtKey, "视图设置", static isOn => Bottom.Open(2, isOn, ViewRow));
        On(evtKey, "控制设置", isOn => Bottom.Open(2, isOn, ControlRow));
        On(evtKey, "新建设置", static isOn => Bottom.Open(2, isOn, CreationRow));
        On(evtKey, "项目信息", static isOn => EventManager.Post(UIEvent.SHOW_STATISTICS_VIEW, isOn));
        // TopMenuInfo posts this event too, when it aligns the view, so the field follows the
        // event and not just the toggle in ControlRow.
        On(UIEvent.MAIN_UI_LOCK_MENU, isLocked => isMenuLocked = isLocked);
        On(valueKey, "平移灵敏", static value => InputCom.Get.SetMoveScale(value));
        On(valueKey, "推拉灵敏", static value => InputCom.Get.SetZoomScale(value));
        On(valueKey, "旋转灵敏", static value => InputCom.Get.SetRotationScale(value));
        On(valueKey, "侧向灵敏", static value => InputCom.Get.SetRotationZScale(value));
        On(viewKey, "侧向倾斜", SetCanLateralTilt);
        On(controllKey, static (isOn, label) => Log.Info($"{label}开关的状态是：{isOn}"));
        On(controllKey, "胸部ik", static isOn => EventManager.Post(MODEL_EVENT.SWITCH_SPINE, isOn));
        On(controllKey, "角度限制", static isOn => EventManager.Post(MODEL_EVENT.SWITCH_ANGLE, isOn));
        On(controllKey, "动力学", static isOn => EventManager.Post(MODEL_EVENT.BONE_PHYSIC, isOn));
        foreach (var (label, size) in gizmoSizes) OnTap(controllKey, label, () => ChangeSublineSize(size));
        On(newKey, static (isOn, setting) => Log.Info($"{setting}新建设置 开关的状态是：{isOn}"));
        On(newKey, OnNewSubBtnClick);
    }

    static ButtonParams Switch(string label, bool isOn = false) => Toggle(label, isOn).Styled(ButtonDefines.mainUIToggleColor);

    /// <summary>
    /// The title is also the label posted with the value, so it must equal the label of a valueKey
    /// handler in the constructor; "平移灵敏" reaches SetMoveScale that way.
    /// </summary>
    static BaseButtonCombine Sensitivity(string title, float value) => Titled(title, Value(value, valueKey, title));

    /// <summary>
    /// Without a current camera node the pattern for the tilt switch does not match, and the switch
    /// is shown as off.
    /// </summary>
    static BaseButtonCombine[] ViewRow() =>
    [
        Sensitivity("平移灵敏", InputCom.Get.GetMoveScale()),
        Sensitivity("推拉灵敏", InputCom.Get.GetZoomScale()),
        Sensitivity("旋转灵敏", InputCom.Get.GetRotationScale()),
        Many(Switch("侧向倾斜", CameraCom.Get.GetCurVCameraNode() is { CanLateralTilt: true }).Posts(viewKey)),
        Sensitivity("侧向灵敏", InputCom.Get.GetRotationZScale()),
    ];

    /// <summary>
    /// The size whose entry equals GizmoSize is the one shown as chosen. "更多 IK" posts the label
    /// "胸部ik", because that is the name its handler is registered under.
    /// </summary>
    BaseButtonCombine[] ControlRow() =>
    [
        Many(Toggle("锁定菜单", isMenuLocked).Posts(UIEvent.MAIN_UI_LOCK_MENU)),
        Many(Row(controllKey, Switch("激活描边").Disabled(), Switch("激活包围").Disabled())),
        Titled("单选", Row(controllKey, Choice("三轴样式", true), Choice("单轴样式").Disabled())),
        Titled("单选", Row(controllKey, gizmoSizes.Select(static entry => Choice(entry.Label, entry.Size == GizmoSize)))),
        Many(Row(controllKey,
            Switch("更多 IK", ModModel.Instance.isShowSpine).Posts(controllKey, "胸部ik"),
            Switch("角度限制", ModModel.Instance.isOpenFkLimit),
            Switch("动力学", ModModel.Instance.isOpenFkPhysics).WithoutEffect())),   // no figure has bones for it
    ];

    static BaseButtonCombine[] CreationRow() =>
    [
        Many(
            Switch("新建偏移").Disabled().Posts(newKey, CreateSetType.Skewing),
            Switch("新建框显", PreferenceSettingCom.isAutoBox).Posts(newKey, CreateSetType.AutoBox),
            Switch("对齐网格", PreferenceSettingCom.isAlignGrid).Posts(newKey, CreateSetType.AlignGrid)),
    ];

    static SublineSizeType GizmoSize => ModelSublineCom.Get.sublineSize.sizeType;

    /// <summary>
    /// Only sends the command. The row learns the new size from ModelSublineCom when it is next
    /// built.
    /// </summary>
    static void ChangeSublineSize(SublineSizeType size) => Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = size });

    static void SetCanLateralTilt(bool isOn) => Send(Method.EditCameraNode, new EditCameraNode
    {
        CType = CameraType.CurUse,
        OperType = EditCameraNode.Types.OperType.SetCanLateralTilt,
        OptBool = isOn,
    });

    /// <summary>
    /// The request carries the whole set of flags and not just the change, so the current set is
    /// read first and the one flag is altered in it. Sending the flag alone would drop the other
    /// settings.
    /// </summary>
    static void OnNewSubBtnClick(bool isOn, CreateSetType setting) => Send(Method.EditCreateSettings, new EditCreateSettings
    {
        OperType = EditCreateSettings.Types.OperType.SetData,
        OptValue = WithBit(PreferenceSettingCom.NewSetType, (int)setting, isOn),
    });
}
