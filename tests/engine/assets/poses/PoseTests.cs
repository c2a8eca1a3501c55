/*
 * Plays library poses on figures in a running scene and checks joint rotations, figure positions,
 * held props, face shapes and the camera against snapshots taken beforehand. Except for the two
 * checks of TovixPoseConfig at the end, each test hands its body to Run, sets up figures and
 * props, sends a pose through Play, PlayPair or PlayRole, lets frames pass and then compares.
 * Frames matter because constraints, camera moves and animation take effect over time, so a value
 * read too early may still be the old one. Variables that hold figures or props must be looked up
 * again after a save and load.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;
using Xunit;
using static Tovix3.PlayPose.Types;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix.Tests;

/// <summary>Tests applying and previewing library poses, for whole figures and body parts.</summary>
public sealed class PoseTests : FigureTest
{
    /// <summary>
    /// For the two palm poses the wrist bone, whose name equals the given side, must stay still and
    /// just the fingers may turn. For the whole arm the side is "Left", so any bone of that side
    /// passes except those of the leg.
    /// </summary>
    [Theory]
    [InlineData(PoseType.LeftPalm, "LeftHand", true)]
    [InlineData(PoseType.RightPalm, "RightHand", true)]
    [InlineData(PoseType.LeftHand, "Left", false)]
    public void A_partial_pose_changes_only_that_hand_or_arm(PoseType type, string side, bool fingersOnly) => Run(() =>
    {
        // The figure starts away from the origin and in a pose set by hand, so a partial pose that
        // reset the rest of the body or its place would show up in the comparison.
        var mira = AddActor(at: new(1, 0, 0));
        PoseByHand(mira);
        var before = JointRotations(mira);
        var hips = Bone(mira, BonePath.Hips).Position;
        Play("onChair", type, actors: mira);
        // Joints that turned by no more than 0.01 count as unchanged, which absorbs rounding. The
        // check for more than five changed joints keeps the test from passing when the pose did
        // nothing.
        var changed = JointRotations(mira).Where(t => Maths.Angle(before[t.Key], t.Value) > 0.01f).Select(static t => t.Key).ToArray();
        Assert.True(changed.Length > 5);
        Assert.All(changed, name =>
        {
            Assert.StartsWith(side, name);
            Assert.DoesNotMatch("Leg|Foot|Toe", name);
            if (fingersOnly) Assert.NotEqual(side, name);
        });
        Near(hips, Bone(mira, BonePath.Hips).Position);
    });

    /// <summary>
    /// Covers a thin and a thick hilt in one hand, and a second figure at normal size, because the
    /// fingers have to close by a different amount for each.
    /// </summary>
    [Theory, InlineData("tomo", 0.75f), InlineData("tomo", 1.2f), InlineData("mira", 1)]
    public void The_grip_closes_round_what_the_hand_holds(string id, float size) => Run(() =>
    {
        var actor = AddActor(id);
        var sword = AddProp("pro/sword", default, "sword");
        sword.Transform.LocalScale = new(size);
        var hand = Bone(actor, BonePath.RightHand);
        // The hilt's radius is 0.0165 times the size, and its axis lies that far below y = -0.02
        // in the hand's space. The near side of the hilt thus stays at -0.02 whatever the size:
        // for 1.2 the radius is 0.0198 and the axis is at -0.0398.
        var hilt = new Vector3(0.075f, -0.02f - 0.0165f * size, 0);
        ConstraintCom.Get.AddPoseConstraint(actor.index, "RightHand", TovixUtils.GetPath(hand, actor.Transform),
            new() { X = hilt.X, Y = hilt.Y, Z = hilt.Z }, new(), sword.index);
        // Lets the constraint bring the sword into the hand before the grip is played, since the
        // fingers are to close round what is there at that moment.
        Frames();
        Play("grip", PoseType.RightPalm, actors: actor);
        foreach (var finger in new[] { BonePath.RightHandIndex1, BonePath.RightHandMiddle1, BonePath.RightHandRing1 })
        {
            // Takes the last transform below the first finger joint as the tip, so this relies on
            // AllBelow listing the end of the chain last.
            var tip = Bone(actor, finger).Object.AllBelow<Transform>().Last();
            // The hilt runs along the hand's Z axis, so the check below measures X and Y alone.
            // For size 1.2 the tip must be between 0.0238 and 0.0338 from the axis.
            var offset = hand.ToLocal(tip.Position) - hilt;
            // From the hilt's axis to the middle of the fingertip, which is about 8 mm thick on each side.
            Assert.InRange(new Vector2(offset.X, offset.Y).Length() - 0.0165f * size, 0.004f, 0.014f);
        }
    });

    [Fact]
    public void Small_hands_hold_a_pen_between_the_same_fingertips() => Run(() =>
    {
        OpenLibrary();
        // ToArray runs the query once. Left lazy, Max and Min would each add the three figures
        // again.
        var reaches = new[] { "tomo", "mira", "piko" }.Select(id =>
        {
            var actor = AddActor(id);
            Play("writing", actors: actor);
            Frames();
            var hand = Bone(actor, BonePath.RightHand);
            // The figures and their pens pile up in the scene during the loop, so the last prop is
            // taken as the one that came with the current figure.
            var pen = All<ArchiveProp>().Last();
            // Dividing by the distance to the base of the index finger takes out the size of the
            // hand, which makes the three figures comparable. The ratios may differ by 0.05 at
            // most.
            return hand.ToLocal(pen.Transform.Position).X / hand.ToLocal(Bone(actor, BonePath.RightHandIndex1).Position).X;
        }).ToArray();
        Assert.InRange(reaches.Max() - reaches.Min(), 0, 0.05f);
    });

    [Fact]
    public void A_hand_keeps_its_hold_when_one_side_is_mirrored_or_gets_a_pose_without_that_prop() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Select(mira);
        // Stored before any pose is played, while the hand is still open and empty. It serves at
        // the end as a hand pose that must loosen the grip.
        var openHand = mira.rig.ArchivePose(OperTarget.RightHand);
        Action[] changes =
        [
            () => mira.rig.MirrorLeft2Right(isLeft: false),
            static () => Send(Method.Ikfkoperation, new IKFKOperation { OperType = IKFKOperation.Types.OperType.LoadPose }),
        ];
        // Every round plays the pose again, so the second change also starts from a hand that is
        // closed round the sword.
        foreach (var change in changes)
        {
            Play("throwing", actors: mira);
            var before = JointRotations(mira);
            change();
            Frames(2);
            // The fingers must stay as they were while something else in the body moves. Without
            // the second check, a change that had no effect at all would pass.
            AssertSamePose(before, mira, IsFinger);
            AssertPoseChanged(before, mira);
        }
        var holding = JointRotations(mira);
        AssetsCom.Get.PlayLocalPose(openHand);
        // A pose made for this very hand does open it, in contrast to the two changes above. One
        // finger joint that turns by more than 10 is enough.
        Assert.Contains(JointRotations(mira), joint => IsFinger(joint.Key) && Maths.Angle(holding[joint.Key], joint.Value) > 10);

        // Leaves out the wrist, which is named exactly "RightHand" and may turn without the grip
        // being lost.
        static bool IsFinger(string bone) => bone.StartsWith("RightHand") && bone != "RightHand";
    });

    [Fact]
    public void A_pose_stops_the_animation_of_the_figure_and_undo_goes_on_with_it() => Run(() =>
    {
        OpenLibrary();
        var piko = AddActor("piko");
        piko.isPlaying = true;
        Frames(10);
        Play("onChair", actors: piko);
        var posed = JointRotations(piko);
        // Twenty frames in which a running animation would have moved the joints away from the
        // snapshot.
        Frames(20);
        AssertSamePose(posed, piko);
        Undo();
        Assert.True(piko.isPlaying);
    });

    /// <summary>
    /// Each case poses the figure in another way while its animation runs. Afterwards 20 frames
    /// must leave the joints where the edit put them; the preview case also checks that the
    /// animation goes on once the preview is over.
    /// </summary>
    [Theory, InlineData("drag"), InlineData("mirror"), InlineData("default pose"), InlineData("preview"), InlineData("slider")]
    public void Whatever_poses_a_waving_figure_pauses_it(string edit) => Run(() =>
    {
        OpenLibrary();
        var piko = AddActor("piko");
        Select(piko);
        piko.isPlaying = true;
        Frames(20);
        if (edit == "drag")
        {
            var hand = piko.rig.GetIK(IKtype.LeftHand)!.GetControl();
            ObjSelectCom.Get.OnOptSelect(hand, ObjType.IK, [], updatePos: true, is3DSelected: true);
            Frames(60);   // the view is still on its way to the new figure
            // The pixel is computed after the wait because it depends on the camera. Taken
            // earlier, it would miss the control once the view has moved on.
            var pixel = LayerCom.Get.mainCamera.ToPixel(hand.Position).AsVector2();
            Ui.Drag(pixel, pixel + new Vector2(0, 40));
        }
        else if (edit == "mirror") EventManager.Post(IKComponent.MIRROR_FULLBODY);
        else if (edit == "default pose") Send(Method.Ikfkoperation, new IKFKOperation { OperType = IKFKOperation.Types.OperType.LoadPose });
        else if (edit == "slider") EventManager.Post(IKComponent.CHANGE_FOOTGERS, "脚后跟", 90, false);
        else
        {
            SetPreview(true);
            Play("onChair", actors: piko);
        }
        Frames();
        var posed = JointRotations(piko);
        Frames(20);
        AssertSamePose(posed, piko);
        // The other edits are there to stay, so the figure remains paused after them. A preview is
        // temporary and has to give the animation back.
        if (edit != "preview") return;
        SetPreview(false);
        Assert.True(piko.isPlaying);
    });

    [Fact]
    public void A_waving_figure_goes_on_after_it_was_copied_deleted_or_loaded() => Run(() =>
    {
        var piko = AddActor("piko");
        Select(piko);
        piko.isPlaying = true;
        ReportEdit();
        // The copy must take over the playing state, not just the look of the figure.
        Assert.True(((ArchiveActor)AssetsCom.Get.CopyAsset(piko)!).isPlaying);
        ReportEdit();
        Send(Method.DelObject);
        Frames(2);
        Undo();
        SaveAndReload();
        // Two are expected: the figure and its copy. The deleted one has to come back through undo
        // still playing, and both have to keep that state through the reload.
        Assert.Equal(2, All<ArchiveActor>().Count(static figure => figure.isPlaying));
        // The flag alone could be set on a figure that stands still, so the joints are also
        // compared across 60 frames.
        var before = JointRotations(All<ArchiveActor>().First());
        Frames(60);
        AssertPoseChanged(before, All<ArchiveActor>().First());
    });

    [Fact]
    public void The_same_pose_again_is_no_undo_step() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Play("throwing", actors: mira);
        Play("throwing", actors: mira);
        // One undo has to reach back to before the first play and take the sword away. If the
        // repeated pose had been recorded, this undo would cancel just that and the sword would
        // remain.
        Undo();
        Assert.Empty(All<ArchiveProp>());
    });

    [Fact]
    public void A_waving_figure_goes_on_with_a_sword_in_its_closed_hand() => Run(() =>
    {
        OpenLibrary();
        var piko = AddActor("piko");
        var sword = AddProp("pro/handheld/sword", at: new(2, 1, 0));
        piko.isPlaying = true;
        Frames(10);
        ReportEdit();
        AttachTo(sword, piko, BonePath.RightHand);
        AssertKeepsHold();
        SaveAndReload();
        // The local function reads the variable piko, not a fixed figure, so assigning the
        // reloaded figure here makes the next call check the new object.
        piko = All<ArchiveActor>().Single();
        AssertKeepsHold();
        // Releases the sword from the figure. The fingers must then follow the waving again, which
        // shows that the constraint was what held them closed.
        ConstraintCom.Get.CheckDeleteTarget(piko.index);
        var closed = JointRotations(piko);
        Frames(20);
        Assert.Contains(JointRotations(piko), joint => IsFinger(joint.Key) && Maths.Angle(closed[joint.Key], joint.Value) > 10);

        void AssertKeepsHold()
        {
            Assert.True(piko.isPlaying);
            var before = JointRotations(piko);
            Frames(40);
            // Just the fingers of the holding hand are frozen. The rest of the body must go on
            // moving in the same 40 frames.
            AssertSamePose(before, piko, IsFinger);
            AssertPoseChanged(before, piko);
        }

        static bool IsFinger(string bone) => bone.StartsWith("RightHand") && bone != "RightHand";
    });

    [Fact]
    public void A_previewed_gesture_leaves_the_hand_when_the_other_one_gets_it() => Run(() =>
    {
        var mira = AddActor();
        PoseByHand(mira);
        var before = JointRotations(mira);
        SetPreview(true);
        Play("fist", PoseType.LeftPalm, actors: mira);
        Play("fist", PoseType.RightPalm, actors: mira);
        // The second gesture takes the place of the first in the preview instead of adding to it,
        // so the left hand is back in the pose set by hand while the right one is closed.
        AssertSamePose(before, mira, static bone => bone.StartsWith("LeftHand"));
        AssertPoseChanged(before, mira);
        SetPreview(false);
        AssertSamePose(before, mira);
    });

    [Fact]
    public void A_stored_pose_is_the_one_that_a_preview_shows() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Select(mira);
        SetPreview(true);
        Play("throwing", actors: mira);
        var seen = JointRotations(mira);
        Send(Method.SaveTovixPose, new SaveTovixPose());
        Frames(2);
        // The preview ends before the stored pose is applied, so the match below has to come from
        // the stored data and not from joints left over from the preview.
        SetPreview(false);
        // A newly saved pose is appended, hence the last entry of the list.
        AssetsCom.Get.PlayLocalPose(ArchiveCom.Get.diyPoseData.diyposeList[^1]);
        Frames(2);
        AssertSamePose(seen, mira);
        Assert.Equal("sword", All<ArchiveProp>().Single().id);
    });

    [Fact]
    public void A_pose_of_the_users_own_takes_away_what_came_with_the_last_one() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Select(mira);
        var relaxed = mira.rig.ArchivePose(OperTarget.Pose);
        // A pose for the left hand, while the sword is held in the right one. Applying it must
        // leave the sword, whereas the full pose stored above removes it.
        var openHand = mira.rig.ArchivePose(OperTarget.LeftHand);
        Play("throwing", actors: mira);
        AssetsCom.Get.PlayLocalPose(openHand);
        Frames(2);
        Assert.Single(All<ArchiveProp>());
        AssetsCom.Get.PlayLocalPose(relaxed);
        Frames(2);
        Assert.Empty(All<ArchiveProp>());
    });

    [Fact]
    public void A_pose_of_the_users_own_keeps_what_belongs_to_it() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Play("playingGuitar", actors: mira);
        // Mirroring makes the pose differ from the library's, so the stored pose must keep the
        // guitar's mirrored place and not the one from the library.
        mira.rig.MirrorFullbody();
        var guitar = All<ArchiveProp>().Single();
        Select(mira);
        Send(Method.SaveTovixPose, new SaveTovixPose());
        Frames(2);
        var own = ArchiveCom.Get.diyPoseData.diyposeList[^1];
        var place = guitar.Transform.Position;
        AssetsCom.Get.PlayLocalPose(own);
        // The figure still has the guitar that belongs to the pose, so that same object must be
        // kept and not replaced by a new one.
        Assert.Same(guitar, All<ArchiveProp>().Single());
        // Moves the guitar away from the stored place. Applying the pose has to put it back, and
        // the variable guitar still being valid shows again that it was not replaced.
        mira.rig.MirrorFullbody();
        AssetsCom.Get.PlayLocalPose(own);
        Frames(2);
        Near(place, guitar.Transform.Position);
        // This pose has no prop and takes the guitar away, so the next step has to create one from
        // the stored pose, in the same place.
        Play("relaxed", actors: mira);
        AssetsCom.Get.PlayLocalPose(own);
        Frames(2);
        Near(place, All<ArchiveProp>().Single().Transform.Position);
    });

    // Scaled with the figure, the pose would put piko's hips more than 10 cm lower than tomo's.
    [Fact]
    public void Figures_of_any_size_sit_at_the_height_of_the_chair() => Run(() =>
    {
        ArchiveActor[] figures = [AddActor("tomo"), AddActor("mira"), AddActor("piko")];
        Play("onChair", actors: figures);
        Assert.All(figures, figure => Assert.InRange(Bone(figure, BonePath.Hips).Position.Y, 0.56f, 0.63f));
    });

    [Fact]
    public void Ending_the_preview_restores_the_pose_and_held_props() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        PoseByHand(mira);
        var before = JointRotations(mira);
        SetPreview(true);
        Play("onChair", actors: mira);
        Play("throwing", actors: mira);
        // Sent without an OperType or a value, the request reads the preview state instead of
        // changing it.
        Assert.True(Ask(Method.SetIsPreviewPose, new SetIsPreviewPose()).OptBool);
        Assert.Single(All<ArchiveProp>());
        // Moving the figure is an edit and not part of the preview. Ending the preview must
        // therefore restore the joints but keep this position.
        mira.Transform.Position = new(1, 0, 2);
        Play("handsOnHips", actors: mira);
        SetPreview(false);
        AssertSamePose(before, mira);
        Near(new(1, 0, 2), mira.Transform.Position);
        Assert.Empty(All<ArchiveProp>());

        Play("throwing", actors: mira);
        var sword = All<ArchiveProp>().Single();
        SetPreview(true);
        Play("onChair", actors: mira);
        // The real sword is hidden during the preview, not deleted, and the archive must still
        // list it as active. Otherwise saving during a preview would store a hidden sword.
        Assert.False(sword.Object.ActiveInScene);
        Assert.Contains(ArchiveCom.Get.ArchiveAll(out _).Nodes, node => node.Index == sword.index && node.TranInfo.Active);
        Play("throwing", actors: mira);
        // The preview of the same pose must not put a second sword into the archive.
        Assert.Single(ArchiveCom.Get.ArchiveAll(out _).Nodes, static node => node.Type == NodeType.Prop);
        SetPreview(false);
        Assert.Same(sword, All<ArchiveProp>().Single());
        Assert.True(sword.Object.ActiveInScene);
    });

    /// <summary>
    /// Follows three face shapes: the left and right blink and the wide right eye. Sleeping shows
    /// 100, 100 and 0; the face set beforehand shows 30, 0 and 100. The latter has to come back
    /// after a preview, an undo and the next full pose.
    /// </summary>
    [Fact]
    public void A_sleeper_closes_the_eyes_until_the_next_pose_or_an_edit_of_the_face() => Run(() =>
    {
        var mira = AddActor();
        var name = mira.Object.Name;
        mira.rig.mpr.SetWeights(new Dictionary<string, float> { ["eyeBlinkLeft"] = 30, ["eyeWideRight"] = 100 });
        ReportEdit();
        SetPreview(true);
        Play("sleeping", actors: mira);
        AssertEyes(100, 100, 0);
        SetPreview(false);
        AssertEyes(30, 0, 100);
        Play("sleeping", actors: mira);
        Undo();
        AssertEyes(30, 0, 100);
        Redo();
        // A hand pose is not a new pose for the whole figure, so the eyes stay closed. The save
        // and reload that follow must keep the closed eyes as well as the values below them,
        // because waving still has to bring back 30, 0 and 100.
        Play("fist", PoseType.LeftHand, actors: mira);
        SaveAndReload();
        mira = (ArchiveActor)Named(name);
        AssertEyes(100, 100, 0);
        Play("waving", actors: mira);
        AssertEyes(30, 0, 100);

        Play("sleeping", actors: mira);
        // An edit while asleep leaves this shape at 60 and the other two closed. The next pose
        // returns those two to 30 and 100 but keeps the 60, since the user's change outlives the
        // sleep.
        mira.rig.mpr.shapeDict["eyeBlinkRight"].SetValue(80, isReverse: true);
        AssertEyes(100, 60, 0);
        Play("waving", actors: mira);
        AssertEyes(30, 60, 100);

        void AssertEyes(float left, float right, float wideRight)
        {
            var expected = (left, right, wideRight);
            Assert.Equal(expected, (Shown("eyeBlinkLeft"), Shown("eyeBlinkRight"), Shown("eyeWideRight")));
        }

        // Reads the weight from the mesh that is drawn, not from the stored face data, and rounds
        // it so that small float errors do not break the comparison of the tuples.
        float Shown(string shape)
        {
            var skin = mira.rig.mpr.shapeDict[shape].bindSkin;
            return MathF.Round(skin.GetShape(skin.ShapeIndex(shape)));
        }
    });

    [Fact]
    public void A_pose_by_a_host_ends_the_preview_of_somebody_else_and_stays() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        var tomo = AddActor("tomo");
        var before = JointRotations(mira);
        // These two messages go straight through the bridge, so the preview belongs to another
        // sender than the pose that follows.
        NativeBridge.Send(Method.SetIsPreviewPose,
            new SetIsPreviewPose { OperType = SetIsPreviewPose.Types.OperType.SetData, OptBool = true });
        NativeBridge.Send(Method.PlayPose,
            new PlayPose { Id = "basic", Path = "pose/ch/movable/basic", Pose = "onChair", Type = PoseType.Body, Actors = { mira.index } });
        Frames();
        var tomosBefore = JointRotations(tomo);
        Play("onChair", actors: tomo);
        AssertSamePose(before, mira);
        // The expected exception is how the test proves a change: the comparison has to fail
        // because tomo now has the pose.
        Assert.Throws<Xunit.Sdk.TrueException>(() => AssertSamePose(tomosBefore, tomo));
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
    });

    [Fact]
    public void A_pose_takes_the_view_along_but_its_preview_brings_it_back() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        // Without the wait, the camera's own move toward the new figure would go on and overwrite
        // the position that is set next.
        Frames(40);   // the view has turned to her
        var view = LayerCom.Get.mainCamera.Transform;
        view.Position = new(0.5f, 1.5f, 4);
        CameraCom.Get.UpdateArchiveCameraPos();
        var composed = view.Position;
        SetPreview(true);
        PlayWithView(mira);
        Assert.True(Vector3.Distance(composed, view.Position) > 0.5f);
        // An archive made during the preview must hold the view composed by the user and not the
        // one borrowed for the preview.
        var saved = ArchiveCom.Get.ArchiveAll(out _).Nodes.First(static node => node.Name == "c_0");
        Near(composed, ProtocalTools.StructToVector3(saved.Root.Position));
        // This pose is played without a view, so the camera returns although the preview is still
        // on.
        Play("handsOnHips", actors: mira);
        Near(composed, view.Position);
        PlayWithView(mira);
        SetPreview(false);
        Near(composed, view.Position);

        // Outside a preview the camera stays with the pose. Its move can be undone on its own
        // through UndoCamera, and the 40 frames give it time to travel back.
        PlayWithView(mira);
        Assert.True(Vector3.Distance(composed, view.Position) > 0.5f);
        OperStackCom.Get.UndoCamera();
        Frames(40);
        Near(composed, view.Position);
    });

    /// <summary>
    /// Switches the preview on or off and lets a frame step pass, so that callers can compare
    /// joints and props straight away.
    /// </summary>
    static void SetPreview(bool isOn)
    {
        Send(Method.SetIsPreviewPose, new SetIsPreviewPose { OperType = SetIsPreviewPose.Types.OperType.SetData, OptBool = isOn });
        Frames();
    }

    [Fact]
    public void A_hand_that_holds_something_gets_no_prop_from_a_pose() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        var spear = AddProp("pro/handheld/spear");
        AttachTo(spear, mira, BonePath.RightHand);
        Play("throwing", actors: mira);
        // The hand is taken, so the pose adds no sword and leaves the spear. Once the spear is
        // deleted, the very same pose brings the sword.
        Assert.Same(spear, All<ArchiveProp>().Single());
        spear.Delete();
        Play("throwing", actors: mira);
        Assert.Equal("sword", All<ArchiveProp>().Single().id);
    });

    [Theory, InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Both_hands_play_the_guitar_of_a_pose_or_the_users_own(string id) => Run(() =>
    {
        OpenLibrary();
        var player = AddActor(id);
        Play("playingGuitar", actors: player);
        Frames(2);
        var guitar = All<ArchiveProp>().Single();
        Assert.True(Grip.Holds(player.rig, isRight: false, [guitar.Object]));
        // Measured in the guitar's own space, so the target point over the strings is the same for
        // each figure, whatever its size or place. The finger may be 0.05 away from it.
        var overStrings = guitar.Transform.ToLocal(Bone(player, BonePath.RightHandIndex3).Position);
        Assert.InRange(Vector3.Distance(new(0, 0.3f, 0.08f), overStrings), 0, 0.05f);
        var place = guitar.Transform.Position;

        // One that the user puts into the left hand lies where the pose has its own.
        Play("relaxed", actors: player);
        Assert.Empty(All<ArchiveProp>());
        var own = AddProp("pro/handheld/guitar");
        AttachTo(own, player, BonePath.LeftHand);
        Play("playingGuitar", actors: player);
        Frames(2);
        // The user's guitar is used in place of the one from the pose, and it may lie at most 0.04
        // from where that one was.
        Assert.Same(own, All<ArchiveProp>().Single());
        Assert.InRange(Vector3.Distance(place, own.Transform.Position), 0, 0.04f);
    });

    [Fact]
    public void The_props_of_a_pose_are_deleted_with_the_figure() => Run(() =>
    {
        OpenLibrary();
        var player = AddActor();
        Play("playingGuitar", actors: player);
        Frames(10);
        Select(player);
        Send(Method.DelObject, new DelObject());
        Frames(10);
        Assert.Empty(All<ArchiveProp>());
        Undo();
        // A single undo has to bring back the figure, the guitar and the hold between them.
        Assert.True(Grip.Holds(All<ArchiveActor>().Single().rig, isRight: false, [All<ArchiveProp>().Single().Object]));
    });

    // The sword follows the hand, survives saving and loading, and is removed by the next full pose but not by a gesture.
    [Fact]
    public void A_pose_attaches_its_props() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor(at: new(2, 0, 0));
        Play("throwing", actors: mira);
        // Played twice on purpose: the Single below fails if the second play adds another sword.
        Play("throwing", actors: mira);
        var sword = All<ArchiveProp>().Single();
        var hand = Bone(mira, BonePath.RightHand);
        // The sword's offset in the hand's space. Turning the hand or moving the figure must not
        // change it, so it is compared again after each step, including the reload and the undo.
        var held = hand.ToLocal(sword.Transform.Position);
        Assert.True(held.Length() < 0.2f);
        hand.Turn(Vector3.UnitY, 50);
        mira.Transform.Position = new(0, 0, 3);
        Frames(2);
        Near(held, hand.ToLocal(sword.Transform.Position));
        Play("fist", PoseType.LeftPalm, "basic", mira);
        Assert.True(sword.Alive());

        Save(File("sword"));
        Load(File("sword"));
        mira = All<ArchiveActor>().Single();
        sword = All<ArchiveProp>().Single();
        Bone(mira, BonePath.RightHand).Turn(Vector3.UnitY, 30);
        Frames(2);
        Near(held, Bone(mira, BonePath.RightHand).ToLocal(sword.Transform.Position));
        Play("relaxed", actors: mira);
        Assert.Empty(All<ArchiveProp>());
        Assert.Empty(All<ArchiveConstraint>());

        OperStackCom.Get.Undo();
        Frames(2);
        Near(held, Bone(mira, BonePath.RightHand).ToLocal(All<ArchiveProp>().Single().Transform.Position));
        OperStackCom.Get.Redo();
        Frames(2);
        Assert.Empty(All<ArchiveProp>());
    });

    // A missing partner is added. A distant partner moves over, and stays beside the first figure after later poses.
    [Fact]
    public void A_pair_pose_moves_the_second_figure_to_the_first() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor(at: new(3, 0, 1));
        mira.Transform.Euler = new(0, 50, 0);
        // Just mira is in the scene, so tomo is added here. The second play starts with him far
        // away and checks that he comes to her while she keeps her place.
        Play("handshake", PoseType.AllMultiActor, "pair");
        var tomo = All<ArchiveActor>().Single(static a => a.id == "tomo");
        tomo.Transform.Position = new(-4, 0, 0);
        Play("handshake", PoseType.AllMultiActor, "pair");
        Near(new(3, 0, 1), mira.Transform.Position);
        Assert.True(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position) < 0.25f);
        Play("relaxed", actors: [mira, tomo]);
        Assert.InRange(Vector3.Distance(Bone(mira, BonePath.Hips).Position, Bone(tomo, BonePath.Hips).Position), 0.6f, 1.2f);
        // A dot product below -0.8 means that their forward directions are more than about 143
        // degrees apart, so the two still face each other after a pose that has no partner.
        Assert.True(Vector3.Dot(mira.Transform.Forward, tomo.Transform.Forward) < -0.8f);

        // Now the roles are played one at a time, second role first. The figure that gets its role
        // last must still find its partner.
        mira.Transform.Position = new(0, 0, 5);
        PlayRole("handshake", 1, tomo);
        PlayRole("handshake", 0, mira);
        Assert.True(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position) < 0.25f);
    });

    // The free one keeps its place, unless the locked one already has its part of the pose.
    [Theory]
    [InlineData("mira", true, false), InlineData("tomo", true, false), InlineData("mira", false, true), InlineData("tomo", false, false)]
    public void A_pair_pose_leaves_a_locked_partner_as_it_is(string lockedId, bool isTogether, bool meet) => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor("mira");
        var tomo = AddActor("tomo", at: new(3, 0, 0));
        // This gives mira her role before she is locked. It is why the case of a locked mira with
        // separate roles is the one in which the hands meet: her part is already in place and tomo
        // can come to her.
        if (!isTogether) PlayRole("handshake", 0, mira);
        var (locked, free) = lockedId == "mira" ? (mira, tomo) : (tomo, mira);
        locked.SetIsLock(true);
        var (pose, place, freePlace) = (JointRotations(locked), locked.Transform.Position, free.Transform.Position);
        var tips = new List<string>();
        // Collects the tips shown to the user until the test ends, when using removes the
        // listener. Exactly one tip that mentions the lock is expected, even though two figures
        // are involved.
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        if (isTogether) PlayPair("handshake");
        else PlayRole("handshake", 1, tomo);
        AssertSamePose(pose, locked);
        Near(place, locked.Transform.Position);
        Assert.Contains("锁定", Assert.Single(tips));
        // The free figure moves exactly when the two are meant to meet. Otherwise it has to stay
        // within 0.01 of its old place.
        Assert.Equal(!meet, Vector3.Distance(freePlace, free.Transform.Position) < 0.01f);
        Assert.Equal(meet, Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position) < 0.25f);
    });

    [Theory]
    [InlineData(true, "child"), InlineData(false, "child"), InlineData(true, "tied"), InlineData(false, "tied")]
    [InlineData(true, "attached")]
    public void Partners_who_hang_on_each_other_shake_hands(bool isFirstTied, string tie) => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor("mira");
        var tomo = AddActor("tomo", at: new(3, 0, 1));
        var (follower, leader) = isFirstTied ? (mira, tomo) : (tomo, mira);
        // Three ways to hang on a partner: as a child of the figure, by a constraint to the left
        // hand, or as a child of the hand bone itself. In each, moving or posing the leader also
        // carries the follower along.
        if (tie == "child") follower.Transform.SetParent(leader.Transform);
        else if (tie == "tied") AttachTo(follower, leader, BonePath.LeftHand);
        else follower.Transform.SetParent(Bone(leader, BonePath.LeftHand));
        PlayRole("handshake", 0, mira);
        PlayRole("handshake", 1, tomo);
        Frames(5);
        AssertTogether();
        PlayPair("handshake");
        Frames(5);
        AssertTogether();
        // The pose must not solve the problem by cutting the tie, so the constraint or the parent
        // has to be there still.
        Assert.True(tie == "tied" ? All<ArchiveConstraint>().Any() : follower.Transform.IsWithin(leader.Transform));
        SaveAndReload();
        (mira, tomo) = (All<ArchiveActor>().Single(static a => a.id == "mira"), All<ArchiveActor>().Single(static a => a.id == "tomo"));
        Frames(5);
        AssertTogether();

        void AssertTogether()
        {
            Assert.True(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position) < 0.25f);
            // The feet must be near the ground. A follower that was simply carried along by the
            // leader's hand could end up in the air or below the floor.
            Assert.All([mira, tomo], static figure => Assert.InRange(Bone(figure, BonePath.LeftFoot).Position.Y, 0.02f, 0.2f));
        }
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_tied_partner_returns_from_a_previewed_pair_pose(bool isFirstTied) => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor("mira");
        var tomo = AddActor("tomo", at: new(3, 0, 1));
        var (follower, leader) = isFirstTied ? (mira, tomo) : (tomo, mira);
        AttachTo(follower, leader, BonePath.LeftHand);
        // Lets the constraint settle first, so that the position stored next is the one the
        // follower has to return to.
        Frames(5);
        var before = follower.Transform.Position;
        SetPreview(true);
        Play("handshake", PoseType.AllMultiActor, "pair");
        Frames(5);
        Assert.True(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position) < 0.25f);
        SetPreview(false);
        Frames(5);
        Near(before, follower.Transform.Position);
    });

    [Theory]
    [InlineData("mira")]
    [InlineData("tomo")]
    public void Partners_that_are_added_for_a_pair_pose_join_the_selected_figure(string selected) => Run(() =>
    {
        OpenLibrary();
        AddActor(selected, at: new(0, 0, 1));
        var figure = AddActor(selected, at: new(3, 0, 1));
        Select(figure);
        Play("handshake", PoseType.AllMultiActor, "pair");
        // Both figures added by the test have the same id, so the one with another id is the new
        // partner. Single also fails if more than one was added.
        var partner = All<ArchiveActor>().Single(actor => actor.id != selected);
        Near(new(3, 0, 1), figure.Transform.Position);
        Assert.InRange(Vector3.Distance(Bone(figure, BonePath.RightHand).Position, Bone(partner, BonePath.RightHand).Position), 0, 0.25f);
    });

    [Fact]
    public void Of_two_figures_in_one_role_the_first_joins_the_partner_until_the_other_is_chosen() => Run(() =>
    {
        OpenLibrary();
        // Both figures for the second role are equally far from mira, so distance cannot decide
        // between them; the first one added is expected to join.
        var (mira, tomo, other) = (AddActor("mira"), AddActor("tomo", at: new(3, 0, 0)), AddActor("tomo", at: new(-3, 0, 0)));
        PlayPair("handshake");
        Assert.InRange(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(tomo, BonePath.RightHand).Position), 0, 0.25f);
        Near(new(-3, 0, 0), other.Transform.Position);

        // Playing the roles one by one names the figure in the message, and that choice goes
        // before the earlier partner.
        PlayRole("handshake", 0, mira);
        PlayRole("handshake", 1, other);
        Assert.InRange(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(other, BonePath.RightHand).Position), 0, 0.25f);
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_has_lost_a_role_is_no_partner_any_more(bool isDeleted) => Run(() =>
    {
        OpenLibrary();
        var (mira, tomo, other) = (AddActor("mira"), AddActor("tomo", at: new(3, 0, 0)), AddActor("tomo", at: new(-3, 0, 0)));
        PlayRole("handshake", 1, tomo);
        PlayRole("handshake", 0, mira);
        if (isDeleted)
        {
            Select(tomo);
            SendByPerson(Method.DelObject, new DelObject());
        }
        else
        {
            // Two undos take back both roles. When mira plays hers again, she must stay at the
            // origin and not move to tomo, who has no role any more.
            Undo();
            Undo();
            PlayRole("handshake", 0, mira);
            Near(new(0, 0, 0), mira.Transform.Position);
        }
        Frames(2);
        PlayRole("handshake", 1, other);
        Assert.InRange(Vector3.Distance(Bone(mira, BonePath.RightHand).Position, Bone(other, BonePath.RightHand).Position), 0, 0.25f);
    });

    [Fact]
    public void A_pair_that_is_added_keeps_clear_of_other_figures() => Run(() =>
    {
        OpenLibrary();
        var piko = AddActor("piko");
        Play("handshake", PoseType.AllMultiActor, "pair");
        // Keeps the new pair more than 0.5 from the figure that already stands at the place where
        // figures are added.
        Assert.All(All<ArchiveActor>().Where(actor => actor != piko),
            actor => Assert.True(Vector3.Distance(actor.Transform.Position, piko.Transform.Position) > 0.5f));
    });

    [Fact]
    public void A_host_poses_only_the_figures_that_it_lists() => Run(() =>
    {
        OpenLibrary();
        var follower = AddActor();
        var leader = AddActor("tomo", at: new(3, 0, 0));
        // Passing Send instead of the default marks the role as a host's request. The follower
        // must then keep the joints it had alone and the leader its place, as neither message
        // lists both figures.
        PlayRole("waltz", 0, follower, Send);
        var alone = JointRotations(follower);
        PlayRole("waltz", 1, leader, Send);
        AssertSamePose(alone, follower);
        Near(new(3, 0, 0), leader.Transform.Position);
    });

    /// <summary>
    /// Lists no actors, so the figures for the pair have to be found or added by the receiver.
    /// PlayRole, in contrast, names its figure.
    /// </summary>
    static void PlayPair(string pose)
    {
        SendByPerson(Method.PlayPose, new PlayPose
        {
            Id = "pair",
            Path = "pose/ch/movable/pair",
            Pose = pose,
            Type = PoseType.AllMultiActor,
        });
        Frames(2);
    }

    /// <summary>
    /// Plays one half of a pair pose on one figure: role 0 or 1 goes into LibsIndex. Without a send
    /// argument the message goes out as a person's, which lets the figure join and fit a partner; a
    /// host's request does neither.
    /// </summary>
    static void PlayRole(string pose, int role, ArchiveActor actor, Action<Method, PlayPose>? send = null)
    {
        (send ?? SendByPerson)(Method.PlayPose, new()
        {
            Id = "pair",
            Path = "pose/ch/movable/pair",
            Pose = pose,
            Type = PoseType.Body,
            IsMulti = true,
            LibsIndex = role,
            Actors = { actor.index },
        });
        Frames(2);
    }

    // The pose of the first one is fitted to the second one, too, unless the user has changed it meanwhile.
    [Theory]
    [InlineData("piko", "mira")]
    [InlineData("tomo", "piko")]
    public void Partners_of_any_size_hold_hands(string first, string second) => Run(() =>
    {
        OpenLibrary();
        var follower = AddActor(first);
        var leader = AddActor(second, at: new(3, 0, 0));
        PlayRole("waltz", 0, follower);
        var alone = JointRotations(follower);
        PlayRole("waltz", 1, leader);
        Assert.InRange(Vector3.Distance(Bone(follower, BonePath.RightHand).Position, Bone(leader, BonePath.LeftHand).Position), 0, 0.18f);
        var fitted = JointRotations(leader);
        // Playing the same role again must give the same joints. If the fit started from its own
        // last result, the pose would drift with each repetition.
        PlayRole("waltz", 1, leader);
        AssertSamePose(fitted, leader);
        // The follower was posed first and alone, so it has to be adjusted once the leader's size
        // is known.
        Assert.Contains(JointRotations(follower), joint => Maths.Angle(alone[joint.Key], joint.Value) > 1);

        PlayRole("embrace", 0, follower);
        // Stands for an edit by the user between the two roles. The later fit must then leave the
        // whole follower alone, not just the head.
        Bone(follower, BonePath.Head).Turn(Vector3.UnitY, 20);
        Frames();
        var edited = JointRotations(follower);
        PlayRole("embrace", 1, leader);
        AssertSamePose(edited, follower);
    });

    // This must work even while the camera is still moving toward the newly added figure.
    [Theory]
    [InlineData(0, 0)]
    [InlineData(4, 90)]
    public void A_pose_with_a_viewpoint_moves_the_camera(float x, float yaw) => Run(() =>
    {
        var mira = AddActor(at: new(x, 0, 0));
        mira.Transform.Euler = new(0, yaw, 0);
        PlayWithView(mira);
        var camera = LayerCom.Get.mainCamera.Transform;
        var face = Bone(mira, BonePath.Head);
        // The face has to lie within 20 degrees of the direction in which the camera looks.
        Assert.True(Maths.Angle(camera.Forward, face.Position - camera.Position) < 20);
        Assert.True(Vector3.Dot(camera.Forward, face.Forward) < -0.5f);   // seen from the front
    });

    [Fact]
    public void New_figures_do_not_overlap() => Run(() =>
    {
        // The messages give no position, so the places have to be chosen by the receiver. The
        // first figure goes to the origin and the others must keep clear of it.
        for (var i = 0; i < 6; i++)
        {
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
            Frames();
        }
        var figures = All<ArchiveActor>().ToArray();
        Near(Vector3.Zero, figures[0].Transform.Position);
        // Joins the bounds of all skinned parts of a figure into one box, starting from an empty
        // one.
        var bodies = Array.ConvertAll(figures, static figure => figure.Object.AllBelow<SkinnedRenderer>()
            .Aggregate(Bounds.Empty, static (box, skin) => box.With(skin.WorldBounds)));
        // Each box also intersects itself, so exactly one hit per figure means that it overlaps no
        // other.
        Assert.All(bodies, body => Assert.Single(bodies, body.Intersects));
    });

    // Artists try one pose after another, and the menu stays open only while the figure is selected.
    [Fact]
    public void The_figure_stays_selected() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        // Without actors the pose goes to the selected figure. The second play repeats that, so it
        // would have no effect if the first one had lost the selection.
        Play("dancing");
        Assert.Same(mira.Transform, ObjSelectCom.Get.Selected.Single().transform);
        var dancing = JointRotations(mira);
        Play("bowing");
        Assert.True(Maths.Angle(dancing["LeftArm"], Bone(mira, BonePath.LeftArm).LocalRotation) > 10);
    });

    [Fact]
    public void A_picture_from_a_package_survives_save_and_load() => Run(() =>
    {
        Send(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Path = "quad/picture", Tex = new() });
        Frames();
        // The triangle count shows that the picture's geometry comes back, which the id alone
        // would not tell.
        var tris = TovixUtils.GetAllTris(All<ArchiveQuad>().Single().Transform);
        Save(File("picture"));
        Load(File("picture"));
        Assert.Equal(("picture", tris), (All<ArchiveQuad>().Single().id, TovixUtils.GetAllTris(All<ArchiveQuad>().Single().Transform)));
    });

    [Fact]
    public void Unknown_poses_leave_the_figure_alone() => Run(() =>
    {
        // Names the errors that the first three requests are expected to log: an unknown pose, an
        // unknown pair and a missing library. The last request, with nobody selected, has no entry
        // here.
        LoggedErrors.Expect("no such pose", "no such pair", "none.txb");
        var mira = AddActor();
        PoseByHand(mira);
        var before = JointRotations(mira);
        Play("no such pose", actors: mira);
        Play("no such pair", PoseType.AllMultiActor, "pair");
        Assert.Same(mira, All<ArchiveActor>().Single());   // no partner was added for it
        Play("onChair", library: "none", actors: mira);
        Play("onChair");   // no figure is selected
        AssertSamePose(before, mira);
    });

    /// <summary>
    /// The toes count as part of a two-hand pose although the foot does not, so the line between
    /// the two does not simply follow the leg downward.
    /// </summary>
    [Theory]
    [InlineData(HumanBone.Spine, true)]
    [InlineData(HumanBone.LeftToes, true)]
    [InlineData(HumanBone.RightFoot, false)]
    public void A_two_hand_pose_affects_everything_but_the_legs(HumanBone bone, bool isTaken) =>
        Assert.Equal(isTaken, TovixPoseConfig.IsBothHands(bone));

    /// <summary>
    /// All four muscles of a finger hang on its distal joint, and the intermediate one returns an
    /// empty list, so nothing is listed twice. The order is part of the check: the spread comes
    /// second, between the first and second stretch.
    /// </summary>
    [Fact]
    public void Finger_muscles_are_listed_under_the_last_joint()
    {
        Assert.Equal(["Left Middle 1 Stretched", "Left Middle Spread", "Left Middle 2 Stretched", "Left Middle 3 Stretched"],
            TovixPoseConfig.GetRouList(HumanBone.LeftMiddleDistal));
        Assert.Empty(TovixPoseConfig.GetRouList(HumanBone.LeftMiddleIntermediate));
        Assert.Equal(7, TovixPoseConfig.GetRouList(HumanBone.Head).Count);
    }
}
