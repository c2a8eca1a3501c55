using System.Runtime.InteropServices;
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.EditCurSelectNodes.Types;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>The first row of the top bar, for each kind of selection, and what its buttons do.</summary>
public sealed class TopMenuInfo
{
    const string Float = "关闭浮动/显示浮动", Align = "沿用观看";

    static readonly MenuTable table = new("""
        None        | 显示UI 7/5 | 总览 5/2 | 时间线 7/5 | 图层 5/2 | 大纲 7/5 | 通道盒 7/5 | 保存分享 5/2 | 切换2D 5/2 | . 5/5 | 临时功能 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5
        Actor       | 替换角色 1/1 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/5 | 隐藏/显示 7/4 | 删除 1/5 | 保存自制 8/5 | 控制面板 7/5 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Prop        | 替换道具 1/1 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/5 | 隐藏/显示 7/1 | 删除 1/5 | 保存自制 1/5 | 道具动画 8/5 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Scene       | 替换场景 1/2 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/5 | 保存自制 1/1 | 注解开关 1/2 | . 1/2 | 关闭浮动/显示浮动 7/5 | 新建重启 8/4 | 显示UI 7/5
        Quad        | 替换面片 1/2 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/1 | 保存自制 1/1 | 透视切换 1/2 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Effect      | 替换特效 1/2 | 打组 1/1 | 复制 8/2 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/2 | 保存自制 8/2 | 激活开关 1/2 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Camera      | 替换相机 1/1 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/5 | 视图历史 1/2 | 沿用观看 7/5 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Light       | 替换灯光 1/1 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/5 | 灯光开关 7/4 | 沿用观看 7/5 | . 1/5 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Path        | . 1/2 | 打组 1/1 | 复制 8/2 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/2 | 保存自制 8/2 | 修改路径 1/2 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Locator     | . 1/2 | 打组 1/1 | 复制 8/2 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/1 | . 1/2 | . 1/2 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        Group       | . 1/2 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/5 | 保存自制 8/2 | 解组 1/5 | . 1/2 | 关闭浮动/显示浮动 5/4 | 新建重启 8/5 | 显示UI 7/5
        MultiSelect | . 1/2 | 打组 1/1 | 复制 8/1 | 解锁/锁定 7/1 | 隐藏/显示 7/4 | 删除 1/1 | . 1/2 | . 1/2 | . 1/2 | 关闭浮动/显示浮动 7/4 | 新建重启 8/5 | 显示UI 7/5
        """, UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK);

    /// <summary>Switches that show how things are now, whatever the table says.</summary>
    static readonly Dictionary<string, Func<bool>> live = new()
    {
        [Float] = IsShown<LeftBar>,
        ["新建重启"] = static () => false,   // a new first row has no other below it yet
        ["灯光开关"] = static () => SelectedLights().LastOrDefault() is not { thisLight.Enabled: false },
    };

