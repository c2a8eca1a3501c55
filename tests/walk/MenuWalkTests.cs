/*
 * Walks the menu like a tree. Restart loads an empty scene and selects one object of the wanted
 * kind; Walk then visits the buttons of the open rows, and Use presses one, notes whether a
 * command was sent or the rows changed, and goes on into the rows that opened. CheckRowsFollow
 * alters the engine while such rows are open and compares them with freshly opened ones. Failures
 * collect in two sets and are asserted after the walk, so one run reports them together.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Xunit;
using CameraEdit = Tovix3.EditCameraNode.Types.OperType;
using CameraKind = Tovix3.EditCameraNode.Types.CameraType;
using NodeEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

/// <summary>
/// Uses every enabled button of every row of both bars, for every kind of selection. Each row that opens must also follow changes that
/// are made behind its back: it has to look as if it had just been opened.
/// </summary>
public sealed class MenuWalkTests : MenuTest
{
    /// <summary>Buttons that open a panel, keep a choice for later or call the engine directly. Their own tests check them.</summary>
    static readonly HashSet<string> withoutCommand =
    [
        "大纲", "通道盒", "时间线", "控制面板", "项目信息", "AI生图", "关闭浮动/显示浮动", "锁定菜单",
        "左手", "右手", "对齐X", "对齐Y", "对齐Z", "对齐旋转",
        "平移灵敏", "推拉灵敏", "旋转灵敏", "侧向灵敏", "胸部ik", "角度限制", "使用", "加载",
        "历史视图_上一角度", "历史视图_下一角度", "快捷_历史视图_上一角度", "快捷_历史视图_下一角度",
    ];

    /// <summary>Weights that do nothing while their constraint has no source.</summary>
    static readonly IWidgetKey[] weightKeys = [BMRelationConstraintInfo.inputKey, BMRelationAdsorbInfo.inputKey];

    /// <summary>
    /// Names a button by its position instead of by reference, so it can be found again after its
    /// row has been closed and rebuilt.
    /// </summary>
    readonly record struct Place(string Row, int Index);

    /// <summary>
    /// Sets, because several paths can lead to the same button; sorted, so that the report keeps
    /// its order.
    /// </summary>
    readonly SortedSet<string> deadButtons = [];
    readonly SortedSet<string> staleRows = [];
    int changeCount;
    ObjType kind;
    /// <summary>
    /// What was selected after the last Restart. A different active node means that a button has
    /// deleted or deselected the object, and the rows no longer belong to this walk.
    /// </summary>
    ArchiveBase? selected;
    /// <summary>
    /// Cleared by Use before each press and set by OnCommand.
    /// </summary>
    bool hasSentCommand;

    [Theory]
    [InlineData(ObjType.None)]
    [InlineData(ObjType.Actor)]
    [InlineData(ObjType.Prop)]
    [InlineData(ObjType.Scene)]
    [InlineData(ObjType.Quad)]
    [InlineData(ObjType.Camera)]
    [InlineData(ObjType.Light)]
    [InlineData(ObjType.Path)]
    [InlineData(ObjType.Locator)]
    [InlineData(ObjType.Group)]
    [InlineData(ObjType.MultiSelect)]
    public void Every_button_opens_a_row_or_sends_a_command(ObjType selection) => Run(() =>
    {
        // Has to be set before Restart, which creates the object according to it.
        kind = selection;
        OpenLibrary();
        // Drawing takes most of the time, and loading a scene for each page size would take the rest.
        Drawing.CapturesOnly = true;
        // Being asked whether to discard the scene counts as a command. The question is not
        // answered, so the press itself restarts nothing.
        TopMenuRestartInfo.ConfirmDiscard = (_, _) => OnCommand();
        NativeBridgeCom.Get.Dispatching += OnCommand;
        try
        {
            Restart();
            // Below the list of cameras or lights lies the first row of the empty selection, which has its own case.
            var isListed = kind is ObjType.Camera or ObjType.Light;
            Walk([], [.. OpenRows().Select(static open => open.Title).Where(title => !isListed || title != "bottom row 0")]);
        }
        finally
        {
            NativeBridgeCom.Get.Dispatching -= OnCommand;
        }
        // Checked only after the whole walk, so that one dead button does not hide the others.
        Assert.True(deadButtons.Count == 0, $"These buttons did nothing: {string.Join(", ", deadButtons)}");
        Assert.True(staleRows.Count == 0, $"These rows did not follow the engine:\n{string.Join('\n', staleRows)}");
    });

    void OnCommand() => hasSentCommand = true;

    /// <summary>
    /// Looks the button up anew on each call, since rows may have been rebuilt. Gives null if the
    /// row has fewer buttons than the index needs.
    /// </summary>
    static CommonButton? ButtonAt(Place place) =>
        ButtonsOf(OpenRows().FirstOrDefault(open => open.Title == place.Row).Row).ElementAtOrDefault(place.Index);

    /// <summary>
    /// The names in withoutCommand are compared with this, so a button that has parameters is
    /// listed there by them, not by its name.
    /// </summary>
    static string Name(CommonButton button) => $"{button.Record.eventParms ?? button.Record.name}";

    /// <summary>Walks the rows that tapping the buttons of the path has opened.</summary>
    void Walk(Place[] path, string[] rows)
    {
        // Copied before anything is pressed, because pressing changes the open rows. The record is
        // kept to recognize the button later.
        var buttons = OpenRows()
            .Where(open => rows.Contains(open.Title))
            .SelectMany(static open => ButtonsOf(open.Row).Select((button, i) => (new Place(open.Title, i), button.Record)))
            .ToArray();
        foreach (var (place, record) in buttons)
        {
            if (record.beginState == ButtonState.Disable) continue;
            // An earlier button may have closed the rows, or deleted or deselected the object.
            if (!IsUsable(place, record)) Reopen(path);
            // Reopening the rows is tried first because it is cheaper; only if that fails is the
            // scene loaded again.
            if (!IsUsable(place, record))
            {
                Restart();
                Reopen(path);
            }
            // What is still missing was an entry of a list that has been deleted.
            if (IsUsable(place, record)) Use(path, place);
        }
    }

    /// <summary>
    /// The position alone is not enough: after a row has changed, another button can stand there.
    /// It must have the same event, be enabled and belong to the same selection.
    /// </summary>
    bool IsUsable(Place place, ButtonParams record) =>
        ObjSelectCom.Get.ActiveNode == selected
        && ButtonAt(place) is { } button
        && button.Record.newEvent == record.newEvent
        && button.CurrentState() != ButtonState.Disable;

    void Reopen(Place[] path)
    {
        // With another selection the path would lead into other rows, so this does nothing and
        // Walk restarts.
        if (ObjSelectCom.Get.ActiveNode != selected) return;
        // Goes from the outermost row inwards, as each tap opens the row of the next place. A
        // selected button is already open, and tapping it would close it.
        foreach (var place in path)
            if (ButtonAt(place) is { } button && button.CurrentState() is not (ButtonState.Disable or ButtonState.Selected)) Tap(button);
    }

    /// <summary>
    /// Cases in which nothing may happen: no event, the choice of a group that is already on, a
    /// weight without a source, a record marked as having no effect or named ".", and the names
    /// listed above.
    /// </summary>
    static bool MayBeSilent(CommonButton button) =>
        button.Record is { newEvent: null } or { type: ButtonType.GroupToggle or ButtonType.GroupToggle2, beginState: ButtonState.Selected }
        || weightKeys.Contains(button.Record.newEvent)
        || button.Record is { hasNoEffect: true } or { name: "." }
        || withoutCommand.Contains(Name(button));

    void Use(Place[] path, Place place)
    {
        var button = ButtonAt(place)!;
        // This, the name and the old state are read before the press, which may change or destroy
        // the button.
        var mayBeSilent = MayBeSilent(button);
        var name = $"{Name(button)} ({button.Record.newEvent?.Name})";
        var wasOn = button.CurrentState() == ButtonState.Selected;
        var before = OpenRows().ToArray();
        hasSentCommand = false;
        // Value buttons react to dragging. Going both ways lets a value change that is already at
        // one end of its range, and returns the drag to its start. The first drag may destroy the
        // button, hence the check.
        if (button.button is TypedButton)
        {
            Drag(button, 50);
            if (button.Alive()) Drag(button, -50);
        }
        else Tap(button);

        var opened = OpenRows().Except(before).Select(static open => open.Title).ToArray();
        // A color board is not among the open rows, so it is looked for separately.
        var hasChangedRows = !OpenRows().SequenceEqual(before) || SceneObject.All<ColorBoard>().Count > 0;
        if (!hasSentCommand && !hasChangedRows && !mayBeSilent) deadButtons.Add(name);
        // If the button's own row is gone, the new rows belong to another selection.
        if (ButtonAt(place) != button) return;
        if (opened.Length > 0) CheckRowsFollow(name, place, opened);
        // The longer path lets the deeper walk find its way back after a restart. Only the rows
        // that this button has opened are visited, so the walk does not repeat the rows around it.
        Walk([.. path, place], opened);
        // Only buttons of the first level draw, once for their whole branch, because drawing is
        // slow.
        if (path.Length == 0) DrawOnce();
        // Switches a toggle back if it is still the opposite of what it was, so the next button
        // starts from the same menu.
        if (ButtonAt(place) is { } toggle && toggle.CurrentState() == Menu.StateOf(!wasOn) && toggle.button is ToggleButton) Tap(toggle);
    }

    /// <summary>
    /// Compares the rows as they look after a change in the engine with the same rows closed and
    /// opened again, which read their values anew.
    /// </summary>
    void CheckRowsFollow(string opener, Place place, string[] rows)
    {
        ChangeEngine();
        var followed = Contents(rows);
        // Tapping a push button again would do its work twice.
        if (ButtonAt(place) is not { button: ToggleButton } toggle) return;
        Tap(toggle);
        // Looked up again, since the first tap may have rebuilt the row.
        Tap(ButtonAt(place)!);
        var fresh = Contents(rows);
        if (followed != fresh) staleRows.Add($"{opener}\n  shows  {followed}\n  not    {fresh}");
    }

    static string Contents(string[] rows) => string.Join(" / ", OpenRows()
        .Where(open => rows.Contains(open.Title))
        .Select(static open => string.Join(' ', ButtonsOf(open.Row).Select(Look))));

    /// <summary>
    /// Text plus a mark for the state. Line breaks are removed, so a different wrapping does not
    /// count as a difference.
    /// </summary>
    static string Look(CommonButton button) => button.view.GetText().Replace("\n", "") + button.CurrentState() switch
    {
        ButtonState.Selected => "+",
        ButtonState.Disable => "×",
        _ => "",
    };

    /// <summary>Changes whatever the rows show, to values that differ each time.</summary>
    void ChangeEngine()
    {
        // Switches alternate and values run from 20 to 69, so two changes in a row always differ:
        // the first gives off and 21, the second on and 22.
        var isOn = ++changeCount % 2 == 0;
        var value = 20 + changeCount % 50;
        var skies = Enum.GetNames<TovixSceneProfile.SkyBoxType>();
        foreach (var edit in new[] { NodeEdit.SetCastShadow, NodeEdit.SetIsUniformScale })
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptBool = isOn });
        foreach (var channel in new[] { ChannelAxis.MoveX, ChannelAxis.RotateY, ChannelAxis.ScaleZ })
            Send(Method.EditChannelBoxNode, new EditChannelBoxNode
            {
                CAxis = channel,
                OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
                OptValue = value * 0.1f,
            });
        // Tries nearly every kind of camera edit with one message that has all its options filled
        // in, whichever of them an edit reads.
        foreach (var camera in new[] { CameraKind.CurUse, CameraKind.CurFocus, CameraKind.DefaultView })
            foreach (var edit in Enum.GetValues<CameraEdit>().Except([CameraEdit.GetData, CameraEdit.SetFilter]))
                Send(Method.EditCameraNode, new EditCameraNode
                {
                    CType = camera,
                    OperType = edit,
                    OptBool = isOn,
                    OptValue = value,
                    OptStr = isOn ? skies[1] : skies[2],
                    OptColor = new(),
                });
        foreach (var light in LightCom.Get.GetLightNodes())
        {
            light.Active = isOn;
            light.IsShowRangeSubline = isOn;
            light.Intensity = value;
            light.Range = value;
            light.ShadowStrength = value;
            light.LType = isOn ? TXLightType.Point : TXLightType.Spot;
            Send(Method.EditLightNode, new EditLightNode { Node = light });
        }
        Send(Method.EditSublineInfo, new EditSublineInfo
        {
            OperType = EditSublineInfo.Types.OperType.SetMagnetismType,
            OptValue = (int)(isOn ? EditSublineInfo.Types.MagnetismType.Vertex : EditSublineInfo.Types.MagnetismType.None),
        });
        Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = isOn ? SublineSizeType.Big : SublineSizeType.Little });
        // The rows can only be compared once the engine has handled the commands.
        Settle();
    }

    // Finds errors in rendering what the buttons of a branch have set.
    static void DrawOnce()
    {
        Drawing.CapturesOnly = false;
        Frames();
        Drawing.CapturesOnly = true;
    }

    void Restart()
    {
        // An earlier button may have locked the menu or switched the main interface, so both are
        // set back before anything is selected.
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
        EventManager.Post(UIEvent.MAIN_UI_ON_SWITCH_CHANGE, true);
        Deselect();
        Send(Method.LoadTovixScene, new LoadTovixScene());
        Settle();
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        SelectNewObject();
        Settle();
        // Read last, because objects made by a command are selected only after it has been
        // handled.
        selected = ObjSelectCom.Get.ActiveNode;
    }

    /// <summary>
    /// ObjType.None matches no case, so nothing is selected. Cameras and lights are only created
    /// here, without a Select call of their own.
    /// </summary>
    void SelectNewObject()
    {
        var assets = AssetsCom.Get;
        switch (kind)
        {
            case ObjType.Actor: Select(AddActor()); break;
            case ObjType.Prop: Select(AddProp("pro/windmill")); break;
            case ObjType.Quad: Select(Node<ArchiveBase>(assets.AddEmptyPlane())); break;
            case ObjType.Path: Select(Node<ArchiveBase>(assets.AddPath())); break;
            case ObjType.Locator: Select(Node<ArchiveBase>(assets.AddLocator())); break;
            case ObjType.Group: Select(Node<ArchiveBase>(assets.AddGroup())); break;
            case ObjType.Camera: Send(Method.CreateCamera, new CreateCamera()); break;
            case ObjType.Light: Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot }); break;
            case ObjType.MultiSelect: ObjSelectCom.Get.ClearAndAddSelectEntitys([AddProp("pro/ball"), AddProp("pro/chair")]); break;
            case ObjType.Scene:
                Send(Method.AddScene, new AddScene { Id = "square", Path = "bg/square" });
                // The scene node exists only after the command has been handled. Single also
                // checks that the restart left no other scene behind.
                Settle();
                Select(All<ArchiveScene>().Single());
                break;
        }
    }
}
