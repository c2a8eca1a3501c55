using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.Menu;
using static Tovix3.SetMiniView.Types;

namespace RuruzAdi;

/// <summary>
/// Owns the menus and the floating panels. Shows the first rows of both bars for the current selection and passes their clicks to the
/// two root menus.
/// </summary>
public sealed class RuruzAdiManager : ViewManager
{
    readonly TopMenuInfo topMenu = new();
    readonly BottomMenuInfo bottomMenu = new();
    readonly Menu[] menus = MenuList.Create();
    readonly FloatingPanel[] panels = PanelList.Create();
    readonly FloatingPanel leftbar = PanelList.Panel<LeftBar>(UIEvent.SHOW_LEFT_BAR);

    ObjType selectedType;
    GoEntity? selectedTarget;
    /// <summary>The selection that the rows on screen were built for, and whether it was locked; null if they must be rebuilt.</summary>
    (ObjType, GoEntity?, bool)? displayedSelection;
    bool isOpenUI = true;
    bool isOpenFloat = true;
    bool isMenuLocked;
    /// <summary>Whether poses or hand shapes are listed. These rows serve any figure.</summary>
    bool isPoseMenuOpen;

    (ObjType, GoEntity?, bool) Selection => (selectedType, selectedTarget, IsSelectionLocked);

    static bool IsSelectionLocked => ObjSelectCom.Get.Selected is { Count: > 0 } items && items.All(static item => item.IsLocked);

    public override void BindEvent()
    {
        // Created first, so that it learns of an unlocked menu before this manager posts new rows.
        NewRuruzAdiView.Create(LayerModel.GetLayer(TXUILayer.UI));

        this.Listen(leftbar.ShowKey, OnShowLeftBar);
        foreach (var panel in panels) this.Listen(panel.ShowKey, panel.Show);
        this.Listen(UIEvent.SHOW_DEBUG_VIEW, _ => SceneObject.All<DebugView>().ForEach(view => view.SetShowType(selectedType)));
        this.Listen(MODEL_EVENT.SELECT_TYPE, OnCameraSelectType);
        this.Listen(MODEL_EVENT.REPLACE_NODE, KeepRowsFor);
        this.Listen(MainEvent.SCENE_RESET, OnReloadScene);
        this.Listen(UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, OnMainUITopButtonClick);
        this.Listen(UIEvent.MAIN_UI_ON_BOTTOM_BUTTON_CLICK, OnMainUIBottomButtonClick);
        this.Listen(UIEvent.MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE, FollowSelection);
        this.Listen(UIEvent.ENGINE_CHANGED, FollowSelection);
        this.Listen(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, OnMainUISwitchChange);
        this.Listen(UIEvent.MAIN_UI_ON_FLOAT_SWITCH_CHANGE, OnMainUIFloatSwitchChange);
        this.Listen(UIEvent.MAIN_UI_UPDATE_TOP_SHOW, ShowTopRow);
        this.Listen(UIEvent.MAIN_UI_LOCK_MENU, OnLockMenu);
        this.Listen(UIEvent.CURRENT_SELETCED_ROW_BOTTOM, (_, _) => OnBottomRowClick());
        OnShowLeftBar(true);
        Log.Info($"canvasSizeDelta:{LayerModel.GetLayer(TXUILayer.UI).Box.Size}");
    }

    void OnShowLeftBar(bool isShow)
    {
        isShow &= isOpenFloat && isOpenUI;
        leftbar.Show(isShow);
        // The mini view is hidden and shown with the toolbar that opened it. Camera index -1 keeps its camera.
        if (leftbar.View is not LeftBar { leftPanel.IsMiniViewOpen: true }) return;
        Send(Method.SetMiniView, new SetMiniView { Oper = isShow ? OperType.Open : OperType.Close, CameraIndex = -1, Position = new() });
        EventManager.Post(UIEvent.SHOW_MINI_VIEW, isShow);
    }

    void OnCameraSelectType(ObjType type)
    {
        if (type == ObjType.Note3D) return;
        // Selecting one of a figure's handles keeps the figure's menus.
        if (type is ObjType.IK or ObjType.FK) type = ObjType.Actor;
        else selectedTarget = Ring.Get.GetGoEntity<SelectedTarget>();
        selectedType = type;
        FollowSelection();
    }

