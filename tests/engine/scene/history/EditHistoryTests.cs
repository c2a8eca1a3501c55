/*
 * Plays edits into a running scene, mostly as messages, and checks that undo and redo bring back
 * what was there. A test runs inside Run, sends or makes its edits, lets frames pass with Frames
 * and compares the outcome with a state it noted earlier. Scene takes a snapshot of what a file
 * would hold, and AssertSame compares a noted snapshot with a fresh one and prints the
 * differences. How many frames pass between two edits matters, because several tests are about
 * which edits share a step of the history. The table of edits feeds the two random tests at the
 * end, which repeat a run from its seed.
 */
using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Tools;
using VuVOD;
using Xunit;
using static Tovix3.SetViewMode.Types;
using CameraKind = Tovix3.ReplaceObject.Types.OperType;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;
using ConstraintEdit = Tovix3.EditConstraintNode.Types.OperType;
using LayerEdit = Tovix3.DisplayLayerOperation.Types.OperType;
using NodeEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

/// <summary>Undo and redo of all kinds of edits. Each step must bring back the scene, down to the records of a saved file.</summary>
public sealed partial class EditHistoryTests : FigureTest
{
    /// <summary>
    /// The nodes carry packed Any messages such as the camera's Ext, and the formatter can print
    /// those only if a type registry tells it their types.
    /// </summary>
    static readonly JsonFormatter formatter = new(JsonFormatter.Settings.Default.WithTypeRegistry(MessageTypes.Registry));

