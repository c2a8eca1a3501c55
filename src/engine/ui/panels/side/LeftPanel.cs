using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.Menu;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetMiniView.Types;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.SetSelectionType.Types;
using static Tovix3.SetViewMode.Types;
using Axes = Tovix3.SetSublineTransformSpace.Types.TransformSpace;

namespace RuruzAdi;

/// <summary>
/// The editing tools at the left edge: how the selected is moved, or what is looked at while nothing is selected; then what
/// a tap selects; then undo. Cells with a dot have a row beside them.
/// </summary>
public sealed class LeftPanel : BaseSimpleView
{
    static readonly EventKey<bool, object> ToolKey = new("LEFT_PANEL_TOOL");
    static readonly EventKey<bool, object> SpaceKey = new("LEFT_PANEL_SPACE");
    static readonly EventKey<bool, object> ViewKey = new("LEFT_PANEL_VIEW");
    static readonly EventKey<bool, object> ModeKey = new("LEFT_PANEL_MODE");
    static readonly EventKey<bool, object> KindKey = new("LEFT_PANEL_KIND");
    const string Bones = "混合";
    const float Bottom = 270, FourRows = 147 + Grid.Cell / 2 + 3 * Grid.Step;   // upright the bottom bar is below it
    const float ViewCube = 330;   // and the view cube above it, counted from the top
    const float TopBar = 51.56f + Grid.Cell / 2, Highest = 10 * Grid.Step - Grid.Gap;   // eight cells in three groups

    static readonly string[] operations = ["移动", "旋转", "缩放"], modes = ["单选", "多选", "套索", "全部"], boneModes = ["FK", "IK", Bones];
    static readonly (string Name, SelectionType Type)[] kinds =
    [
        ("角色", SelectionType.Actor), ("道具", SelectionType.Prop), ("场景", SelectionType.Scene), ("面片", SelectionType.Quad),
        ("特效", SelectionType.Effect), ("摄像机", SelectionType.Camera), ("灯光", SelectionType.Light), ("路径", SelectionType.Path),
        ("定位器", SelectionType.Locator), ("组", SelectionType.Group), ("注解", SelectionType.Note3D), ("控制器", SelectionType.Ctrl),
    ];

    readonly Dictionary<string, Action<bool>> clicks;
    /// <summary>What can be selected. Lights and scenes lie in the way of everything else, so they are left out at first.</summary>
    readonly HashSet<SelectionType> selectTypes = [.. kinds.Select(static k => k.Type).Except([SelectionType.Light, SelectionType.Scene])];
    /// <summary>Whether each operation goes by the object's own axes.</summary>
    readonly bool[] isLocal = new bool[operations.Length];
    readonly Dictionary<string, CommonButton> tools = [];

    RectNode viewTools = null!, objectTools = null!;
    SelectionMode selectMode;
    int ikType = 2;
    bool isFirstOpenMiniView = true;

    public LeftPanel() => clicks = new()
    {
        ["视图"] = on => ShowBeside("视图", on ? ViewRow() : null),
        ["小窗"] = OnMiniTogChange,
        ["可选"] = on => ShowBeside("可选", on ? [.. kinds.Select(k => Choice(k.Name, selectTypes.Contains(k.Type), KindKey, k.Type) with { type = ButtonType.SingleToggle })] : null),
        ["移动"] = on => OnSwitchGizmo(SublineOptMode.Move, on),
        ["旋转"] = on => OnSwitchGizmo(SublineOptMode.Rotate, on),
        ["缩放"] = on => OnSwitchGizmo(SublineOptMode.Scale, on),
        [Bones] = _ => OnSwitchIk(),
        ["选择"] = on => ShowBeside("选择", on ? [.. modes.Select((m, i) => Choice(m, i == (int)selectMode, ModeKey, i))] : null),
        ["全选"] = static _ => Send(Method.SelectAllObj),
        ["撤销"] = static _ => EventManager.Post(MainEvent.HISTORY_CONTROL, 0),
        ["重做"] = static _ => EventManager.Post(MainEvent.HISTORY_CONTROL, 1),
    };

    public bool IsMiniViewOpen => tools["小窗"].CurrentState() == ButtonState.Selected;

    internal static LeftPanel AddTo(RectNode bar)
    {
        var root = bar.New("leftPanel");
        (root.AnchorMin, root.AnchorMax, root.Pivot) = (new(0.5f, 0), new(0.5f, 0), Vector2.Zero);
        root.Add<Stack>(static s => (s.Column, s.Spacing, s.Padding, s.FitContent) = (true, Grid.Gap, Grid.Gap, true));
        return root.Add<LeftPanel>();
    }

