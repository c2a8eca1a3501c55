/*
 * Builds a column of toolbar buttons and turns their clicks into sent messages and posted events.
 * Init files the buttons in `tools` under their first labels, and OnToolClick switches on the same
 * labels, so creation, lookup and dispatch must agree on each string. State flows back through
 * UpdateView, which reads the models and sets captions, button states and side rows. ShowSideRow
 * keeps the open rows in `openRows`, and Settle places them again as the panels around them move.
 * The mini view methods share isFirstOpenMiniView, which decides whether a starting place is
 * computed or the present one is kept.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.Menu;
using static Tovix3.SetMiniView.Types;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.SetSelectionType.Types;
using static Tovix3.SetViewMode.Types;
using GizmoSpace = Tovix3.SetSublineTransformSpace.Types.TransformSpace;

namespace RuruzAdi;

/// <summary>
/// The toolbar at the left edge, in three groups: the gizmo tools (or the view tools while nothing is selected), the selection tools,
/// and undo and redo. Some buttons open a row to their right.
/// </summary>
public sealed class LeftPanel : BaseSimpleView, ISettle
{
    /// <summary>
    /// Serves as the key of the button in `tools`, as a case in OnToolClick and as the third bone
    /// mode's caption.
    /// </summary>
    const string BoneModeTool = "混合";
    const string SpaceTool = "世界/本地";
    const string CoordTool = "本地坐标";
    const string LockIkTool = "锁定IK";
    const string SkinTool = "蒙皮";
    const string OutlineTool = "描边";

    // Layout, in canvas units.
    const float LandscapeY = 270;
    /// <summary>
    /// Half a cell leads from the first row's middle to its upper edge, and three steps add the
    /// other three rows.
    /// </summary>
    const float AboveFourPortraitRows = NewRuruzAdiView.PortraitRowY + Grid.Cell / 2 + 3 * Grid.Step;
    const float ViewCubeClearance = 330;
    const float TopBarClearance = NewRuruzAdiView.LandscapeRowY + Grid.Cell / 2;
    /// <summary>
    /// The tallest case is five gizmo tools, two selection tools and two history buttons. Nine
    /// buttons take nine steps, two spacers take half a step each, and the gap after the last
    /// button is dropped.
    /// </summary>
    const float MaxHeight = 10 * Grid.Step - Grid.Gap;   // Nine buttons and two spacers.

    static readonly ClickKey<string> toolKey = new("LEFT_PANEL_TOOL");
    static readonly ClickKey<int> viewKey = new("LEFT_PANEL_VIEW");
    static readonly ClickKey<SelectionMode> modeKey = new("LEFT_PANEL_MODE");
    static readonly ClickKey<SelectionType> typeKey = new("LEFT_PANEL_KIND");

    // Indexed by SublineOptMode, SelectionMode and BoneShowMode.
    static readonly string[] gizmoLabels = ["移动", "旋转", "缩放"];
    static readonly string[] selectionModeLabels = ["单选", "多选", "套索", "全部"];
    /// <summary>
    /// The length also sets the cycle in OnSwitchIk, so a label added here adds a mode there.
    /// </summary>
    static readonly string[] boneModeLabels = ["FK", "IK", BoneModeTool];

    /// <summary>
    /// OnClickSelectType builds the set that it sends from this table alone, so a type without an
    /// entry here is left out of that set.
    /// </summary>
    static readonly (string Label, SelectionType Type)[] selectionTypes =
    [
        ("角色", SelectionType.Actor),
        ("道具", SelectionType.Prop),
        ("场景", SelectionType.Scene),
        ("面片", SelectionType.Quad),
        ("特效", SelectionType.Effect),
        ("摄像机", SelectionType.Camera),
        ("灯光", SelectionType.Light),
        ("路径", SelectionType.Path),
        ("定位器", SelectionType.Locator),
        ("组", SelectionType.Group),
        ("注解", SelectionType.Note3D),
        ("控制器", SelectionType.Ctrl),
    ];

    /// <summary>The rows that open beside the tools while they are on.</summary>
    static readonly Dictionary<string, Func<IEnumerable<ButtonParams>>> sideRows = new()
    {
        ["视图"] = ViewRow,
        ["视角"] = static () => Row(toolKey, Push("撤销视角"), Push("重做视角"), Push("框显")),
        ["可选"] = static () =>
            selectionTypes.Select(static entry => Toggle(entry.Label, ObjSelectCom.Get.CanSelect(entry.Type)).Posts(typeKey, entry.Type)),
        ["选择"] = static () => selectionModeLabels.Select(static (label, mode) =>
            Radio(label, mode == (int)ObjSelectCom.Get.selectMode).Posts(modeKey, (SelectionMode)mode)),
    };

    /// <summary>
    /// Keyed by the label a button was created with, even after its caption changes. Labels must be
    /// unique across the columns, because a second button with the same label would replace the
    /// first here.
    /// </summary>
    readonly Dictionary<string, CommonButton> tools = [];
    /// <summary>
    /// Holds a tool's row only while that row is open; ShowSideRow adds and removes the entries.
    /// </summary>
    readonly Dictionary<string, ButtonGroup> openRows = [];

    /// <summary>
    /// OnCameraSelectType keeps exactly one of these two columns active.
    /// </summary>
    RectNode viewTools = null!;
    RectNode gizmoTools = null!;
    /// <summary>
    /// True until MiniView has sent its first opening, and again after SetRestart.
    /// </summary>
    bool isFirstOpenMiniView = true;

    /// <summary>
    /// Reads the toolbar button, not the view itself, so code that closes the view must also switch
    /// the button, as CloseMiniView does.
    /// </summary>
    public bool IsMiniViewOpen => tools["小窗"].CurrentState() == ButtonState.Selected;

    internal static LeftPanel AddTo(RectNode bar)
    {
        var root = bar.New("leftPanel");
        root.AnchorMin = root.AnchorMax = new(0.5f, 0);
        root.Pivot = Vector2.Zero;
        root.Add<Stack>(static stack =>
        {
            stack.Column = true;
            stack.Spacing = Grid.Gap;
            stack.Padding = Grid.Gap;
            stack.FitContent = true;
        });
        return root.Add<LeftPanel>();
    }

    protected override void BindEvent()
    {
        Own(toolKey.AddListener(OnToolClick));
        Own(viewKey.AddListener(OnSwitchView));
        Own(modeKey.AddListener(OnSwitchSelectmode));
        Own(typeKey.AddListener(OnClickSelectType));
        this.Listen(MODEL_EVENT.SELECT_TYPE, OnCameraSelectType);
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, _ => OnResized());
        this.Listen(MainEvent.SCENE_RESET, SetRestart);
        this.Listen(MODEL_EVENT.UPDATE_LOCK_BTN, OnSwitchTogShow);
        this.Listen(MODEL_EVENT.UPDATE_SKIN_UI, OnUpdateSkinTogShow);
        this.Listen(MODEL_EVENT.UPDATE_OULINE_UI, OnUpdateOutlineTogShow);
        // SetRestart can run for both a reset and a load. A second run finds the button off and
        // only sets the flag again.
        SceneCom.Get.preLoadScene += OnSceneLoad;
    }

    /// <summary>
    /// This is a plain event subscription, so it has to be removed here; otherwise SceneCom would
    /// keep a reference to the destroyed panel and go on calling it.
    /// </summary>
    protected override void Destroyed() => SceneCom.Get.preLoadScene -= OnSceneLoad;

    void OnSceneLoad(string _) => SetRestart();

    protected override void Init()
    {
        viewTools = AddColumn(Branch("视图"), Branch("视角"), Toggle("小窗"), Branch("可选"));
        // The radio buttons come last because AddColumn takes the group's rule from the last
        // button.
        gizmoTools = AddColumn([Push(BoneModeTool), Toggle(SpaceTool), .. gizmoLabels.Select(static label => Radio(label))]);
        AddSpacer();
        AddColumn(Branch("选择"), Push("全选"));
        AddSpacer();
        AddColumn(Push("撤销"), Push("重做"));
        // Hidden: the first two would repeat other controls, and the rig does not act on the rest.
        AddColumn(Push(CoordTool), Push("控制样式"), Push("重置姿势"), Toggle(LockIkTool), Toggle(SkinTool, true), Toggle(OutlineTool))
            .Object.Active = false;
        // Starts in the state for an empty selection. It needs both columns and the bone mode
        // button, so it must follow the AddColumn calls.
        OnCameraSelectType(ObjType.None);
        ResetRectPos();
    }

    /// <summary>
    /// Receives clicks from the columns and from the view angle row, since both post toolKey. Push
    /// buttons ignore isOn, and a label without a case does nothing.
    /// </summary>
    void OnToolClick(bool isOn, string tool)
    {
        switch (tool)
        {
            case "视图" or "视角" or "可选" or "选择": ShowSideRow(tool, isOn); break;
            case "小窗": OnMiniTogChange(isOn); break;
            case "移动": OnSwitchGizmo(SublineOptMode.Move, isOn); break;
            case "旋转": OnSwitchGizmo(SublineOptMode.Rotate, isOn); break;
            case "缩放": OnSwitchGizmo(SublineOptMode.Scale, isOn); break;
            case BoneModeTool: OnSwitchIk(); break;
            case SpaceTool: OnSwitchSpace(isOn); break;
            case "全选": Tovix3.Native.NativeBridge.Send(Method.SelectAllObj); break;
            case "撤销": OnHistory(isRedo: false); break;
            case "重做": OnHistory(isRedo: true); break;
            case "撤销视角": OnViewAngle(isRedo: false); break;
            case "重做视角": OnViewAngle(isRedo: true); break;
            case "框显": OnBoxShowTogChange(); break;
            case CoordTool: OnSwitchCoord(); break;
            case "控制样式": OnSwitchContrl(); break;
            case "重置姿势": EventManager.Post(MODEL_EVENT.RESET_POSE); break;
            case LockIkTool: EventManager.Post(MODEL_EVENT.UPDATE_LOCK_IK, isOn); break;
            case SkinTool: EventManager.Post(MODEL_EVENT.UPDATE_SKIN_MODEL, isOn); break;
            case OutlineTool: EventManager.Post(MODEL_EVENT.UPDATE_OULINE_STATE, isOn); break;
        }
    }

    /// <summary>
    /// Listeners get 1 for redo and 0 for undo; OnViewAngle uses the same coding.
    /// </summary>
    static void OnHistory(bool isRedo) => EventManager.Post(MainEvent.HISTORY_CONTROL, isRedo ? 1 : 0);
    static void OnViewAngle(bool isRedo) => EventManager.Post(MainEvent.VIEW_ANGLE, isRedo ? 1 : 0);

    static void OnBoxShowTogChange()
    {
        Log.Info("框显");
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = UpdateBoxShow.Types.ShowType.Auto });
    }

    /// <summary>
    /// When canOpt is false the button is disabled, whatever isOn says.
    /// </summary>
    void OnSwitchTogShow(bool canOpt, bool isOn) => tools[LockIkTool].SwitchState(canOpt ? StateOf(isOn) : ButtonState.Disable);
    void OnUpdateSkinTogShow(bool isOn) => tools[SkinTool].SwitchState(StateOf(isOn));
    void OnUpdateOutlineTogShow(bool isOn) => tools[OutlineTool].SwitchState(StateOf(isOn));

    static IEnumerable<ButtonParams> ViewRow()
    {
        // The current view is matched by object name. Without a current camera this is null, and
        // no named camera is marked.
        var current = CameraCom.Get.GetCurVCameraNode()?.Name;
        return Ring.Get.GetGoEntities<ArchiveCamera>()
            .Select(static entity => entity.Get<ArchiveCamera>()!)
            .OrderBy(static camera => camera.cameraIndex)
            .Select(camera => Radio(ViewLabel(camera.cameraIndex), camera.Object.Name == current).Posts(viewKey, camera.cameraIndex));
    }

    /// <summary>
    /// Index 0 gives 默认视图 and index 3 gives 摄像机3. The mini view uses the same labels for its
    /// caption and list, where the caption selects the matching entry.
    /// </summary>
    internal static string ViewLabel(int cameraIndex) => cameraIndex == 0 ? "默认视图" : $"摄像机{cameraIndex}";

    /// <summary>
    /// Creates the buttons from first to last and registers each in `tools`. At least one button is
    /// needed, because the last one is read for the group's rule.
    /// </summary>
    RectNode AddColumn(params ButtonParams[] buttons)
    {
        var column = rect.Row(column: true);
        // One rule covers the whole column: if the last button is a GroupToggle2, the group does
        // not allow an empty choice.
        column.Add<ToggleGroup>(group => group.AllowNone = buttons[^1].type != ButtonType.GroupToggle2);
        foreach (var button in buttons) tools[button.name!] = CommonButton.Create(column, WithToolbarStyle(button.Posts(toolKey)));
        return column;
    }

    static ButtonParams WithToolbarStyle(ButtonParams button) => button.Styled(ButtonDefines.mainUIToggleColor);

    // Together with the stack's spacing, it takes half a grid step.
    void AddSpacer() => rect.New("space").Fix(Grid.Cell, Grid.Step / 2 - Grid.Gap);

    protected override void UpdateView()
    {
        SetCaption(BoneModeTool, boneModeLabels[(int)OptModelIkCom.Get.curShowBoneType]);
        SetCaption("选择", selectionModeLabels[(int)ObjSelectCom.Get.selectMode]);
        // The position in gizmoLabels is compared with the model's mode number, so the order of
        // the labels must follow the enum.
        foreach (var (mode, label) in gizmoLabels.Index())
            tools[label].SwitchState(StateOf(mode == (int)ModelSublineCom.Get.transformType));
        tools[SpaceTool].SwitchState(StateOf(ModelSublineCom.Get.transformSpace == TransformSpace.Local));
        // Refreshes open rows from the models, and removes the row of a button found unselected,
        // such as 选择 after a mode was chosen.
        foreach (var tool in sideRows.Keys) ShowSideRow(tool, tools[tool].CurrentState() == ButtonState.Selected);
    }

    void SetCaption(string tool, string caption) => tools[tool].Refesh(new(caption));

    /// <summary>Opens, updates or closes the row beside a tool.</summary>
    void ShowSideRow(string tool, bool isOpen)
    {
        // `row` is null when the tool has no open row, so closing twice does no harm.
        openRows.TryGetValue(tool, out var row);
        if (!isOpen)
        {
            openRows.Remove(tool);
            row?.Object.Destroy();
            return;
        }
        // The row's content is computed anew on each call, so cameras added or removed since the
        // last call are taken into account.
        ButtonParams[] buttons = [.. sideRows[tool]().Select(WithToolbarStyle)];
        if (row != null)
        {
            // An existing row is updated in place, which keeps its object and its entry in
            // `openRows`.
            row.Update(buttons);
            return;
        }
        // The row becomes a child of its tool's button; PlaceSideRow relies on that to find the
        // tool.
        openRows[tool] = ButtonGroup.Create(tools[tool].Transform, buttons, 0);
        ((RectNode)openRows[tool].Transform).Fix(Grid.Bar, Grid.Cell);
        PlaceSideRow(openRows[tool]);
    }

    // Panels and menu rows open, close and move without an event.
    void ISettle.Settle(in Tick frame)
    {
        foreach (var row in openRows.Values) PlaceSideRow(row);
    }

    /// <summary>Places a row beside its tool, or beyond the panels and menu rows that lie there.</summary>
    void PlaceSideRow(ButtonGroup row)
    {
        // Compares in canvas units: the tool's lower right corner and the screen width are both
        // divided by the world scale. The result is an offset from the button, so a distance of 0
        // puts the row one cell to the right, and 120 puts it 120 units further.
        var tool = (RectNode)row.Transform.Parent!;
        var scale = rect.WorldScale.X;
        var beside = tool.ToWorld(new(tool.Box.Max.X, tool.Box.Min.Y, 0)).AsVector2() / scale;
        var past = PanelFrame.DistancePast(new(beside, new(row.GetWidth(), Grid.Cell)), Screen.Size.X / scale);
        ((RectNode)row.Transform).Anchored = new(Grid.Cell + past, 0);
    }

    void OnCameraSelectType(ObjType type)
    {
        viewTools.Object.Active = type == ObjType.None;
        gizmoTools.Object.Active = type != ObjType.None;
        // Only these types have a choice of bone handles. For a light, the gizmo column shows
        // without this button.
        tools[BoneModeTool].Object.Active = type is ObjType.Actor or ObjType.IK or ObjType.FK;
    }

    void OnResized()
    {
        ResetRectPos();
        // Before the first opening there is no mini view to resize, and its place will be computed
        // then.
        if (isFirstOpenMiniView || !LayerCom.Get.layers.Alive()) return;
        // The flag is false here, so the result carries a new size and X = -1.
        var area = MiniViewRect();
        if (IsMiniViewOpen) Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Move, CameraIndex = -1, Position = area });
        else LayerCom.Get.SetMiniViewRect(area.X, area.Y, area.Z, area.W);   // It reopens with the size that it had.
    }

    void ResetRectPos()
    {
        var area = ((RectNode)rect.Parent!).Box;
        // In portrait the bottom bar lies below the toolbar. It gets four rows, or up to six if the view cube leaves room.
        var preferredY = Window.SizePx.Y > Window.SizePx.X
            ? Math.Clamp(area.Size.Y - ViewCubeClearance - MaxHeight, AboveFourPortraitRows, AboveFourPortraitRows + 2 * Grid.Step)
            : LandscapeY;
        // In a very wide window the toolbar moves down so that it stays below the top bar.
        var highestY = area.Size.Y - TopBarClearance - (MaxHeight - Grid.Gap);
        // Takes preferredY unless highestY is lower, and never goes below 0. With a preferred 270,
        // a highest of 400 gives 270, 150 gives 150 and -20 gives 0. Math.Clamp throws if its
        // upper limit is below its lower one, so preferredY must not be negative.
        rect.Anchored = new(area.Min.X - rect.Box.Min.X, Math.Clamp(highestY, 0, preferredY));
    }

    static void OnSwitchGizmo(SublineOptMode mode, bool isOn)
    {
        // Only a button that goes on names a new mode; a click that reports off is dropped.
        if (!isOn) return;
        Send(Method.SetSublineOptMode, new SetSublineOptMode { Mode = mode });
        EventManager.Tips($"设为{gizmoLabels[(int)mode]}控制");
    }

    /// <summary>Cycles through the handles that a figure shows: FK, IK, or both.</summary>
    static void OnSwitchIk()
    {
        // Wraps after the last label: with three labels, mode 2 is followed by (2 + 1) % 3 = 0,
        // which is FK.
        var next = ((int)OptModelIkCom.Get.curShowBoneType + 1) % boneModeLabels.Length;
        // Stored before the event is posted, so a listener that reads the setting finds the new
        // value.
        GlobalSettingModel.Instance.ikType = next;
        EventManager.Post(MODEL_EVENT.UPDATE_IK, next);
    }

    /// <summary>Switches the gizmo between world and local space. The toolbar itself has a toggle for each gizmo mode instead.</summary>
    public void OnSwitchCoord()
    {
        // Flips between 0 and 1, where 1 is local space.
        var space = GlobalSettingModel.Instance.coordType ^= 1;
        tools[CoordTool].Refesh(new(space == 1 ? CoordTool : "世界坐标"));
        EventManager.Post(MODEL_EVENT.UPDATE_COOR, space);
    }

    /// <summary>Switches the gizmo between its two styles.</summary>
    public static void OnSwitchContrl() =>
        EventManager.Post(MODEL_EVENT.UPDATE_CONTROL_STYLE, GlobalSettingModel.Instance.controlStyle ^= 1);

    static void OnSwitchSpace(bool isLocal)
    {
        var space = isLocal ? GizmoSpace.Local : GizmoSpace.Global;
        // The message carries the space together with the gizmo mode that the model holds at this
        // moment.
        var mode = ModelSublineCom.Get.transformType;
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Space = space, Mode = mode });
        EventManager.Tips(isLocal ? "本地坐标" : "世界坐标");
    }

    static void OnSwitchView(bool isOn, int cameraIndex)
    {
        if (!isOn) return;
        // Index 3 sends the id c_3 and then posts ViewMode.Camera. Index 0 has no camera to send
        // and only posts ViewMode.Default.
        if (cameraIndex > 0) Send(Method.SetCamera, new SetCamera { Id = $"c_{cameraIndex}" });
        EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, cameraIndex == 0 ? ViewMode.Default : ViewMode.Camera);
    }

    void OnSwitchSelectmode(bool isOn, SelectionMode mode)
    {
        if (!isOn) return;
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        EventManager.Post(MODEL_EVENT.UPDATE_SELECT_MODE, mode);
        tools["选择"].SwitchState(ButtonState.UnSelected);   // Choosing a mode closes the list.
    }

    static void OnClickSelectType(bool isOn, SelectionType type)
    {
        // The message replaces the whole set, so it lists every selectable type. The clicked type
        // follows isOn and the others follow the model: with actors and props selectable,
        // switching lights on sends all three, and switching props off sends actors only.
        var selectable = selectionTypes.Select(static entry => entry.Type)
            .Where(other => other == type ? isOn : ObjSelectCom.Get.CanSelect(other));
        Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { selectable } });
    }

    /// <summary>
    /// Handles three cases: closing, the first opening through MiniView with camera 0, and
    /// reopening without a new camera or place. Each ends with SHOW_MINI_VIEW.
    /// </summary>
    void OnMiniTogChange(bool isOn)
    {
        if (!isOn) Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Close, CameraIndex = 1, Position = new() });
        else if (isFirstOpenMiniView) MiniView(0);
        else Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Open, CameraIndex = -1, Position = new() });
        EventManager.Post(UIEvent.SHOW_MINI_VIEW, isOn);
    }

    /// <summary>Shows a camera in the mini view.</summary>
    public void MiniView(int cameraIndex)
    {
        Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Open, CameraIndex = cameraIndex, Position = MiniViewRect() });
        // Cleared only after MiniViewRect has run, because that method computes a starting place
        // only while the flag is true.
        isFirstOpenMiniView = false;
    }

    /// <summary>
    /// At first right of the window's middle, or of the page if that leaves room, below the top bar's second row. Later, x = -1 leaves it
    /// in place.
    /// </summary>
    Position MiniViewRect()
    {
        var screen = Screen.Size;
        // The width is 0.4 of the shorter side, at 16:9. A 1920 × 1080 screen gives 432 × 243.
        var width = 0.4f * Math.Min(screen.X, screen.Y);
        var height = width * 9 / 16;
        if (!isFirstOpenMiniView) return new() { X = -1, Z = width, W = height };
        var barY = screen.Y > screen.X ? NewRuruzAdiView.PortraitRowY : NewRuruzAdiView.LandscapeRowY;
        // The bar's measures are canvas units, so they are scaled to pixels before they are taken
        // from the screen height. Y counts from the bottom.
        var top = screen.Y - (barY + Grid.Cell / 2 + Grid.Step + 2 * Grid.Gap) * rect.WorldScale.Y;
        var page = LayerCom.Get.layers!.curView.Node;
        var besidePage = page.Anchored.X + page.Size.X;
        // On a 1920 wide screen with width 432, a page ending at 1200 leaves room (1632), so X is
        // 1200. A page ending at 1600 does not (2032), so X is 960.
        var firstX = besidePage + width <= screen.X ? Math.Max(besidePage, screen.X / 2) : screen.X / 2;
        return new() { X = (int)firstX, Y = Math.Min(screen.Y * 0.75f, top - height), Z = width, W = height };
    }

    /// <summary>Closes the mini view for a new scene.</summary>
    public void SetRestart()
    {
        if (IsMiniViewOpen) CloseMiniView();
        // Set even if the view was closed, so the next opening computes a starting place again.
        isFirstOpenMiniView = true;
    }

    /// <summary>
    /// Also called by the mini view's own close button, where no toolbar click has happened, so it
    /// switches the button as well as closing the view.
    /// </summary>
    public void CloseMiniView()
    {
        tools["小窗"].SwitchState(ButtonState.UnSelected);
        OnMiniTogChange(false);
    }
}