    /// <summary>
    /// An entry takes its choices from the Random it is given, so the same seed on the same scene
    /// repeats the same edit. Many entries do nothing if the scene has no fitting node, and the
    /// callers find that out by comparing snapshots. A seed picks entries by their position, so
    /// adding, removing or moving one changes what the listed seeds try. The names appear in
    /// failure messages, and one test looks for "draw a path" by name.
    /// </summary>
    static readonly (string Name, Action<Random> Do)[] edits =
    [
        // Loaded packages are kept by their ids, so a wrong path would change the figures of all later tests.
        ("add a figure", static random => Send(Method.AddActor,
            Pick(random, "mira", "tomo") is var id ? new AddActor { Id = id, Path = "ch/movable/" + id } : null)),
        ("add a prop", static random => Send(Method.AddProp,
            Pick(random, "chair", "ball", "table") is var id ? new AddProp { Id = id, Path = "pro/" + id } : null)),
        ("add a background", static random => Send(Method.AddScene,
            Pick(random, "room", "square") is var id ? new AddScene { Id = id, Path = "bg/" + id } : null)),
        ("add a picture", static random => Send(Method.ModifyQuad, new ModifyQuad
        {
            IsNew = true,
            Is3D = random.Next(2) == 0,
            Id = "picture",
            Path = "quad/picture",
            Tex = new(),
            Position = new() { Z = 90, W = 60 },
        })),
        ("switch a picture", static random =>
        {
            // The picture is drawn before Is3D, and if there is no picture neither number is taken
            // from random.
            if (PickNode<ArchiveQuad>(random) is { } picture)
                Send(Method.ModifyQuad, new ModifyQuad { Index = picture.index, IsLayer = true, Is3D = random.Next(2) == 0 });
        }),
        ("add a light", static random => Send(Method.CreateLight, new CreateLight { LType = (TXLightType)random.Next(3) })),
        ("add a camera", static random => Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = random.Next(2) == 0 })),
        ("add a locator", static _ => Send(Method.OperLocator, new OperLocator { OperType = OperLocator.Types.OperType.Add })),
        ("add a note", static _ => Send(Method.OperNote3D, new OperNote3D { Title = "note", Des = "text" })),
        ("add a path", static _ => Send(Method.OperPath, new OperPath())),
        ("draw a path", static random =>
        {
            // The points go straight into the path object instead of through a message, so
            // ReportEdit has to announce the change. Both points are covered by one report.
            if (All<ArchivePath>().LastOrDefault() is not { } path) return;
            path.AddPoint(Place(random));
            path.AddPoint(Place(random));
            ReportEdit();
        }),
        ("edit a note", static random =>
        {
            if (All<ArchiveNote3D>().LastOrDefault() is not { } note) return;
            Send(Method.OperNote3D, new OperNote3D
            {
                OperType = OperNote3D.Types.OperType.Edit,
                NoteIndex = note.index,
                Des = random.Next().ToString(),
            });
        }),
        ("pose", static random =>
        {
            // Only props and figures have such poses to offer here, and the draw is made among
            // figures; the pose itself is drawn only if one was found.
            if (PickNode<ArchiveActor>(random) is { } figure) Play(Pick(random, "walking", "onChair", "relaxed"), actors: figure);
        }),
        ("change a colour", static random =>
        {
            // The profiles are read from the figure only after the data was requested and Frames
            // has run. A figure that has none by then is left alone, and of several profiles the
            // first gets the colour.
            if (PickNode<ArchiveActor>(random) is not { } figure) return;
            Send(Method.GetMaterialData, new GetMaterialData { Index = figure.index });
            Frames();
            if (figure.matprofiles is not [var profile, ..]) return;
            Send(Method.MaterialOperation, new MaterialOperation
            {
                ProfilelName = profile.ProfileName,
                OperKeyValue = new() { Key = "Color", ColorValue = new() { R = random.Next(255), G = 20, B = 30, A = 255 } },
            });
        }),
        ("edit a light", static random =>
        {
            // The message carries the whole record of the light, so the fields that are not drawn
            // here go back with the values just read.
            if (PickNode<ArchiveLight>(random) is not { } light) return;
            var node = light.GetLightData();
            node.Intensity = random.Next(100);
            node.LType = (TXLightType)random.Next(3);
            Send(Method.EditLightNode, new EditLightNode { Node = node });
        }),
        ("edit a lens", static random => EditCamera(random, EditCameraNode.Types.OperType.SetLensFov)),
        ("change the kind of a camera", static random =>
        {
            // Indices 0 and 1 belong to cameras that exist without CreateCamera; the first created
            // one has index 2, as the tests below rely on. Only created cameras change their kind
            // here.
            if (All<ArchiveCamera>().LastOrDefault(static camera => camera.cameraIndex > 1) is not { } camera) return;
            // The message names no object, so it is the selection that tells which camera is
            // replaced.
            Select(camera);
            var kind = Pick(random, CameraKind.ReplaceNormalCamera, CameraKind.ReplaceTargetCamera);
            Send(Method.ReplaceObject, new ReplaceObject { OperType = kind });
        }),
        ("turn the sky", static random => EditCamera(random, EditCameraNode.Types.OperType.SetHdrAngle)),
        ("move", static random => EditChannel(random, (ChannelAxis)random.Next(3), random.NextSingle() * 3)),
        ("turn", static random => EditChannel(random, (ChannelAxis)random.Next(3, 6), random.Next(-90, 90))),
        ("scale", static random => EditChannel(random, (ChannelAxis)random.Next(6, 9), 0.5f + random.NextSingle())),
        ("limit", static random => EditSelection(random, 1, Method.EditChannelBoxNode,
            new EditChannelBoxNode { OperType = ChannelEdit.SetAxisLock, OptBool = true })),
        ("hide or show", static random => EditNodes(random, NodeEdit.SetActive)),
        ("lock or unlock", static random => EditNodes(random, NodeEdit.SetLock)),
        ("switch the shadow", static random => EditNodes(random, NodeEdit.SetCastShadow)),
        ("bind to a parent", static random => EditNodes(random, NodeEdit.BindParent)),
        ("group", static random => EditSelection(random, 3, Method.EditGroup, new EditGroup())),
        ("ungroup", static random =>
        {
            // Removing a group works on the selection too, so the group has to be selected first.
            if (PickNode<ArchiveGroup>(random) is not { } group) return;
            Select(group);
            Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        }),
        ("make a display layer", static random => EditSelection(random, 3, Method.DisplayLayerOperation,
            new DisplayLayerOperation { OperType = LayerEdit.CreateSelected })),
        ("edit a display layer", static random => Send(Method.DisplayLayerOperation, new DisplayLayerOperation
        {
            LayerID = DisplayLayerCom.Get.GetData() is [_, ..] layers ? layers[random.Next(layers.Count)].LayerID : 0,
            OperType = Pick(random, LayerEdit.Lock, LayerEdit.Show, LayerEdit.Delete, LayerEdit.Clear),
            IsOn = random.Next(2) == 0,
        })),
        ("constrain", static random =>
        {
            // The source is drawn from nodes of any kind that PickNode allows, so it may be the
            // target itself or something below it. Those pairs are dropped, as the target would
            // have to follow its own movement.
            if (PickNode<ArchiveProp>(random) is not { } target || PickNode<ArchiveBase>(random) is not { } source) return;
            // A note follows the camera, and whatever is tied to it as well.
            if (target == source || source is ArchiveNote3D || source.Transform.IsWithin(target.Transform)) return;
            // The type is needed twice, in the message and in the record it carries, so it is
            // drawn once and kept.
            var type = (ConstraintType)random.Next(5);
            Send(Method.EditConstraintNode, new EditConstraintNode
            {
                TargetIndex = target.index,
                CstType = type,
                OperType = EditConstraintNode.Types.OperType.AddSlider,
                Node = new() { CstType = type, IsOn = true, Sliders = { new ConstraintSlider { CstIndex = source.index } } },
            });
        }),
        ("attach to a hand", static random =>
        {
            // The figure is drawn only if there is a prop, so the number of draws depends on the
            // scene.
            if (PickNode<ArchiveProp>(random) is not { } prop || PickNode<ArchiveActor>(random) is not { } figure) return;
            Send(Method.SetAdsorbNode, new SetAdsorbNode
            {
                PropIndex = prop.index,
                Info = new() { ActorIndex = figure.index, Path = "LeftHand", Name = "LeftHand" },
            });
        }),
        ("release", static random => Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            OperType = SetAdsorbNode.Types.OperType.DelAll,
            PropIndex = PickNode<ArchiveAdsorb>(random)?.adsorbNode.TargetIndex ?? 0,
        })),
        ("copy", static random => EditSelection(random, 1, Method.CopyObject, new CopyObject())),
        ("replace", static random =>
        {
            if (PickNode<ArchiveProp>(random) is not { } prop) return;
            Select(prop);
            Send(Method.ReplaceObject, new ReplaceObject { Id = "lamp", Path = "pro/lamp" });
        }),
        ("delete", static random => EditSelection(random, 1, Method.DelObject)),
        ("delete several", static random => EditSelection(random, 3, Method.DelObject)),
    ];

    /// <summary>
    /// Takes exactly one number from random. At least one value is required, since with none the
    /// index 0 would lie outside the array.
    /// </summary>
    static T Pick<T>(Random random, params T[] values) => values[random.Next(values.Length)];

    /// <summary>
    /// A point on the ground with X and Z from -2 up to, but not including, 2. A draw of 0.75 gives
    /// 0.75 * 4 - 2 = 1.
    /// </summary>
    static Vector3 Place(Random random) => new(random.NextSingle() * 4 - 2, 0, random.NextSingle() * 4 - 2);

    /// <summary>
    /// Gives null, without a draw, if there is no node of the kind. Asking for ArchiveBase leaves
    /// out cameras, constraints, attachments and the scene that is the root of a file, so general
    /// edits such as deleting or grouping do not hit them.
    /// </summary>
    static T? PickNode<T>(Random random) where T : ArchiveBase
    {
        // The exclusions hold only for the general request. PickNode<ArchiveAdsorb>, which
        // "release" uses, must still find what the filter would drop.
        var isAnyKind = typeof(T) == typeof(ArchiveBase);
        var nodes = All<T>().Where(node => !isAnyKind
            || node is not (ArchiveCamera or ArchiveConstraint or ArchiveAdsorb or ArchiveScene { isFileRoot: true })).ToArray();
        return nodes.Length == 0 ? null : nodes[random.Next(nodes.Length)];
    }

    /// <summary>
    /// Replaces the selection by up to count random nodes and sends the message for them. With an
    /// empty scene the message goes out all the same, with nothing selected.
    /// </summary>
    static void EditSelection(Random random, int count, Method method, IMessage? message = null)
    {
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        Frames();
        // Nodes are drawn with repetition and doubles are dropped, so count is an upper limit: the
        // draws chair, ball, chair select two nodes. OfType drops the nulls that PickNode gives
        // when it finds nothing.
        var nodes = Enumerable.Range(0, count).Select(_ => PickNode<ArchiveBase>(random)).OfType<ArchiveBase>().Distinct().ToArray();
        // One node is selected by the Select helper; none or several are handed to the selection
        // directly.
        if (nodes is [var single]) Select(single);
        else ObjSelectCom.Get.ClearAndAddSelectEntitys(nodes);
        Send(method, message);
    }

    /// <summary>
    /// Sets one channel of up to two nodes to an absolute value, not by a difference. The callers
    /// take axes 0 to 2 for moving, 3 to 5 for turning and 6 to 8 for scaling. Scales run from 0.5
    /// to just under 1.5, so a node is not flattened to zero.
    /// </summary>
    static void EditChannel(Random random, ChannelAxis channel, float value) => EditSelection(random, 2, Method.EditChannelBoxNode,
        new EditChannelBoxNode { OperType = ChannelEdit.SetCurValue, CAxis = channel, OptValue = value });

    /// <summary>
    /// The drawn node has two uses: the edit is sent only if it is of a suitable kind, and its
    /// index goes along as the value, which is the parent when binding. The nodes to be edited are
    /// drawn separately by EditSelection, after this one and after OptBool.
    /// </summary>
    static void EditNodes(Random random, NodeEdit edit)
    {
        // A note turns to the camera, and everything below it as well. A flat picture belongs to the window.
        if (PickNode<ArchiveBase>(random) is { Transform: not RectNode } other and not ArchiveNote3D)
            EditSelection(random, 2, Method.EditCurSelectNodes,
                new EditCurSelectNodes { OperType = edit, OptBool = random.Next(2) == 0, OptValue = other.index });
    }

    /// <summary>
    /// Addresses the camera by its index and so does not depend on the selection. Index 2 exists
    /// only once a camera was created; the message is sent without checking that.
    /// </summary>
    static void EditCamera(Random random, EditCameraNode.Types.OperType edit) => Send(Method.EditCameraNode, new EditCameraNode
    {
        CType = EditCameraNode.Types.CameraType.OtherByIndex,
        CameraIndex = random.Next(3),
        OperType = edit,
        OptValue = random.Next(100),
    });

    /// <summary>What a file would hold, without the free view, which undo leaves alone.</summary>
    static TovixScene Scene()
    {
        // The clone keeps the changes below out of whatever ArchiveAll has handed out.
        var scene = ArchiveCom.Get.ArchiveAll(out _).Clone();
        // Single makes the snapshot fail at once if the free camera c_0 is missing or there twice.
        var view = scene.Nodes.Single(static node => node.Name == "c_0");
        // Ext is a packed message, so a change to the unpacked copy counts only after it is packed
        // again. Only the position of the target and the root are blanked; the lens and the other
        // settings of the free camera are still compared.
        var ext = view.Ext.Unpack<VirtualCameraExt>();
        ext.Node.TPos = null;
        view.Ext = Any.Pack(ext);
        view.Root = null;
        scene.BaseIndex = 0;   // numbers are never reused
        return scene;
    }

    /// <summary>
    /// Lets two snapshots be compared without regard to the order of their nodes. The given scene
    /// keeps its own order, but its node objects are shared with the result, so the result is for
    /// reading only.
    /// </summary>
    static TovixScene InNumericalOrder(TovixScene scene)
    {
        var sorted = scene.Clone();
        sorted.Nodes.Clear();
        sorted.Nodes.Add(scene.Nodes.OrderBy(static node => node.Index));
        return sorted;
    }

    /// <summary>
    /// Takes the snapshot at the moment of the call and lets no frame pass first. The expected
    /// scene stays usable after a success; on failure Differences empties its node list.
    /// </summary>
    static void AssertSame(TovixScene expected, string when)
    {
        var actual = Scene();
        if (!SceneComparer.AreSame(expected, actual)) Assert.Fail($"{when}\n{Differences(expected, actual)}");
    }

    /// <summary>
    /// Pairs the nodes by index, then lists both orders of indices, and last compares what the
    /// scenes hold besides their nodes. A scene whose nodes are equal but stand in another order
    /// thus shows it in the two lists. Both scenes lose their nodes here, so call it only when the
    /// test is about to fail.
    /// </summary>
    static string Differences(TovixScene expected, TovixScene actual)
    {
        // A node that only one scene has is paired with null and printed as "none".
        var nodes = expected.Nodes.Select(static node => node.Index).Union(actual.Nodes.Select(static node => node.Index)).Select(index =>
            Difference(expected.Nodes.FirstOrDefault(n => n.Index == index), actual.Nodes.FirstOrDefault(n => n.Index == index)));
        // The query above is lazy. ToList has to run it before the node lists are cleared, or it
        // would find nothing; OfType drops the nulls of equal pairs.
        var differences = nodes.OfType<string>().ToList();
        differences.Add(string.Join(' ', expected.Nodes.Select(static node => node.Index)));
        differences.Add(string.Join(' ', actual.Nodes.Select(static node => node.Index)));
        // Without their nodes the two scenes can be compared as plain messages, so the last entry
        // tells only about the remaining fields.
        expected.Nodes.Clear();
        actual.Nodes.Clear();
        return string.Join("\n", differences.Append(Difference(expected, actual)));
    }

    /// <summary>
    /// Null means equal. Otherwise the text starts with up to 60 characters of the expected record,
    /// to tell which one it is, followed by both versions around the first differing character.
    /// </summary>
    static string? Difference(IMessage? expected, IMessage? actual)
    {
        if (SceneComparer.AreSame(expected, actual)) return null;
        var was = expected == null ? "none" : formatter.Format(expected);
        var now = actual == null ? "none" : formatter.Format(actual);
        // The length of the common beginning of both texts, which is where they start to differ.
        var same = was.Zip(now).TakeWhile(static pair => pair.First == pair.Second).Count();
        return $"{was[..Math.Min(60, was.Length)]}\n  was {Excerpt(was)}\n  is  {Excerpt(now)}";

        // Shows 60 characters before the difference and 100 after it, cut to the text. A
        // difference at 200 shows 140 to 299, one at 10 shows 0 to 109.
        string Excerpt(string text) => text[Math.Clamp(same - 60, 0, text.Length)..Math.Min(text.Length, same + 100)];
    }

    /// <summary>
    /// Position, rotation and the turn of the target are compared exactly, without tolerance, so a
    /// redo that merely aims the camera anew and rounds differently would fail. The places are read
    /// through the same camera object before and after, which therefore has to outlive the change
    /// of kind.
    /// </summary>
    [Fact]
    public void A_target_camera_that_comes_back_stands_and_is_aimed_as_before() => Run(() =>
    {
        var free = All<ArchiveCamera>().First();
        free.View = new(new(2, 1, 3), Maths.FromEuler(new(10, 220, 0)), Vector3.UnitY);
        Frames(3);
        Send(Method.ReplaceObject, new ReplaceObject { Object = free.index, OperType = CameraKind.ReplaceTargetCamera });
        Frames(3);
        var before = Places();
        Undo();
        Redo();
        Assert.Equal(before, Places());

        (Vector3, Quaternion, Quaternion) Places() => (free.Transform.Position, free.Transform.Rotation, free.targetTran!.LocalRotation);
    });

    /// <summary>
    /// Deleting the chair and starting to drag the ball fall into one frame. The first undo may
    /// take back only the drag, the second only the deletion.
    /// </summary>
    [Fact]
    public void An_edit_is_a_step_of_its_own_also_if_a_drag_begins_in_its_frame() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        var ball = AddProp("pro/ball");
        Frames(5);
        Send(Method.SelectObject, new SelectObject { Object = chair.index });
        Send(Method.DelObject);
        // Posted instead of called, so that the drag begins inside the frame that Frames runs
        // next.
        Loop.Post(() => ModelSublineCom.Get.onStartOpt!(ball.Transform));
        Frames();
        var start = ball.Transform.Position;
        ball.Transform.Position += Vector3.UnitX;
        ReportEdit();
        Frames(5);
        Undo();
        Near(start, ball.Transform.Position);
        Assert.Null(Ring.Get.GetGoEntity(chair.index));
        Undo();
        Assert.NotNull(Ring.Get.GetGoEntity(chair.index));
        Assert.True(ball.Alive());   // Its arrival is another step.
    });

    /// <summary>
    /// The motion ends at UnitX and the drag at UnitZ. One undo has to stop at UnitX; if both were
    /// one step, the ball would return to where it was added.
    /// </summary>
    [Fact]
    public void A_drag_after_a_capture_or_playback_is_a_step_of_its_own() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        Frames(5);
        var motion = OperStackCom.Get.BeginMotion(ball);
        ball.Transform.Position = Vector3.UnitX;
        motion.End();
        Frames(5);
        ModelSublineCom.Get.onStartOpt!(ball.Transform);
        ball.Transform.Position = Vector3.UnitZ;
        Frames(5);
        Undo();
        Near(Vector3.UnitX, ball.Transform.Position);
    });

    /// <summary>
    /// Raises the left hand by its handle, undoes that and raises it again by the same amount. The
    /// second raise has to end where the first did, which needs the selection to survive the undo
    /// and the handle itself to be back in place.
    /// </summary>
    [Fact]
    public void A_selected_handle_can_be_moved_again_after_undo() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Send(Method.Ikfkoperation,
            new IKFKOperation { OperType = IKFKOperation.Types.OperType.Select, Ikfkname = "ikLeftHand", OptBool = true });
        Frames(3);
        var rest = Bone(mira, BonePath.LeftHand).Position;
        Raise(0.3f);
        var raised = Bone(mira, BonePath.LeftHand).Position;
        // Makes sure the hand moved at all; otherwise the comparisons below would pass without
        // proving anything.
        Assert.True(Vector3.Distance(rest, raised) > 0.1f);
        Undo();
        Near(rest, Bone(mira, BonePath.LeftHand).Position);
        Raise(0.3f);
        Near(raised, Bone(mira, BonePath.LeftHand).Position);

        static void Raise(float metres)
        {
            // The channel takes an absolute value, so the present height is read on each call.
            // From 0 both raises give 0.3; a handle left up by the undo would give 0.6 the second
            // time.
            var y = ObjSelectCom.Get.Selected.Single().transform.LocalPosition.Y;
            Send(Method.EditChannelBoxNode,
                new EditChannelBoxNode { OperType = ChannelEdit.SetCurValue, CAxis = ChannelAxis.MoveY, OptValue = y + metres });
            Frames(5);
        }
    });

    /// <summary>
    /// The figure is made impossible to record by a null binding on the clip it plays. Adding and
    /// undoing two props must work regardless, and the figure must stay.
    /// </summary>
    [Fact]
    public void A_node_that_cannot_be_recorded_costs_only_its_own_undo() => Run(() =>
    {
        var mira = AddActor();
        var clip = mira.animator!.State()!.Clip;
        // Announces the error before it is provoked, as the log is expected to contain it.
        LoggedErrors.Expect("cannot be recorded");
        clip.Bind("", "localPosition.x", null!);
        // The binding is taken off even if an assertion fails, so that the clip does not carry it
        // any further.
        try
        {
            AddProp("pro/ball");
            Frames(2);
            AddProp("pro/chair");
            Frames(2);
            Undo();
            Undo();
            Assert.Empty(All<ArchiveProp>());
            Assert.True(mira.Alive());
            Redo();
            Assert.Single(All<ArchiveProp>());
        }
        finally { clip.Unbind("", "localPosition.x"); }
    });

    /// <summary>
    /// The undo goes out as a bare message, so the test decides whether no frame or one frame
    /// passes before the next light is added.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void An_edit_soon_after_an_undo_is_a_step_of_its_own(int frames) => Run(() =>
    {
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(5);
        Send(Method.CreateLight, new CreateLight());
        Frames(5);
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
        Frames(frames);
        Send(Method.CreateLight, new CreateLight());
        Frames(5);
        // One light is there from the start and one is the second new one; the first new one was
        // undone.
        Assert.Equal(2, All<ArchiveLight>().Count());
        Undo();
        // Only the second new light may go. If its step had been merged with an earlier one, the
        // ball would be missing as well.
        Assert.Equal((1, 1), (All<ArchiveLight>().Count(), All<ArchiveProp>().Count()));
    });

    /// <summary>
    /// Adds a chair and a ball and undoes after no frame or one frame, so the undo may arrive
    /// before the ball has settled. Only the ball may go.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void An_undo_soon_after_an_edit_takes_back_only_that(int frames) => Run(() =>
    {
        // Runs once as the host and once as a person. The second round relies on the first having
        // emptied the scene, which its last assertion checks.
        foreach (var send in (Action<Method, IMessage?>[])[Send, SendByPerson])
        {
            AddProp("pro/table");
            Frames(5);
            send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
            // This frame between the two props makes them separate steps.
            Frames();
            send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
            Frames(frames);
            send(Method.OperHistory, new OperHistory());
            Frames(5);
            Assert.Equal(["table", "chair"], All<ArchiveProp>().Select(static prop => prop.id));
            Undo();
            Undo();
            Assert.Empty(All<ArchiveProp>());
        }
    });

    /// <summary>
    /// The person's deletion and the host's addition are sent without a frame between them. They
    /// are still undone one at a time, the later one first: the ball goes, and then the chair
    /// returns.
    /// </summary>
    [Fact]
    public void What_a_person_does_is_another_step_than_what_a_host_does_at_the_same_time() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Select(chair);
        SendByPerson(Method.DelObject, new DelObject());
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(5);
        Assert.Equal(["ball"], All<ArchiveProp>().Select(static prop => prop.id));
        Undo();
        Assert.Empty(All<ArchiveProp>());
        Undo();
        Assert.Equal(["chair"], All<ArchiveProp>().Select(static prop => prop.id));
    });

    /// <summary>
    /// With the grid setting on, the new prop waits for a tap to be put down. Frames pass between
    /// its arrival and the tap, yet a single undo has to lead back to the empty scene.
    /// </summary>
    [Fact]
    public void Adding_an_object_and_dropping_it_on_the_grid_is_one_step() => Run(() =>
    {
        Frames(3);
        var empty = Scene();
        PreferenceSettingCom.isAlignGrid = true;
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(5);
        // The setting is static and would stay on for other tests. The placement that has already
        // begun is still finished by the tap.
        PreferenceSettingCom.isAlignGrid = false;
        var pixel = LayerCom.Get.mainCamera.ToPixel(new(1, 0, -1));
        Ui.Tap(new(pixel.X, pixel.Y));
        Frames(5);
        var place = All<ArchiveProp>().Single().Transform.Position;
        // The drop has to land only near the tapped point, within 0.3. The redo is then measured
        // against the place actually reached.
        Assert.InRange(Vector3.Distance(new(1, 0, -1), place), 0, 0.3f);
        Undo();
        AssertSame(empty, "undo of the placement");
        Redo();
        Near(place, All<ArchiveProp>().Single().Transform.Position);
    });

    /// <summary>
    /// A ball that was attached to a hand is grouped with a flat picture, and the figure is
    /// deleted. Leaving the group and dissolving it are then each undone, and both must lead to the
    /// same snapshot, so the second part starts from the state the first has restored.
    /// </summary>
    [Fact]
    public void What_left_a_group_returns_to_it() => Run(() =>
    {
        var mira = AddActor();
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Send(Method.ModifyQuad,
            new ModifyQuad { IsNew = true, Id = "picture", Path = "quad/picture", Tex = new(), Position = new() { Z = 90, W = 60 } });
        Frames(5);
        var ball = All<ArchiveProp>().Single();
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = ball.index,
            Info = new() { ActorIndex = mira.index, Path = "LeftHand", Name = "LeftHand" },
        });
        Frames(5);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([ball, All<ArchiveQuad>().Single()]);
        Send(Method.EditGroup, new EditGroup());
        Frames(5);
        // Deleting the figure after the grouping puts the ball's lost attachment into the state
        // that the undos have to bring back.
        Select(mira);
        Send(Method.DelObject);
        Frames(5);
        var grouped = Scene();

        Select(ball);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = NodeEdit.UnbindParent });
        Frames(5);
        Undo();
        AssertSame(grouped, "undo of the release");

        Select(All<ArchiveGroup>().Single());
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames(5);
        Undo();
        AssertSame(grouped, "undo of the ungrouping");
    });

    /// <summary>
    /// Sends one constraint edit and lets it settle, so that frames lie between successive calls.
    /// The record is marked as on in each case, while isOn goes only into OptBool, which SetIsEdit
    /// uses. Without a source the record has no slider.
    /// </summary>
    static void Constrain(ArchiveBase target, ConstraintType type, ConstraintEdit edit, ArchiveBase? source = null, bool isOn = false)
    {
        var record = new ConstraintNode { CstType = type, IsOn = true };
        if (source != null) record.Sliders.Add(new ConstraintSlider { CstIndex = source.index });
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            TargetIndex = target.index,
            CstType = type,
            OperType = edit,
            OptBool = isOn,
            Node = record,
        });
        Frames(5);
    }

    /// <summary>
    /// The ball aims at the chair and is hidden through a display layer. Undoing a move, and then
    /// undoing the removal of the constraint, must neither show it nor turn it.
    /// </summary>
    [Fact]
    public void What_is_hidden_stays_hidden_and_in_its_place_on_undo() => Run(() =>
    {
        var (ball, chair) = (AddProp("pro/ball"), AddProp("pro/chair"));
        Constrain(ball, ConstraintType.CstAim, ConstraintEdit.AddSlider, chair);
        Select(ball);
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.CreateSelected });
        Frames();
        var layer = DisplayLayerCom.Get.GetData().Single().LayerID;
        // IsOn is left out and so is false, which makes this Show message hide the layer.
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { LayerID = layer, OperType = LayerEdit.Show });
        Frames(5);
        // The aim changes while the ball is hidden, so an undo that works out the constraint
        // afresh could turn the ball and would differ from the snapshot.
        chair.Transform.Position = new(2, 0, 1);
        ReportEdit();
        Frames(5);
        var hidden = Scene();

        ball.Transform.Position += Vector3.UnitY;
        ReportEdit();
        Frames(5);
        Undo();
        AssertSame(hidden, "undo of the move");
        Assert.False(ball.Object.Active);

        Constrain(ball, ConstraintType.CstAim, ConstraintEdit.RemoveSlider);
        Frames(10);
        Assert.Empty(All<ArchiveConstraint>());
        Undo();
        AssertSame(hidden, "undo of the removal of the constraint");
    });

    /// <summary>
    /// The alignment target is chosen after the move that is undone. Undo and redo of the move must
    /// leave AlignIndex at the chair, for a prop as well as for a figure.
    /// </summary>
    [Fact]
    public void Undo_keeps_an_alignment_target_that_was_chosen_since() => Run(() =>
    {
        ArchiveBase[] nodes = [AddProp("pro/ball"), AddActor()];
        var chair = AddProp("pro/chair");
        foreach (var node in nodes)
        {
            node.Transform.Position += Vector3.UnitX;
            ReportEdit();
            Frames(5);
            Select(node);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = NodeEdit.BindAlign, OptValue = chair.index });
            Frames(5);
            Undo();
            Assert.Equal(chair.index, node.tranInfo.AlignIndex);
            Redo();
            Assert.Equal(chair.index, node.tranInfo.AlignIndex);
        }
    });

    /// <summary>
    /// Switching editing on, moving the ball and switching editing off take many frames but have to
    /// count as one step. The constraint is selected only afterwards, and neither undo nor redo may
    /// change that selection.
    /// </summary>
    [Fact]
    public void Placing_an_attached_object_is_one_step_and_keeps_the_selection() => Run(() =>
    {
        var (ball, chair) = (AddProp("pro/ball"), AddProp("pro/chair"));
        // Turned about all three axes, so that a place kept relative to the chair clearly differs
        // from one in the axes of the world.
        chair.Transform.Euler = new(80, 30, 10);
        Constrain(ball, ConstraintType.CstParent, ConstraintEdit.AddSlider, chair);
        var attached = Scene();

        Constrain(ball, ConstraintType.CstParent, ConstraintEdit.SetIsEdit, chair, isOn: true);
        ball.Transform.Position += Vector3.UnitY;
        ReportEdit();
        Frames(5);
        Constrain(ball, ConstraintType.CstParent, ConstraintEdit.SetIsEdit, chair);
        var placed = Scene();
        var constraint = All<ArchiveConstraint>().Single();
        Select(constraint);
        Undo();
        AssertSame(attached, "undo of the placing");
        Assert.Equal(constraint, ObjSelectCom.Get.ActiveNode);
        Redo();
        AssertSame(placed, "redo of the placing");
        Assert.Equal(constraint, ObjSelectCom.Get.ActiveNode);
    });

    /// <summary>
    /// The snapshot holds a curve through three points. Taking back the fourth has to restore the
    /// whole record of the path, not just the number of points.
    /// </summary>
    [Fact]
    public void A_path_has_its_earlier_curve_after_undo_of_a_point() => Run(() =>
    {
        Send(Method.OperPath, new OperPath());
        Frames();
        var path = All<ArchivePath>().Single();
        Draw(new(1, 0, 0));
        Draw(new(2, 0, 1));
        Draw(new(1, 0, 2));
        var curve = Scene();
        Draw(new(-1, 0, 1));
        Undo();
        AssertSame(curve, "undo of the last point");

        // Each point gets its own report and frames and so becomes its own step.
        void Draw(Vector3 point)
        {
            path.AddPoint(point);
            ReportEdit();
            Frames(5);
        }
    });

    /// <summary>
    /// First the deletion of a camera whose target was moved is undone, then its creation while the
    /// view looks through it.
    /// </summary>
    [Fact]
    public void A_target_camera_comes_back_with_its_target_and_the_view_leaves_a_camera_that_goes() => Run(() =>
    {
        Frames(3);
        var empty = Scene();
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(5);
        var camera = All<ArchiveCamera>().Single(static camera => camera.cameraIndex == 2);
        camera.targetTran!.Position = new(1, 1, 0);
        ReportEdit();
        var created = Scene();
        Select(camera);
        Send(Method.DelObject);
        Frames(5);
        Undo();
        AssertSame(created, "undo of the deletion");

        Send(Method.SetCamera, new SetCamera { Id = "c_2" });
        Frames(2);
        // Two steps are left, the move of the target and the creation. Looking through the camera
        // adds none, so two undos lead to the empty scene.
        Undo();
        Undo();
        Assert.Equal("c_0", CameraCom.Get.curVCameraId);
        AssertSame(empty, "undo of the creation");
    });

    /// <summary>
    /// The view and its mode are both bound to the new camera when its creation is undone. One undo
    /// must be enough, and it has to set both back: the camera to c_0 and the mode to Default.
    /// </summary>
    [Fact]
    public void Who_looked_through_a_camera_that_undo_removes_gets_the_free_view() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera());
        Frames(5);
        Send(Method.SetCamera, new SetCamera { Id = "c_2" });
        EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, ViewMode.Camera);
        Frames(5);
        Assert.Equal("c_2", CameraCom.Get.curVCameraId);

        SendByPerson(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
        Frames(5);
        Assert.Equal(("c_0", ViewMode.Default), (CameraCom.Get.curVCameraId, LayerCom.Get.curViewMode));
    });

    /// <summary>
    /// Turning a target camera into a normal one hides its target but keeps it. After two undos and
    /// two redos it must be the very same object, still hidden, and the filter must be back.
    /// </summary>
    [Fact]
    public void A_camera_keeps_its_filter_and_its_hidden_target_through_undo_and_redo() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(5);
        var camera = All<ArchiveCamera>().Single(static camera => camera.cameraIndex == 2);
        Select(camera);
        Send(Method.EditCameraNode, new EditCameraNode
        {
            CType = EditCameraNode.Types.CameraType.CurFocus,
            OperType = EditCameraNode.Types.OperType.SetFilter,
            OptStr = "Retro/tape",
        });
        Frames(5);
        Send(Method.ReplaceObject, new ReplaceObject { OperType = CameraKind.ReplaceNormalCamera });
        Frames(5);
        // The target is remembered before the undos, so that Assert.Same can tell a kept one from
        // a newly made one.
        var (target, edited) = (camera.targetTran, Scene());
        Undo();
        Undo();
        Assert.Equal("", camera.cameraNode.FilterPath);
        Redo();
        Redo();
        Assert.Equal("Retro/tape", camera.cameraNode.FilterPath);
        Assert.Same(target, camera.targetTran);
        Assert.False(target!.Object.Active);
        AssertSame(edited, "redo of the change of kind");
    });

    /// <summary>
    /// After the filter is set, the view goes to that camera and back to the free one. The next
    /// undo has to take back the filter itself, which it would miss if looking around were
    /// recorded.
    /// </summary>
    [Fact]
    public void Looking_through_a_camera_with_a_filter_is_no_step() => Run(() =>
    {
        Frames(3);
        var plain = Scene();
        Send(Method.EditCameraNode, new EditCameraNode
        {
            CType = EditCameraNode.Types.CameraType.OtherByIndex,
            CameraIndex = 1,
            OperType = EditCameraNode.Types.OperType.SetFilter,
            OptStr = "Retro/tape",
        });
        Frames(5);
        var filtered = Scene();
        foreach (var camera in (string[])["c_1", "c_0"])
        {
            Send(Method.SetCamera, new SetCamera { Id = camera });
            Frames(5);
        }
        Undo();
        AssertSame(plain, "undo of the filter");
        Redo();
        AssertSame(filtered, "redo of the filter");
    });

    /// <summary>
    /// Four steps are made in this order: the camera, the view composed through it, a light and the
    /// lens. The undos take them back in reverse, and the camera's position is checked along the
    /// way to show which step carried the movement.
    /// </summary>
    [Theory, InlineData(false), InlineData(true)]
    public void A_view_that_was_composed_through_a_new_camera_is_taken_back_before_the_camera(bool hasTarget) => Run(() =>
    {
        Frames(3);
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = hasTarget });
        LookThrough(2);
        Frames(5);
        var place = Position();
        var lights = All<ArchiveLight>().Count();
        // The rendering camera is moved, and UpdateArchiveCameraPos carries its place over to the
        // camera looked through, here number 2.
        LayerCom.Get.mainCamera.Transform.Position = new(1, 2, -5);
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(5);
        LookThrough(1);
        Send(Method.CreateLight, new CreateLight());
        Frames(5);
        var lens = new EditCameraNode { CameraIndex = 2, OperType = EditCameraNode.Types.OperType.SetLensFov, OptValue = 70 };
        Send(Method.EditCameraNode, lens);
        Frames(5);
        Undo();
        Undo();
        // The lens and the light are undone by now. Neither may take the composed position along,
        // although the lens belongs to the same camera.
        Near(new(1, 2, -5), Position()!.Value);
        Undo();
        Near(place!.Value, Position()!.Value);
        Undo();
        // With its creation undone the camera no longer exists, so Position finds none and gives
        // null.
        Assert.Null(Position());

        Redo();
        Near(place.Value, Position()!.Value);
        Redo();
        Near(new(1, 2, -5), Position()!.Value);
        // Two redos restore the camera and its view but not yet the light.
        Assert.Equal(lights, All<ArchiveLight>().Count());
        Redo();
        Assert.Equal(lights + 1, All<ArchiveLight>().Count());
        Near(new(1, 2, -5), Position()!.Value);
        Redo();
        Near(new(1, 2, -5), Position()!.Value);

        static Vector3? Position() => All<ArchiveCamera>().FirstOrDefault(static camera => camera.cameraIndex == 2)?.ViewTransform.Position;
    });

    /// <summary>
    /// The first motion is still open when the undo arrives, and its End comes only afterwards.
    /// That late End must not disturb the history: the redo still works, and the next motion is a
    /// step of its own.
    /// </summary>
    [Fact]
    public void A_movement_is_a_step_of_its_own_after_one_that_an_undo_has_ended() => Run(() =>
    {
        var light = All<ArchiveLight>().First();
        Frames(5);
        var start = light.Transform.Position;
        var ended = MoveTo(1);
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
        Loop.Post(ended.End);   // in the frame of the undo, as the coasting view does
        Frames(5);
        Near(start, light.Transform.Position);
        Redo();
        MoveTo(2).End();
        Frames(5);
        Undo();
        // One undo leads from x = 2 back to x = 1, the end of the first motion, and not to the
        // start.
        Near(new(1, 5, 0), light.Transform.Position);

        // Leaves the motion open; the caller has to end it.
        Motion MoveTo(float x)
        {
            var motion = OperStackCom.Get.BeginMotion(light);
            light.Transform.Position = new(x, 5, 0);
            Frames(3);
            return motion;
        }
    });

    /// <summary>
    /// A chair hangs below an empty path when the path is deleted. Undo has to restore the path
    /// under its old index and the chair as its child, and saving and loading must keep that bond.
    /// Indices are noted instead of objects, since they are used to look the nodes up again.
    /// </summary>
    [Fact]
    public void A_path_without_points_comes_back_with_what_it_holds() => Run(() =>
    {
        var chair = AddProp("pro/chair").index;
        Send(Method.OperPath, new OperPath());
        Frames();
        var path = All<ArchivePath>().Single().index;
        Select(Ring.Get.GetGoEntity(chair)!.Get<ArchiveBase>()!);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = NodeEdit.BindParent, OptValue = path });
        Frames(5);
        Send(Method.OperPath, new OperPath { OperType = OperPath.Types.OperType.Del, Index = path });
        Frames(5);
        Undo();
        Assert.Equal(path, Ring.Get.GetGoEntity(chair)!.Get<ArchiveBase>()!.ParentNode?.index);
        SaveAndReload();
        Assert.IsType<ArchivePath>(All<ArchiveProp>().Single().ParentNode);
    });

    /// <summary>
    /// Two points are drawn, undone and redone without frames passing before the undo. The path and
    /// the group are looked up afresh at the end, and the path must be the group's only member.
    /// </summary>
    [Fact]
    public void A_path_in_a_group_gets_its_first_points_back_there() => Run(() =>
    {
        Send(Method.OperPath, new OperPath());
        Frames();
        var path = All<ArchivePath>().Single();
        Select(path);
        Send(Method.EditGroup, new EditGroup());
        Frames(5);
        path.AddPoint(default);
        path.AddPoint(Vector3.UnitX);
        ReportEdit();
        Undo();
        Redo();
        Assert.Equal(All<ArchivePath>().Single(), Assert.Single(All<ArchiveGroup>().Single().members));
    });

    /// <summary>
    /// Tries each random edit three times from the same scene: undone after it has settled, undone
    /// again after at most two frames, and then kept, so that later edits meet a growing scene.
    /// </summary>
    [Theory]
    [MemberData(nameof(Histories))]
    public void Random_edits_can_be_taken_back_at_once(int seed, bool isPlaying) => Run(() =>
    {
        const int Steps = 15;
        var random = new Random(seed);
        var mira = AddActor();
        Play("throwing", actors: mira);   // with a sword
        AddProp("pro/ball");
        if (isPlaying) mira.isPlaying = true;
        // Empties the history, so that the undos below cannot reach the figure and the ball of the
        // setup.
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });
        Frames(20);
        for (var i = 0; i < Steps; i++)
        {
            var (name, edit) = edits[random.Next(edits.Length)];
            // Each attempt gets a new Random from this number, so the repetitions draw the same
            // values. The main sequence also does not depend on how many numbers an edit uses.
            var choice = random.Next();
            var before = Scene();
            edit(new(choice));
            Frames(10);
            // The edit had no effect and thus left no step; an undo now would take back an earlier
            // one.
            if (IsSame(before)) continue;
            Undo();
            AssertSettled($"undo of {i} {name}");
            if (name == "draw a path") continue;   // undo has removed the path
            edit(new(choice));
            // 0 to 2 frames, so that the undo often comes before the edit has settled.
            var frames = random.Next(3);
            Frames(frames);
            Undo();
            AssertSettled($"undo of {i} {name} after {frames} frames");
            edit(new(choice));
            Frames(10);

            void AssertSettled(string when)
            {
                // The failure text is built from a settled snapshot just as the check is, so what
                // it prints matches what was compared.
                if (!IsSame(before)) Assert.Fail($"{when}\n{Differences(before, OperStackCom.Get.Moving.Settle(Scene(), before))}");
            }
        }

        static bool IsSame(TovixScene earlier) => SceneComparer.AreSame(earlier, OperStackCom.Get.Moving.Settle(Scene(), earlier));
    });

    /// <summary>The environment variable RANDOM_EDITS sets how many more histories are tried, for a long run by hand.</summary>
    public static TheoryData<int, bool> Histories
    {
        get
        {
            // These are tried in each run. The second value means a playing figure in one of the
            // tests that use the list and a reloaded scene in the other.
            TheoryData<int, bool> histories = new()
            {
                { 1, false }, { 7, true }, { 12, false }, { 14, false }, { 28, true }, { 180, true }, { 1019, false },
            };
            // If the variable is missing or not a number, only the fixed histories are tried.
            if (!int.TryParse(Environment.GetEnvironmentVariable("RANDOM_EDITS"), out var count)) return histories;
            // A count of 2 adds the seeds 1000 and 1001, each with false and with true, so four
            // histories.
            for (var seed = 1000; seed < 1000 + count; seed++)
            {
                histories.Add(seed, false);
                histories.Add(seed, true);
            }
            return histories;
        }
    }

    /// <summary>
    /// Makes 45 steps that have an effect, notes the scene after each, and then walks the whole
    /// history back and forth, comparing each state and the order of the nodes.
    /// </summary>
    [Theory]
    [MemberData(nameof(Histories))]
    public void Random_edits_can_be_undone_and_redone_step_by_step(int seed, bool isLoaded) => Run(() =>
    {
        const int Steps = 45;   // as many as the history holds
        var random = new Random(seed);
        var log = new List<string>();
        // For a loaded run, 25 edits fill the scene before it is saved and loaded again, so the
        // recorded steps work on nodes that come from a file.
        for (var i = 0; isLoaded && i < 25; i++)
        {
            edits[random.Next(edits.Length)].Do(random);
            Frames(3);
        }
        if (isLoaded) SaveAndReload();
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Frames(20);
        // states[i] and orders[i] belong to the scene after i steps, and log[i] names the step
        // from states[i] to states[i + 1]. The log is therefore one shorter than the other two.
        List<TovixScene> states = [Scene()];
        List<int[]> orders = [Order()];
        while (states.Count <= Steps)
        {
            var (name, edit) = edits[random.Next(edits.Length)];
            edit(random);
            Frames(10);
            // An edit that changed nothing but the order, or nothing at all, is not counted as a
            // step. The latest state is replaced then, so that undo is later compared with the
            // order as it was just before the next step.
            var state = Scene();
            // Removing what no longer has any effect only changes the order of the rest.
            if (SceneComparer.AreSame(InNumericalOrder(states[^1]), InNumericalOrder(state)))
            {
                states[^1] = state;
                orders[^1] = Order();
            }
            else
            {
                states.Add(state);
                orders.Add(Order());
                log.Add(name);
            }
        }
        // The first undo leads from states[45] to states[44], the last one to states[0], the scene
        // before the first step.
        for (var i = Steps - 1; i >= 0; i--)
        {
            Undo();
            AssertSame(states[i], $"undo of {i} {log[i]}");
            Assert.Equal(orders[i], Order());
        }
        // Redo passes the same states upwards. The step that leads to states[i] is named by log[i
        // - 1].
        for (var i = 1; i <= Steps; i++)
        {
            Redo();
            AssertSame(states[i], $"redo of {i - 1} {log[i - 1]}");
            Assert.Equal(orders[i], Order());
        }

        // The outliner lists the nodes in this order. A tie that no longer has any effect is not saved, and does not come back.
        static int[] Order() => [.. All<ArchiveBase>().Where(static node => NodeState.Of(node) != null).Select(static node => node.index)];
    });
}