    static readonly Dictionary<string, Action<ObjType, bool>> clicks = new()
    {
        ["显示UI"] = static (_, _) => EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, false),
        ["关闭UI"] = static (_, _) => EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, true),
        [Float] = Posts(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE),
        ["大纲"] = Posts(UIEvent.SHOW_OVER_VIEW),
        ["通道盒"] = Posts(UIEvent.SHOW_CHANNEL_BOX),
        ["时间线"] = Posts(UIEvent.SHOW_TIME_LINE_PANEL),
        ["控制面板"] = Posts(UIEvent.SHOW_CONTROL_PANEL),
        ["."] = static (type, on) => { if (type == ObjType.None) EventManager.Post(UIEvent.SHOW_DEBUG_VIEW, on); },
        ["打组"] = static (_, _) => Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect }),
        ["解组"] = static (_, _) => Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove }),
        ["删除"] = static (_, _) => Send(Method.DelObject, new DelObject()),
        ["解锁/锁定"] = static (_, on) => OnLockUnLockBtnClick(on),
        ["隐藏/显示"] = static (_, on) => OnActiveBtnClick(on),
        ["灯光开关"] = static (type, on) => { if (type == ObjType.Light) OnLightBtnClick(on); },
        [Align] = static (_, on) => OnAlignBtnClick(on),
        ["复制"] = static (_, on) => OnCopyBtnClick(on),
        ["道具动画"] = static (_, on) => OnPropAnimationBtnClick(on),
        ["保存自制"] = OnSaveSelfDIY,
        ["新建重启"] = static (_, on) => OnRestartBtnClick(on),
        ["替换角色"] = Replaces("替换角色"),
        ["替换道具"] = Replaces("替换道具"),
        ["替换场景"] = Replaces("替换场景"),
        ["替换面片"] = Replaces("替换面片"),
        ["替换特效"] = Replaces("替换特效"),
        ["替换相机"] = Replaces("替换相机"),
        ["替换灯光"] = Replaces("替换灯光"),
    };

    /// <summary>Fresh records: the caller may change them.</summary>
    public List<ButtonParams> GetInfo(ObjType type)
    {
        var row = table[type];
        foreach (ref var button in CollectionsMarshal.AsSpan(row))
        {
            // Switches are as dark as the buttons beside them until they are on.
            if (button.type is ButtonType.SingleToggle or ButtonType.GroupToggle && button.name != Align) button.buttonViews = ButtonDefines.mainUIToggleColor;
            if (live.TryGetValue(button.name!, out var isOn)) button.beginState = StateOf(isOn());
        }
        return row;
    }

    /// <param name="selected">The kind whose row is shown.</param>
    /// <param name="label">Its whole name. One that does nothing is ignored.</param>
    /// <param name="isOn">Also false when another button of the row takes over.</param>
    public void OnBtnClick(ObjType selected, object label, bool isOn)
    {
        if (clicks.TryGetValue(label as string ?? "", out var click)) click(selected, isOn);
    }

    static bool IsShown<T>() where T : BaseView => SceneObject.All<T>().Any(static v => v.isShowing);

    static Action<ObjType, bool> Posts(EventKey<bool> key) => (_, on) => EventManager.Post(key, on);
    static Action<ObjType, bool> Replaces(string label) => (_, on) => EventManager.Post(TopReplaceInfo.evtKey, on, label);

    static void OnLockUnLockBtnClick(bool isOn)
    {
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = OperType.SetLock, OptBool = isOn });
        Afterwards(static () =>
        {
            EventManager.Post(UIEvent.OVER_VIEW_UPDATE_SELECT);
            EventManager.Post(UIEvent.MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE);
        });
    }

    static void OnActiveBtnClick(bool isOn)
    {
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = OperType.SetActive, OptBool = isOn });
        Afterwards(() =>
        {
            EventManager.Post(UIEvent.OVER_VIEW_UPDATE_SELECT);
            EventManager.Post(UIEvent.CHANNEL_BOX_UPDATE_DATA);
            // The same switch stands in the position menu, when that is open.
            RefreshBottomButton(2, "关闭/开启", new(null, beginState: StateOf(isOn)));
            var (old, now) = isOn ? ("0/0/1", "1/0/1") : ("1/0/1", "0/0/1");
            RefreshBottomButton(2, old, new(now));
        });
    }

    static IEnumerable<ArchiveLight> SelectedLights() =>
        ObjSelectCom.Get.Selected.Select(static s => s.transform.Get<ArchiveLight>()).OfType<ArchiveLight>();

    static void OnLightBtnClick(bool isOn)
    {
        foreach (var light in SelectedLights())
        {
            var node = light.GetLightData();
            node.Active = isOn;
            Send(Method.EditLightNode, new EditLightNode { Node = node });
            // The same switch stands in the light's own menu, when that is open.
            RefreshBottomButton(3, "开关", new(null, beginState: StateOf(isOn)));
        }
    }

    // The command acts in the next frame. Two quick taps need one renewal.
    static void Afterwards(Action renew) => Menu.Afterwards("OVEW_VIEW_UPDATE_SELECT", renew);

    /// <summary>While the camera follows what is selected, its own switch is the only one, and the menus are locked.</summary>
    static void OnAlignBtnClick(bool isOn)
    {
        var request = new AlignViewToSelected { IsBegin = isOn };
        if (isOn)
        {
            if (ObjSelectCom.Get.Selected is not [var first, ..]) return;
            request.Index = first.transform.Get<ArchiveBase>()?.GetIndex() ?? 0;
            AddTop(0, new ButtonParams(Align, ButtonType.SingleToggle, ButtonState.Selected, newEvent: UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, eventParms: Align));
        }
        Send(Method.AlignViewToSelected, request);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, isOn);
    }

    // One row further out than the others, which may stay open meanwhile.
    static void OnCopyBtnClick(bool isOn)
    {
        if (isOn) AddTop(2, Does("复制自己", TopMenuCopyInfo.evtKey), Does("复制属性", TopMenuCopyInfo.evtKey));
        else RemoveTop(2);
    }

    static void OnPropAnimationBtnClick(bool isOn)
    {
        if (isOn) AddTop(1,
            GroupButton.Create("道具动画", [new("0", ButtonType.ValueButton, ButtonState.Enable, newEvent: TopMenuPropAnimationInfo.valueKey, eventParms: "播放进度")]),
            ManyButton.Create([new("暂停/播放", ButtonType.SingleToggle, StateOf(TopMenuPropAnimationInfo.IsPlaying), ButtonDefines.mainUIToggleColor, TopMenuPropAnimationInfo.evtKey, "播放/暂停")]));
        else RemoveTop(1);
    }

    static void OnSaveSelfDIY(ObjType type, bool isOn)
    {
        var key = BMActorActionInfo.saveEvtKey;
        if (type == ObjType.Prop) EventManager.Post(key, true, "保存道具");
        else if (type == ObjType.Scene) EventManager.Post(key, true, "保存场景");
        else if (type == ObjType.Quad) EventManager.Post(key, true, "保存面片");
        else if (type != ObjType.Actor) return;
        else if (isOn) AddTop(1, Does("保存动作", key), Does("保存左手", key), Does("保存右手", key), Does("保存人偶", key));
        else RemoveTop(1);
    }

    static void OnRestartBtnClick(bool isOn)
    {
        var key = TopMenuRestartInfo.evtKey;
        RemoveTop(1);
        if (isOn) AddTop(1, Opens("互动插画", key), Opens("互动漫画", key).Off(), Opens("互动动画", key).Off());
    }
}
