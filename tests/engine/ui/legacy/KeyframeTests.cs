/*
 * Tests the keyframe timeline from the tap on a key button to the clip, the saved file and the
 * pose that comes back. RunWithTimeline prepares each test that needs the view: an empty save
 * folder, a selected figure, the list of saves and the open timeline. The tests then move the
 * cursor with GoTo, change the figure, set keys by caption and compare poses at chosen frames. The
 * save name, the save folder and the ruler's length are shared by the tests, which is why they are
 * set again around each one.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class KeyframeTests : FigureTest
{
    /// <summary>
    /// Looked up on each use, so Ruler, Channels and Field work only while exactly one timeline
    /// exists.
    /// </summary>
    static TimelineView Timeline => Assert.Single(SceneObject.All<TimelineView>());
    static TrackControl Ruler => Timeline.timeControl;
    /// <summary>
    /// The order matters to the tests: [0] and [1] are the X and Y position of the selected object,
    /// [4] is its turn about Y.
    /// </summary>
    static List<BoxDataPanel> Channels => Timeline.Object.Below<BoxPanel>()!.dataPanels;
    static string SaveFolder => PathTools.GetAnimationSaveFolder();

    /// <summary>Runs the test with a selected figure, the timeline, and an empty list of saved animations.</summary>
    static void RunWithTimeline(Action<ArchiveActor> test) => Run(() =>
    {
        if (Directory.Exists(SaveFolder)) Directory.Delete(SaveFolder, recursive: true);
        AnimModel.Instance.saveName = "";
        var actor = AddActor();
        Select(actor);
        var saves = BaseView.CreateView<AnimationDataPanel>()!;
        EventManager.Post(AnimateEvent.OPEN_ANIMATE_VIEW, true);
        Frames(2);
        try { test(actor); }
        finally
        {
            // The length is held statically and would carry over into the next test. It is reset
            // before the timeline closes, because Ruler finds its control through the view, and in
            // the finally block, so that a failed test resets it too.
            Ruler.SetTimelineLength(200);
            EventManager.Post(AnimateEvent.OPEN_ANIMATE_VIEW, false);
            saves.Dispose();
        }
    });

    /// <summary>
    /// Calls the selection handler itself, so a test need not hit a small handle in the 3D view,
    /// then waits for the timeline to follow the new object.
    /// </summary>
    static void SelectControl(Transform control, ObjType type)
    {
        ObjSelectCom.Get.OnOptSelect(control, type, null, updatePos: true, is3DSelected: false);
        Frames(2);
    }

    static void Tap(string caption)
    {
        UiTree.Tap(caption);
        Frames(4);
    }

    /// <summary>
    /// Matches the name of the input's object, not the text it shows, and throws if the name is
    /// missing or used twice.
    /// </summary>
    static TextInput Field(string caption) => Timeline.Object.AllBelow<TextInput>().Single(input => input.Object.Name == caption);

    /// <summary>
    /// The tap gives the input the focus, and the Enter key commits the text; without it the typed
    /// value would not be applied.
    /// </summary>
    static void Enter(TextInput input, string text)
    {
        Ui.Tap(input.Node.Middle());
        Ui.Type(text);
        Ui.Key(Key.Enter);
    }

    /// <summary>
    /// The field counts frames from one and the ruler from zero, so GoTo(12) types 13.
    /// </summary>
    static void GoTo(int frame) => Enter(Field("当前帧"), $"{frame + 1}");

    static void ReadFile(string json)
    {
        Files.Write(SaveFolder + "test.json", json);
        EventManager.Post(AnimateEvent.READ_ANIMATION, new FileInfo(SaveFolder + "test.json"));
    }

    [Fact]
    public void Keyed_poses_are_played_saved_and_read_onto_another_figure() => RunWithTimeline(mira =>
    {
        PoseByHand(mira, seed: 1);
        var first = JointRotations(mira);
        Tap("K全部");
        GoTo(12);
        PoseByHand(mira, seed: 2, from: "running");
        var second = JointRotations(mira);
        Tap("K全部");
        Assert.Equal([0, 12], Ruler.KeyFrames.Order());

        GoTo(0);
        AssertSamePose(first, mira);
        Tap("播放");
        Frames(40);
        // The same button starts and stops playback. The forty frames must be enough to get from
        // frame 0 to the last key at 12, where the second pose is expected.
        Tap("播放");
        AssertSamePose(second, mira);

        AnimModel.Instance.saveName = "dance";
        Tap("存档");
        var other = AddActor(at: Vector3.UnitX);
        Select(other);
        Assert.Empty(Ruler.KeyFrames);
        Tap("dance");
        Assert.Equal([0, 12], Ruler.KeyFrames.Order());
        // The cursor still stands at the last key, so reading the file shows the second pose at
        // once, without a move of the cursor.
        AssertSamePose(second, other);
        GoTo(0);
        AssertSamePose(first, other);
        // The keys were set on a figure standing elsewhere; reading them must not carry the other
        // figure to that place.
        Assert.Equal(Vector3.UnitX, other.Transform.Position);

        // This tap only announces a deletion; the entry tapped next names the file that is
        // removed.
        Tap("删除");
        Tap("dance");
        Assert.Empty(Directory.GetFiles(SaveFolder));
    });

    [Fact]
    public void An_animation_keeps_the_build_of_the_figure_that_it_is_read_onto() => RunWithTimeline(mira =>
    {
        PoseByHand(mira);
        Tap("K全部");
        AnimModel.Instance.saveName = "pose";
        Tap("存档");
        var piko = AddActor("piko", at: Vector3.UnitX);
        // The hips are left out because their position is animated and fitted to the figure. Other
        // joints must keep their own offsets and scales, or piko would take on mira's proportions.
        var joints = Joints(piko).Where(static joint => joint.Object.Name != "Hips").ToArray();
        var places = joints.Select(static joint => (joint.LocalPosition, joint.LocalScale)).ToArray();
        Select(piko);
        Tap("pose");
        AssertSamePose(JointRotations(mira), piko);
        Assert.Equal(places, joints.Select(static joint => (joint.LocalPosition, joint.LocalScale)));
        // Height in units of the figure's own hip height. If mira's hips are at 0.9 of a height of
        // 1, a figure with a height of 0.5 must have them at 0.45.
        float HipsHeight(ArchiveActor actor) => Bone(actor, BonePath.Hips).Position.Y / actor.rig.Figure.HipsHeight;
        Assert.Equal(HipsHeight(mira), HipsHeight(piko), 0.001f);
    });

    [Fact]
    public void A_hidden_figure_can_be_keyed() => RunWithTimeline(mira =>
    {
        mira.Object.Active = false;
        Tap("K全部");
        Assert.Equal([0], Ruler.KeyFrames);
    });

    [Fact]
    public void The_movement_of_the_whole_figure_is_saved() => RunWithTimeline(mira =>
    {
        Tap("K帧");
        GoTo(12);
        mira.Transform.Position = new(0, 0, 2);
        Tap("K帧");
        AnimModel.Instance.saveName = "walk";
        Tap("存档");
        Tap("新建");
        Assert.Empty(Ruler.KeyFrames);
        Tap("walk");
        // Frame 6 has no key. It lies halfway between the keys at 0 and 12, so Z must be halfway
        // between 0 and 2.
        foreach (var (frame, z) in new[] { (0, 0), (6, 1), (12, 2) })
        {
            GoTo(frame);
            Assert.Equal(new(0, 0, z), mira.Transform.Position);
        }
    });

    [Fact]
    public void A_bone_turns_the_short_way_and_is_left_alone_once_its_keys_are_deleted() => RunWithTimeline(mira =>
    {
        var head = Bone(mira, BonePath.Head);
        SelectControl(head, ObjType.FK);
        head.LocalRotation = Quaternion.Identity;
        Tap("K帧");
        GoTo(10);
        // A negated quaternion is the same rotation, but blending towards it without flipping the
        // sign would take the long way round. By the short way, frame 5 of 10 gives 20 of the 40
        // degrees.
        head.LocalRotation = -Maths.FromEuler(new(0, 40, 0));
        Tap("K帧");
        GoTo(5);
        Assert.Equal(20, head.LocalEuler.Y, 0.1f);

        foreach (var frame in (int[])[0, 10])
        {
            GoTo(frame);
            Tap("删除帧");
        }
        Assert.Empty(Ruler.KeyFrames);
        GoTo(3);
        // With no keys left, moving the cursor must not write values for the bone. A scale other
        // than one would show that empty curves were still applied.
        Assert.Equal(Vector3.One, head.LocalScale);
    });

    [Fact]
    public void Keying_a_handle_keys_the_bones_that_it_moved() => RunWithTimeline(mira =>
    {
        var hand = Bone(mira, BonePath.LeftHand);
        var start = hand.Position;
        SelectControl(mira.rig.GetIK(IKtype.LeftHand)!.Transform, ObjType.IK);
        Tap("K帧");
        GoTo(10);
        Enter(Channels[1].filed, "1.1");
        // The solver needs frames to bring the hand to the handle, whose height was just typed.
        Frames(3);
        var moved = hand.Position;
        // Guards the comparison below, which would also succeed with a hand that never moved.
        Assert.True(Vector3.Distance(start, moved) > 0.1f);
        Tap("K帧");
        foreach (var (frame, expected) in new[] { (0, start), (10, moved) })
        {
            GoTo(frame);
            Assert.Equal(0, Vector3.Distance(expected, hand.Position), 0.001f);
        }
    });

    [Fact]
    public void The_end_of_a_gizmo_drag_sets_keys_only_with_the_auto_switch() => RunWithTimeline(mira =>
    {
        // The number is both the pass and the expected count of keys. The first drag ends with the
        // switch off and sets none; the tap turns it on, so the second sets one; the last tap
        // turns it off again.
        foreach (var count in (int[])[0, 1])
        {
            ModelSublineCom.Get.onEndOpt!(mira.Transform);
            Frames(2);
            Assert.Equal(count, Ruler.KeyFrames.Count);
            Tap("自动K");
        }
    });

    /// <summary>
    /// Each text breaks at a deeper level: no JSON at all, a null entry, a null curve, and a key
    /// whose time is not a number.
    /// </summary>
    [Theory]
    [InlineData("not json"), InlineData("[null]"), InlineData("""[{"curves":{"localScale.x":null}}]""")]
    [InlineData("""[{"curves":{"localScale.x":[{"time":"NaN"}]}}]""")]
    public void An_unreadable_file_leaves_the_clip_as_it_was(string json) => RunWithTimeline(mira =>
    {
        Tap("K帧");
        var clip = mira.Get<AnimationCtrl>()!.GetMainClip();
        LoggedErrors.Expect("is not what was expected");
        ReadFile(json);
        Assert.Same(clip, mira.Get<AnimationCtrl>()!.GetMainClip());
    });

    [Fact]
    public void Bone_zero_is_the_model_and_unknown_bones_and_repeated_times_are_skipped() => RunWithTimeline(mira =>
    {
        // Bone 9999 is unknown; were it read, its key at time 1 would add a second frame. Time 0.5
        // falls on frame 12. Of the two keys there the first wins, giving Y = 2, and the empty
        // scale curve leaves the scale at 1.
        ReadFile("""
            [{"bonePath":9999,"curves":{"localScale.x":[{"time":1,"value":5}]}},
             {"bonePath":0,"curves":{"localPosition.y":[{"time":0.5,"value":2,"index":7},{"time":0.5,"value":3}],"localScale.x":[]}}]
            """);
        Assert.Equal([12], Ruler.KeyFrames);
        Assert.Equal((2, 1), (mira.rig.Transform.LocalPosition.Y, mira.rig.Transform.LocalScale.X));
    });

    [Fact]
    public void A_typed_name_cannot_leave_the_folder() => RunWithTimeline(_ =>
    {
        Tap("K全部");
        AnimModel.Instance.saveName = "../escaped";
        Tap("存档");
        // Searches the whole data folder with its subfolders, so a file whose name starts with
        // that word fails the test wherever it lands there.
        Assert.Empty(Directory.GetFiles(Paths.Data, "escaped*", SearchOption.AllDirectories));
    });

    [Fact]
    public void Settings_are_at_least_one_and_bounded() => RunWithTimeline(_ =>
    {
        // The order matters, since a text without digits keeps the length before it: "-" leaves
        // the 999999 to which the overlong number was cut. The minus of "-35" is dropped, and 0 is
        // raised to 1.
        foreach (var (typed, length) in new[] { ("-35", 35), ("1", 1), ("0", 1), ("99999999999999999999", 999999), ("-", 999999) })
        {
            Enter(Field("长度"), typed);
            Assert.Equal(length, TrackControl.rulerCount);
        }
        GoTo(7);
        Enter(Field("长度"), "5");   // neither moves the cursor nor stops it
        Assert.Equal(7, Ruler.currentFrame);
        GoTo(9);
        Assert.Equal(9, Ruler.currentFrame);
        Enter(Field("当前帧"), "1");
        Tap("上一帧");
        Assert.Equal(0, Ruler.currentFrame);
    });

    [Fact]
    public void Playback_continues_from_a_drag_and_then_loops() => RunWithTimeline(_ =>
    {
        Enter(Field("循环起点"), "10");
        Enter(Field("循环终点"), "20");
        var from = Ruler.Node.Middle();
        // Dragging the ruler left moves the time forward. The distance is five and a half frame
        // widths in world units, so the result stays 5 even if the pointer is slightly off.
        Ui.Drag(from, from - new Vector2(5.5f * TrackControl.thresold * Ruler.Node.WorldScale.X, 0));
        Assert.Equal(5, Ruler.currentTime);

        // Not the local Tap, whose extra frames would let playback run on before the first frame
        // is recorded.
        UiTree.Tap("播放");
        List<int> played = [];
        for (var i = 0; i < 100; i++)
        {
            Frames();
            if (played.LastOrDefault() != Ruler.currentFrame) played.Add(Ruler.currentFrame);
        }
        // Playback starts at 5, before the loop, runs up to its end and goes on from 10: 5 to 19
        // are 15 frames, 10 to 19 another 10. Frame 20 is filtered out, so the test does not
        // depend on whether the end itself is shown.
        Assert.Equal([.. Enumerable.Range(5, 15), .. Enumerable.Range(10, 10)], played.Where(static frame => frame != 20).Take(25));
        Assert.False(OptModelIkCom.Get.isRenderObject);
    });

    [Fact]
    public void A_channel_takes_finite_numbers_holds_when_locked_and_can_be_keyed() => RunWithTimeline(mira =>
    {
        var node = mira.Transform;
        Enter(Channels[4].filed, "90");
        // .NET parses "NaN" as a valid float, so a successful parse is not enough. The value must
        // also be finite, or the turn of 90 degrees would be lost.
        Channels[4].filed.SetSilently("NaN");
        Channels[4].SetPropertyValue();
        Assert.Equal(90, node.LocalEuler.Y, 0.01f);

        Channels[0].toggle.IsOn = true;
        node.LocalPosition = new(1, 2, 3);
        Frames(2);
        // The locked X returns to 0 although code outside the timeline moved the node, while Y and
        // Z follow and the field shows the new Y.
        Assert.Equal((new Vector3(0, 2, 3), "2"), (node.LocalPosition, Channels[1].filed.Text));
        Enter(Channels[0].filed, "5");
        Frames(2);
        Assert.Equal((0, "0"), (node.LocalPosition.X, Channels[0].filed.Text));

        Channels[1].OnClickKey();
        GoTo(10);
        Enter(Channels[1].filed, "4");
        Channels[1].OnClickKey();
        GoTo(5);
        // Each click keys only this channel: Y is 2 at frame 0 and 4 at frame 10, so 3 in the
        // middle.
        Assert.Equal(3, node.LocalPosition.Y, 0.001f);

        var other = AddActor(at: Vector3.UnitX);
        Select(other);
        // The lock on X was set for the first figure and must not pull the newly selected one to
        // 0.
        Assert.Equal(Vector3.UnitX, other.Transform.Position);
    });

    [Fact]
    public void Playback_survives_the_deletion_of_its_figure() => RunWithTimeline(mira =>
    {
        Tap("K全部");
        Tap("播放");
        mira.Delete();
        Frames(10);
        Tap("K帧");
        Assert.Equal("", Channels[0].filed.Text);
    });

    [Fact]
    public void Every_key_falls_into_its_own_frame()
    {
        // Goes through each allowed frame because float rounding differs from one to the next; an
        // error could put two keys into one frame.
        for (var frame = 0; frame <= TrackControl.MaxFrames; frame++)
            Assert.Equal(frame, AnimationCtrl.FrameOf(AnimationCtrl.TimeOf(frame)));
    }

    /// <summary>
    /// Halves round to the even second (2.5 gives 2), and 59.6 carries into the minute. 90061
    /// seconds are a day, an hour, a minute and a second, of which the day is dropped.
    /// </summary>
    [Theory]
    [InlineData(0.4f, "00:00:00"), InlineData(2.5f, "00:00:02"), InlineData(59.6f, "00:01:00"), InlineData(90061, "01:01:01")]
    [InlineData(-5, "00:00:-05"), InlineData(-90, "")]
    public void Durations_are_rounded_to_seconds_within_a_day(float seconds, string text) =>
        Assert.Equal(text, TimeTools.sec_to_hms(seconds));
}