    /// <summary>The menus of a replaced object stay open, so that the user can try the next replacement.</summary>
    void KeepRowsFor(GoEntity old, GoEntity replacement)
    {
        if (selectedTarget != old) return;
        var isShown = displayedSelection == Selection;
        selectedTarget = replacement;
        if (isShown) displayedSelection = Selection;
    }

    void FollowSelection()
    {
        if (isOpenUI && displayedSelection != Selection) ShowRows();
    }

    void ShowRows()
    {
        if (isMenuLocked) return;
        if (!isOpenUI)
        {
            displayedSelection = null;
            Bottom.Remove(0);
            Top.Add(0, TopMenuInfo.RestoreInterfaceButton);
            return;
        }
        var before = displayedSelection;
        displayedSelection = Selection;
        ShowTopRow();
        var isLocked = IsSelectionLocked;
        if (isPoseMenuOpen && before is (ObjType.Actor, _, false) && selectedType == ObjType.Actor && !isLocked) return;
        isPoseMenuOpen = false;
        switch (selectedType)
        {
            case ObjType.Light when !isLocked:
                ShowDefaultBottomRow(openBranch: "灯光");
                bottomMenu.RefreshLightPanel();
                break;
            case ObjType.Camera when !isLocked:
                ShowDefaultBottomRow(openBranch: "摄像机");
                bottomMenu.OpenCameraPanel();
                break;
            default:
                Bottom.Add(0, [.. bottomMenu.GetInfo(selectedType).Select(button => button.Disabled(isLocked))]);
                break;
        }
    }

    /// <summary>The menus of cameras and lights lie below their lists, which open from the row for an empty selection.</summary>
    void ShowDefaultBottomRow(string openBranch) =>
        Bottom.Add(0, [.. bottomMenu.GetInfo(ObjType.None).Select(button => button.name == openBranch ? Selected(button) : button)]);

    static ButtonParams Selected(ButtonParams button) => button with { beginState = ButtonState.Selected };

    void ShowTopRow()
    {
        var type = selectedType;
        if (isOpenUI) Top.Open(0, true, () => topMenu.GetInfo(type));
    }

    void OnMainUITopButtonClick(bool isOn, object label)
    {
        ShowFeedback($"点击顶部菜单：{BaseButton.ClickedCaption ?? label}");
        topMenu.OnBtnClick(selectedType, label, isOn);
    }

    void OnMainUIBottomButtonClick(bool isOn, object label)
    {
        ShowFeedback($"点击底部菜单：{BaseButton.ClickedCaption ?? label}");
        isPoseMenuOpen = isOn && label is "动作" or "手势";
        bottomMenu.OnBtnClick(selectedType, label, isOn);
    }

    // In a locked menu a toggle changes although the rows below it cannot, so unlocking has to rebuild them.
    void OnBottomRowClick()
    {
        if (isMenuLocked) displayedSelection = null;
    }

    void OnLockMenu(bool isLock)
    {
        isMenuLocked = isLock;
        if (isLock) return;
        // The top row may have been reduced to one button. The bottom rows stay open unless the selection has changed.
        if (displayedSelection == Selection) ShowTopRow();
        else ShowRows();
    }

    void OnMainUISwitchChange(bool isOn)
    {
        isOpenUI = isOn;
        UpdatePanelVisibility();
        ShowRows();
    }

    void OnMainUIFloatSwitchChange(bool isOn)
    {
        if (!isOpenUI) return;
        isOpenFloat = isOn;
        UpdatePanelVisibility();
    }

    void UpdatePanelVisibility()
    {
        OnShowLeftBar(true);
        foreach (var panel in panels) panel.UpdateVisibility(isOpenUI && isOpenFloat);
    }

    void OnReloadScene()
    {
        Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = Random.Shared.Next(1, 10000).ToString() });
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, true);
        foreach (var panel in panels) panel.UpdateVisibility(false);
        DisplayLayerCom.Get.Clear();
        displayedSelection = null;
        OnCameraSelectType(ObjType.None);
    }
}
