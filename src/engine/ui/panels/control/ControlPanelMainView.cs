/*
 * Connects the selected figure with one visible diagram view. UpdateView compares the editable
 * figure with curActor; on a change it calls ShowView, which shows or hides the view, rebuilds the
 * left column and calls UpdateView again to refresh the selection and texts. OnBtnClick receives
 * the buttons' names and sends a command, changes the view through SwitchView, or passes the name
 * on to the rows. Init has to fill the views before anything uses curView, and UpdateHandles must
 * follow each change of view, figure or visibility.
 */
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using static Tovix3.IKFKOperation.Types;

namespace RuruzAdi;

/// <summary>The posing panel: a column of buttons and one of several diagram views, which act on the selected figure.</summary>
sealed partial class ControlPanelMainView : BaseView
{
    const float ViewWidth = 558;
    const float ViewHeight = 9 * Grid.Step - Grid.Gap;
    const float ViewLeft = Grid.Step + Grid.Gap;
    const float NameHeight = 44;

    /// <summary>The key of the buttons that the window handles, in its own column and in the views.</summary>
    public static readonly ClickKey<string> eventKey = new(UIEvent.CONTROL_PANEL_MAIN_VIEW_EVENT);

    /// <summary>The views, by the names of the buttons that lead to them.</summary>
    readonly Dictionary<string, ControlPanelBaseView> views = [];

    /// <summary>
    /// The figure being edited, or null if none is selected or the selected one is locked.
    /// UpdateView is the place that assigns it.
    /// </summary>
    ArchiveActor? curActor;
    /// <summary>
    /// Remembers whose handles were hidden, so that they can be given back to that figure after
    /// curActor has moved on to another.
    /// </summary>
    ArchiveActor? actorWithHiddenHandles;
    ControlPanelBaseView curView = null!;
    ControlPanelBaseView oldView = null!;   // The view to return to after motion capture.
    Label textField = null!;

    static ControlPanelMainView() => Templates.Add("ui/controlpanelmainview/controlpanelmainview", static root =>
    {
        // The frame goes on before the view, whose CreateLeftColumn and PlaceRow fetch it from the
        // same node. Its width covers the button column, the diagram and the gaps.
        PanelFrame.AddTo(root, PanelSlot.ControlPanel, ViewLeft + ViewWidth + Grid.Gap, ViewHeight + 2 * Grid.Gap);
        root.Add<ControlPanelMainView>();
    });

    public static void Send(IKFKOperation operation) => Menu.Send(Method.Ikfkoperation, operation);

    /// <summary>Call this before changing the figure without a command, so that the change is one undo step.</summary>
    public static void BeginEdit()
    {
        IKFKControlCom.Get.ResumePosing();
        EngineChangeCom.Get.Report();
    }

    protected override void BindEvent()
    {
        Own(eventKey.AddListener(OnBtnClick));
        Own(leftEventKey.AddListener(OnLeftBtnClick));
        this.Listen(UIEvent.CONTROL_PANEL_UPDATE_SELECT, UpdateView);
        this.Listen(UIEvent.CONTROL_PANEL_UPDATE_BUTTON, (isOn, angle) => curView.UpdateButton(isOn, angle));
        this.Listen(UIEvent.CONTROL_PANEL_DRAG, static () => Send(new() { OperType = OperType.Move }));
    }

    protected override void Init()
    {
        textField = rect.New("name").Fix(ViewWidth, NameHeight).Add<Label>();
        textField.Node.Anchored = new(ViewLeft, Grid.Gap + ViewHeight - NameHeight);
        AddView<ControlPanelIKView>("IK模式", "切换至躯干", "表情控制");
        AddView<ControlPanelFKView>("FK模式");
        AddView<ControlPanelPoseMixView>("pose混合模式");
        AddView<ControlPanelHandView>("切换至左手掌", "切换至右手掌");
        AddView<ControlPanelFootView>("切换至左脚掌", "切换至右脚掌");
        AddView<ControlPanelHeadView>("躯干控制", "切换至表情");
        AddView<ControlPanelMouthView>("切换至嘴部");
        AddView<ControlPanelFaceMixView>();
        AddView<ControlPanelMotionCaptureView>("动作捕捉");
        // oldView starts as the IK view too, so leaving motion capture has a view to return to
        // from the beginning.
        curView = oldView = views["IK模式"];
        CreateLeftColumn();
    }

    /// <summary>
    /// Registers one instance under all the given names, so both hands share a view and both feet
    /// share another. The view stays hidden until ShowView picks it.
    /// </summary>
    void AddView<T>(params string[] buttons) where T : ControlPanelBaseView, new()
    {
        var node = rect.New(typeof(T).Name).Fix(ViewWidth, ViewHeight);
        node.Anchored = new(ViewLeft, Grid.Gap);
        var view = node.Add<T>();
        view.Hide();
        foreach (var button in buttons) views[button] = view;
    }

    public override void OnShow()
    {
        base.OnShow();
        ShowView();
        if (curActor.Alive()) curView.ShowPart();
    }