    protected override void BindEvent()
    {
        this.Listen(ToolKey, (bool isOn, object tool) => clicks[(string)tool](isOn));
        this.Listen(SpaceKey, (bool isOn, object operation) => OnSwitchSpace((SublineOptMode)operation, isOn));
        this.Listen(ViewKey, (bool isOn, object camera) => { if (isOn) OnSwitchView((int)camera); });
        this.Listen(ModeKey, (bool isOn, object mode) => { if (isOn) OnSwitchSelectmode((SelectionMode)(int)mode); });
        this.Listen(KindKey, (bool isOn, object kind) => OnClickSelectType((SelectionType)kind, isOn));
        this.Listen(CAM_EVENT.UPDATE_CAMERA_BY_DELETE_UI, UpdateViewDropInfo);
        this.Listen(MODEL_EVENT.SELECT_TYPE, OnCameraSelectType);
        this.Listen(MODEL_EVENT.CHANGE_ORIENTATION, (bool _) => ResetRectPos());
        this.Listen(MainEvent.SCENE_RESET, SetRestart);
        this.Listen(MODEL_EVENT.UPDATE_SELECT_MODE, UpdateSelectModeUIShow);
        this.Listen(MODEL_EVENT.UPDATE_SublineOptMode_UI, OnSublineOptModeChange);
    }

    protected override void Init()
    {
        viewTools = Column(Tool("视图", ButtonType.ExtendToggle), Tool("小窗", ButtonType.SingleToggle), Tool("可选", ButtonType.ExtendToggle));
        objectTools = Column([Tool(Bones, ButtonType.SingleButton), .. operations.Select(static o => Tool(o, ButtonType.GroupToggle2))]);
        Space();
        Column(Tool("选择", ButtonType.ExtendToggle), Tool("全选", ButtonType.SingleButton));
        Space();
        Column(Tool("撤销", ButtonType.SingleButton), Tool("重做", ButtonType.SingleButton));
        UpdateSelectModeUIShow(SelectionMode.Single);
        OnSublineOptModeChange(SublineOptMode.Move);
        OnCameraSelectType(ObjType.None);
        ResetRectPos();
    }

    static ButtonParams Tool(string name, ButtonType type) =>
        new(name, type, ButtonState.UnSelected, ButtonDefines.mainUIToggleColor, ToolKey, name);

    static ButtonParams Choice(string name, bool isOn, IWidgetKey key, object parameter) =>
        new(name, ButtonType.GroupToggle2, StateOf(isOn), ButtonDefines.mainUIToggleColor, key, parameter);

    RectNode Column(params ButtonParams[] buttons)
    {
        var column = rect.Row(column: true);
        column.Add<ToggleGroup>(g => g.AllowNone = buttons[^1].type != ButtonType.GroupToggle2);
        foreach (var button in buttons) tools[button.name!] = CommonButton.Create(column, button);
        return column;
    }

    // A whole step between groups.
    void Space() => rect.New("space").Fix(Grid.Cell, Grid.Step - 2 * Grid.Gap);

    /// <summary>The row of a cell, in place of the one it had; null closes it.</summary>
    void ShowBeside(string tool, ButtonParams[]? row)
    {
        var cell = tools[tool];
        cell.Object.Below<ButtonGroup>(hidden: true)?.Object.Destroy();   // the whole bar may be away
        if (row != null) ((RectNode)ButtonGroup.Create(cell.Transform, row, 0).Transform).Fix(Grid.Bar, Grid.Cell).Anchored = new(Grid.Cell, 0);
    }

    void OnCameraSelectType(ObjType type)
    {
        (viewTools.Object.Active, objectTools.Object.Active) = (type == ObjType.None, type != ObjType.None);
        tools[Bones].Object.Active = type is ObjType.Actor or ObjType.IK or ObjType.FK;
    }

    void ResetRectPos()
    {
        var area = ((RectNode)rect.Parent!).Box;
        // Upright there is always room for four rows of the bottom bar, and for six where the view cube allows it.
        var usual = Window.SizePx.Y > Window.SizePx.X ? Math.Clamp(area.Size.Y - ViewCube - Highest, FourRows, FourRows + 2 * Grid.Step) : Bottom;
        // In a very wide window it moves down rather than out at the top.
        rect.Anchored = new(area.Min.X - rect.Box.Min.X, Math.Clamp(area.Size.Y - TopBar - (Highest - Grid.Gap), 0, usual));
    }

