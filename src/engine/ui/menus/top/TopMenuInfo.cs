using Tovix.Platform;
using Tovix3;
using VuVOD;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>The root menu of the top bar: its first row and what the buttons in it do.</summary>
public sealed partial class TopMenuInfo : Menu
{
    public const string LockLabel = "解锁/锁定";
    public const string VisibleLabel = "隐藏/显示";
    const string FloatLabel = "关闭浮动/显示浮动";
    const string AlignLabel = "沿用观看";

    static readonly ClickKey<string> rootKey = new(UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK);

    /// <summary>The only button that is left while the interface is switched off.</summary>
    internal static ButtonParams RestoreInterfaceButton => Branch("关闭UI").Posts(rootKey);

    /// <summary>The first row for a kind of selection, as a new array. Empty for kinds that have no row.</summary>
    public ButtonParams[] GetInfo(ObjType type) => Row(rootKey, FirstRow(type).Select(WithCurrentState).Select(WithRootStyle));

    static ButtonParams WithCurrentState(ButtonParams button) => button.name switch
    {
        FloatLabel => Toggle(FloatLabel, IsShowing<LeftBar>()),
        "大纲" => Toggle("大纲", IsShowing<OverView>()),
        "通道盒" => Toggle("通道盒", IsShowing<ChannelBoxView>()),
        "时间线" => Toggle("时间线", IsShowing<TimeLineViewNew>()),
        "控制面板" => Toggle("控制面板", IsShowing<ControlPanelMainView>()),
        LockLabel when SelectedNodes.Any() => Toggle(LockLabel, IsSelectionLocked),
        VisibleLabel when SelectedNodes.Any() => Toggle(VisibleLabel, IsSelectionShown),
        "灯光开关" => Toggle("灯光开关", SelectedLights().LastOrDefault() is not { thisLight.Enabled: false }),
        _ => button,
    };

    static IEnumerable<ArchiveBase> SelectedNodes =>
        ObjSelectCom.Get.Selected.Select(static item => item.archiveBase).OfType<ArchiveBase>();

    /// <summary>Whether every selected object is locked.</summary>
    internal static bool IsSelectionLocked => SelectedNodes.Any() && SelectedNodes.All(static node => node.tranInfo.IsLock);

    /// <summary>Whether no selected object is hidden, by itself or with its display layer.</summary>
    internal static bool IsSelectionShown =>
        ObjSelectCom.Get.Selected.All(static item => !item.transform.Alive() || ChannelBoxCom.IsShown(item));

    // Toggles that are off are as dark as the push buttons beside them.
    static ButtonParams WithRootStyle(ButtonParams button) =>
        button is { type: ButtonType.SingleToggle or ButtonType.GroupToggle, name: not AlignLabel }
            ? button.Styled(ButtonDefines.mainUIToggleColor)
            : button;

    /// <param name="selected">The kind of selection whose row is shown.</param>
    /// <param name="label">The button's whole label. Unknown labels are ignored.</param>
    /// <param name="isOn">Also false when another button of the row is switched on.</param>
    public void OnBtnClick(ObjType selected, object label, bool isOn)
    {
        switch (label)
        {
            case "显示UI": EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, false); break;
            case "关闭UI": EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, true); break;
            case FloatLabel: EventManager.Post(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE, isOn); break;
            case "大纲": EventManager.Post(UIEvent.SHOW_OVER_VIEW, isOn); break;
            case "通道盒": EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, isOn); break;
            case "时间线": EventManager.Post(UIEvent.SHOW_TIME_LINE_PANEL, isOn); break;
            case "控制面板": EventManager.Post(UIEvent.SHOW_CONTROL_PANEL, isOn); break;
            case "." when selected == ObjType.None: EventManager.Post(UIEvent.SHOW_DEBUG_VIEW, isOn); break;
            case "打组": Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect }); break;
            case "解组": Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove }); break;
            case "删除": Send(Method.DelObject, new DelObject()); break;
            case LockLabel: SelectionEdits.Send(OperType.SetLock, isOn); break;
            case VisibleLabel: SelectionEdits.Send(OperType.SetActive, isOn); break;
            case "灯光开关" when selected == ObjType.Light: OnLightBtnClick(isOn); break;
            case AlignLabel: OnAlignBtnClick(isOn); break;
            case "复制": OnCopyBtnClick(isOn); break;
            case "道具动画": TopMenuPropAnimationInfo.Open(isOn); break;
            case "保存自制": OnSaveSelfDIY(selected, isOn); break;
            case "新建重启": Top.Open(1, isOn, RestartRow); break;
            case "替换角色" or "替换道具" or "替换场景" or "替换面片" or "替换特效" or "替换相机" or "替换灯光":
                TopReplaceInfo.evtKey.Post(isOn, (string)label);
                break;
        }
    }

    static IEnumerable<ArchiveLight> SelectedLights() =>
        Ring.Get.GetGoEntities<ArchiveLight>().Select(static entity => entity.Get<ArchiveLight>()!).Where(ObjSelectCom.Get.IsSelected);

    static void OnLightBtnClick(bool isOn)
    {
        foreach (var light in SelectedLights())
        {
            var node = light.GetLightData();
            node.Active = isOn;
            Send(Method.EditLightNode, new EditLightNode { Node = node });
        }
    }

    /// <summary>While the view is aligned to the selected object, the menus are locked and the top row holds only this toggle.</summary>
    static void OnAlignBtnClick(bool isOn)
    {
        var request = new AlignViewToSelected { IsBegin = isOn };
        if (isOn)
        {
            if (ObjSelectCom.Get.Selected is not [var first, ..]) return;
            request.Index = first.archiveBase?.GetIndex() ?? 0;   // a target camera is selected by its body, below the node
            Top.Add(0, Toggle(AlignLabel, true).Posts(rootKey));
        }
        Send(Method.AlignViewToSelected, request);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, isOn);
    }

    // Uses row 2, so that a menu in row 1 can stay open.
    static void OnCopyBtnClick(bool isOn) =>
        Top.Open(2, isOn, static () => Row(TopMenuCopyInfo.evtKey, Push("复制自己").Enabled(), Push("复制属性").Enabled()));

    static void OnSaveSelfDIY(ObjType selected, bool isOn)
    {
        switch (selected)
        {
            case ObjType.Actor: Top.Open(1, isOn, SaveActorRow); break;
            case ObjType.Prop: BMActorActionInfo.saveEvtKey.Post(true, "保存道具"); break;
            case ObjType.Scene: BMActorActionInfo.saveEvtKey.Post(true, "保存场景"); break;
            case ObjType.Quad: BMActorActionInfo.saveEvtKey.Post(true, "保存面片"); break;
        }
    }

    static ButtonParams[] SaveActorRow() => Row(BMActorActionInfo.saveEvtKey,
        Push("保存动作").Enabled(),
        Push("保存左手").Enabled(),
        Push("保存右手").Enabled(),
        Push("保存人偶").Enabled());

    static ButtonParams[] RestartRow() =>
        Row(TopMenuRestartInfo.evtKey, Branch("互动插画"), Branch("互动漫画").Disabled(), Branch("互动动画").Disabled());
}