    public override void OnHide()
    {
        base.OnHide();
        if (curView is ControlPanelMotionCaptureView)
        {
            // The camera must not keep running unseen, nor start again by itself when the panel is reopened.
            curView.Hide();
            curView = oldView;
        }
        // With isShowing false, this gives the handles back to the figure, so closing the panel
        // during face editing does not leave them hidden.
        UpdateHandles();
        Closeup.End();
    }

    protected override void UpdateView()
    {
        var figure = FindActor();
        var isLocked = figure is { IsLocked: true };
        var editable = isLocked ? null : figure;
        if (editable != curActor)
        {
            // Assign this before ShowView, which calls UpdateView again: the inner call must find
            // the figure unchanged and go on to the lines below, or the two methods would call
            // each other without end.
            curActor = editable;
            quickSelectIndex = quickDisplayIndex = NoSlot;
            ShowView();
            if (curActor.Alive()) curView.ShowPart();
            return;
        }
        if (curActor.Alive()) curView.UpdateSelect(IKFKControlCom.Get.GetSelectedIKFKNames());
        UpdateRow();
        textField.Text = curActor.Alive() ? Menu.NodeLabel(curActor.Object.Name) : isLocked ? "角色已锁定，请先解锁" : "请先选择角色";
        // Without an editable figure the label is shown in every view, because it then carries the
        // hint to select or unlock one. With a figure it gives way to the expression views and to
        // the open list of the FK view.
        textField.Object.Active = !curActor.Alive() || curView is not ({ IsExpression: true } or ControlPanelFKView { IsListOpen: true });
    }

    /// <summary>The figure stays current while something else is selected, and when its last handle has just been unpicked.</summary>
    static ArchiveActor? FindActor()
    {
        IKFKControlCom.Get.Refresh();
        return ObjSelectCom.Get.Selected.Count > 0 || OptModelIkCom.Get.ikCom.Alive() ? IKFKControlCom.Get.curActor : null;
    }

    void ShowView()
    {
        if (curActor.Alive())
        {
            curView.Show();
            curView.Refresh();
        }
        else curView.Hide();
        RefeshLeft();
        UpdateHandles();
        UpdateView();
    }

    void SwitchView(ControlPanelBaseView view)
    {
        // Going from the left to the right hand stays in the same view, so it ends here, and the
        // side changes through IsRight, which OnBtnClick has already set.
        if (view == curView) return;
        Send(new() { OperType = OperType.MultiSelect, OptBool = false });
        // The swap is handed over to run after the command above, so callers must not count on
        // curView being the new view when this method returns.
        Menu.AfterCommands("ControlPanelSwitchView", () =>
        {
            curView.Hide();
            curView = view;
            ShowView();
            if (curActor.Alive()) curView.ShowPart();
        });
    }

    /// <summary>Hides the figure's handles and bones for as long as its face is being edited.</summary>
    void UpdateHandles()
    {
        // Handles are hidden only while three things hold: the panel is showing, the view edits
        // the face, and there is a live figure. If the result equals the remembered figure,
        // nothing is done, so HideDuring is not repeated. On a change the former figure is
        // released before the new one is hidden.
        var toHide = isShowing && curView is ControlPanelFaceView && curActor.Alive() ? curActor : null;
        if (toHide == actorWithHiddenHandles) return;
        if (actorWithHiddenHandles.Alive()) actorWithHiddenHandles.rig.HideDuring(this, false);
        toHide?.rig.HideDuring(this, true);
        actorWithHiddenHandles = toHide;
    }

    void OnBtnClick(bool isOn, string name)
    {
        LogTools.Log($"CONTROL_PANEL_MAIN_VIEW_EVENT:{name}:{isOn}");
        switch (name)
        {
            case "关闭": EventManager.Post(UIEvent.SHOW_CONTROL_PANEL, false); break;
            case "保存默认动作": Send(new() { OperType = OperType.SavePose }); break;
            case "读取默认动作": Send(new() { OperType = OperType.LoadPose }); break;
            case "镜像动作左至右" or "镜像动作右至左":
                // Mirroring goes out as an event and not as a command, so the undo step has to be
                // opened here first.
                BeginEdit();
                EventManager.Post(IKComponent.MIRROR_LEFT2RIGHT, name == "镜像动作右至左");
                break;
            case "镜像动作全身":
                BeginEdit();
                EventManager.Post(IKComponent.MIRROR_FULLBODY);
                break;
            // This must come before the lookup in views: the same name is a key there, and
            // switching capture off would otherwise lead to the capture view again.
            case "动作捕捉" when !isOn: SwitchView(oldView); break;
            case var _ when views.TryGetValue(name, out var view):
                // Skipped when capture is already showing, since oldView would then become the
                // capture view itself and there would be no way back.
                if (name == "动作捕捉" && view != curView) oldView = curView;
                if (view is ControlPanelDigitView digits) digits.IsRight = name.Contains('右');
                SwitchView(view);
                break;
            // What is left is either the name of a row or a name that HideOrShowRow ignores.
            default: HideOrShowRow(name, isOn); break;
        }
    }
}