    void OnSwitchGizmo(SublineOptMode operation, bool isOn)
    {
        ShowSpace(operation, isOn);
        if (!isOn) return;
        Send(Method.SetSublineOptMode, new SetSublineOptMode { Mode = operation });
        EventManager.Tips($"设为{operations[(int)operation]}控制");
    }

    void OnSublineOptModeChange(SublineOptMode operation)
    {
        for (var i = 0; i < operations.Length; i++)
        {
            tools[operations[i]].SwitchState(StateOf(i == (int)operation));
            ShowSpace((SublineOptMode)i, i == (int)operation);
        }
    }

    // Only the operation in use shows by whose axes it goes.
    void ShowSpace(SublineOptMode operation, bool isOn) => ShowBeside(operations[(int)operation], isOn
        ? [new("世界/本地", ButtonType.SingleToggle, StateOf(isLocal[(int)operation]), ButtonDefines.mainUIToggleColor, SpaceKey, operation)] : null);

    /// <summary>Which handles a figure shows: those of its bones, of its limbs, or both.</summary>
    void OnSwitchIk()
    {
        ikType = (ikType + 1) % boneModes.Length;
        tools[Bones].Refesh(new(boneModes[ikType]));
        EventManager.Post(MODEL_EVENT.UPDATE_IK, ikType);
    }

    void OnSwitchSpace(SublineOptMode operation, bool isOn)
    {
        isLocal[(int)operation] = isOn;
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Space = isOn ? Axes.Local : Axes.Global, Mode = operation });
        EventManager.Tips(isOn ? "本地坐标" : "世界坐标");
    }

    static ButtonParams[] ViewRow()
    {
        var current = CameraCom.Get.GetCurVCameraNode()?.Name;
        return [.. Ring.Get.GetGoEntities<ArchiveCamera>().Select(e => (e.Object.Name, Index: e.Get<ArchiveCamera>()!.cameraIndex))
            .Select(c => Choice(c.Index == 0 ? "默认视图" : $"摄像机{c.Index}", c.Name == current, ViewKey, c.Index))];
    }

    void UpdateViewDropInfo()
    {
        if (tools["视图"].CurrentState() == ButtonState.Selected) ShowBeside("视图", ViewRow());
    }

    static void OnSwitchView(int camera)
    {
        if (camera > 0) Send(Method.SetCamera, new SetCamera { Id = $"c_{camera}" });
        EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, camera == 0 ? ViewMode.Default : ViewMode.Camera);
    }

    static void OnSwitchSelectmode(SelectionMode mode)
    {
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        EventManager.Post(MODEL_EVENT.UPDATE_SELECT_MODE, mode);
    }

    /// <summary>The cell is named after the mode in use, so its row can close.</summary>
    void UpdateSelectModeUIShow(SelectionMode mode)
    {
        selectMode = mode;
        ShowBeside("选择", null);
        tools["选择"].Refesh(new(modes[(int)mode], beginState: ButtonState.UnSelected));
    }

    void OnClickSelectType(SelectionType type, bool isOn)
    {
        if (isOn) selectTypes.Add(type);
        else selectTypes.Remove(type);
        Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { kinds.Select(static k => k.Type).Where(selectTypes.Contains) } });
    }

    void OnMiniTogChange(bool isOn)
    {
        if (!isOn) Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Close, CameraIndex = 1, Position = new() });
        else if (isFirstOpenMiniView) MiniView(0);
        else Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Open, CameraIndex = -1, Position = new() });   // as it was
    }

    /// <summary>Shows a camera in the mini view; the first time also says where that lies.</summary>
    public void MiniView(int cameraIndex)
    {
        var screen = Screen.Size;
        var width = 0.4f * Math.Min(screen.X, screen.Y);
        var place = new Position { X = -1, Y = 0, Z = width, W = width * 9 / 16 };
        if (isFirstOpenMiniView) (place.X, place.Y) = ((int)screen.X / 2, screen.Y * 0.75f);
        Send(Method.SetMiniView, new SetMiniView { Oper = OperType.Open, CameraIndex = cameraIndex, Position = place });
        isFirstOpenMiniView = false;
    }

    /// <summary>A new scene begins without the mini view.</summary>
    public void SetRestart()
    {
        if (IsMiniViewOpen)
        {
            tools["小窗"].SwitchState(ButtonState.UnSelected);
            OnMiniTogChange(false);
        }
        isFirstOpenMiniView = true;
    }
}
