using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.Menu;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetMiniView.Types;

namespace RuruzAdi;

/// <summary>
/// Keeps both menu bars in step with what is selected, passes clicks on their first rows to the menus, and owns the panels
/// that lie over the scene.
/// </summary>
public sealed class RuruzAdiManager : ViewManager
{
    const string Lock = "解锁/锁定", Visible = "隐藏/显示", OpenUI = "关闭UI";

    readonly TopMenuInfo topMenu = new();
    readonly BottomMenuInfo bottomMenu = new();
    /// <summary>They answer to their own keys.</summary>
    readonly object[] menus = [new TopMenuCopyInfo(), new TopMenuPropAnimationInfo(), new BMActorActionInfo(), new BMActorGestureInfo()];

    /// <summary>By the event that shows them; hidden and brought back in this order.</summary>
    readonly (EventKey<bool> Key, FloatingPanel Panel)[] panels = [];
    readonly FloatingPanel leftbar = new(static () => CreateView<LeftBar>());

    ObjType selectedType;
    GoEntity? selectedTarget;
    (ObjType, GoEntity?)? shown;   // what the rows on the screen were built for
    bool isOpenUI = true, isOpenFloat = true, isMenuLocked;

    public override void BindEvent()
    {
        // First: it has to hear of an unlocked menu before new rows are posted to it.
        NewRuruzAdiView.Create(LayerModel.GetLayer(TXUILayer.UI));

        this.Listen(UIEvent.SHOW_LEFT_BAR, OnShowLeftBar);
        foreach (var (key, panel) in panels) this.Listen(key, panel.Show);
        this.Listen(MODEL_EVENT.SELECT_TYPE, OnCameraSelectType);
        this.Listen(MainEvent.SCENE_RESET, () => LogTools.ShowError(OnReloadScene));
        this.Listen(UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, OnMainUITopButtonClick);
        this.Listen(UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK, OnMainUIBottomButtonClick);
        this.Listen(UIEvent.MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE, () => { if (selectedTarget.Alive()) ShowRows(); });
        this.Listen(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, OnMainUISwitchChange);
        this.Listen(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE, OnMainUIFloatSwitchChange);
        this.Listen(UIEvent.MAIN_UI_UPDATE_TOP_SHOW, ShowTopRow);
        this.Listen(UIEvent.MAIN_UI_LOCK_MENU, OnLockMenu);
        OnShowLeftBar(true);
    }

    void OnShowLeftBar(bool isShow)
    {
        isShow &= isOpenFloat && isOpenUI;
        leftbar.Show(isShow);
        // The mini view comes and goes with the tool that opened it, and comes back with the camera that it had.
        if (leftbar.View is LeftBar { leftPanel.IsMiniViewOpen: true })
            Send(Method.SetMiniView, new SetMiniView { Oper = isShow ? OperType.Open : OperType.Close, CameraIndex = -1, Position = new() });
    }

    void OnCameraSelectType(ObjType type)
    {
        if (type == ObjType.Note3D) return;
        // Handles belong to an actor, and his menus stay.
        if (type is ObjType.IK or ObjType.FK) type = ObjType.Actor;
        else selectedTarget = Ring.Get.GetGoEntity<SelectedTarget>();
        selectedType = type;
        if (isOpenUI && shown != (selectedType, selectedTarget)) ShowRows();
    }

    void ShowRows()
    {
        if (isMenuLocked) return;
        if (!isOpenUI)
        {
            ShowClosed();
            return;
        }
        shown = (selectedType, selectedTarget);
        ShowTopRow();
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, 1);
        if (IsLocked || selectedType is not (ObjType.Light or ObjType.Camera)) ShowBottomRow();
        else ShowList();
    }

    /// <summary>Cameras and lights are chosen from lists, which stand above the button that opens them.</summary>
    void ShowList()
    {
        var isLight = selectedType == ObjType.Light;
        var row = bottomMenu.GetInfo(ObjType.None).ToArray();
        foreach (ref var button in row.AsSpan())
            if (button.name == (isLight ? "灯光" : "摄像机")) button.beginState = ButtonState.Selected;
        EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, 0, row);
        if (isLight) bottomMenu.RefreshLightPanel();
        else bottomMenu.OpenCameraPanel();
    }

    bool IsLocked => Node is { tranInfo.IsLock: true };

    ArchiveBase? Node => selectedTarget.Alive() ? selectedTarget.Get<ArchiveBase>() : null;

    void ShowTopRow()
    {
        if (!isOpenUI) return;
        var row = topMenu.GetInfo(selectedType).ToArray();
        if (Node is { } node)
            foreach (ref var button in row.AsSpan())
                if (button.name == Lock) button.beginState = StateOf(IsLocked);
                else if (button.name == Visible) button.beginState = StateOf(node.Object.Active);
        EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_TOP, 0, row);
    }

    void ShowBottomRow()
    {
        var row = bottomMenu.GetInfo(selectedType).ToArray();
        if (IsLocked)
            foreach (ref var button in row.AsSpan()) button.beginState = ButtonState.Disable;
        EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, 0, row);
    }

    void OnMainUITopButtonClick(bool isOn, object label)
    {
        EventManager.Post(UIEvent.IMMEDIATE_COMMAND, $"点击顶部菜单：{label}");
        topMenu.OnBtnClick(selectedType, label, isOn);
    }

    void OnMainUIBottomButtonClick(bool isOn, object label)
    {
        EventManager.Post(UIEvent.IMMEDIATE_COMMAND, $"点击底部菜单：{label}");
        bottomMenu.OnBtnClick(selectedType, label, isOn);
    }

    void OnLockMenu(bool isLock)
    {
        isMenuLocked = isLock;
        if (isLock) return;
        // Who locked it may have left the top row with a single button. Below, an open menu may stay.
        if (shown == (selectedType, selectedTarget)) ShowTopRow();
        else ShowRows();
    }

    void OnMainUISwitchChange(bool isOn)
    {
        isOpenUI = isOn;
        FollowSwitches();
        ShowRows();
    }

    // One button that brings everything back.
    void ShowClosed()
    {
        shown = null;
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, 0);
        EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_TOP, 0, new ButtonParams[]
        {
            new(OpenUI, ButtonType.ExtendToggle, ButtonState.UnSelected, newEvent: UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, eventParms: OpenUI),
        });
    }

    void OnMainUIFloatSwitchChange(bool isOn)
    {
        if (!isOpenUI) return;
        isOpenFloat = isOn;
        FollowSwitches();
    }

    void FollowSwitches()
    {
        OnShowLeftBar(true);
        foreach (var (_, panel) in panels) panel.Follow(isOpenUI && isOpenFloat);
    }

    void OnReloadScene()
    {
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = Random.Shared.Next(1, 10000).ToString() });
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, true);
        foreach (var (_, panel) in panels) panel.Hide();
        shown = null;
        OnCameraSelectType(ObjType.None);
    }
}
