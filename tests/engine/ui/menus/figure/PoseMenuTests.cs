/*
 * Checks how poses and gestures are listed, previewed, used, saved and undone, by tapping through
 * the menus and comparing joint rotations. Most tests take a figure from AddSelectedActor and
 * reference rotations from PlayAndRead, then tap a path of captions and compare the figure with
 * those references. A preview is temporary: it is dropped on undo, on leaving the menu or on a
 * change of selection, whereas 使用 or an edit by the user turns it into a step that can be undone.
 * Stored poses and package names are shared between tests, so tests that depend on them clear or
 * restore them.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Xunit;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix.Tests;

/// <summary>The pose menu and the gesture menu.</summary>
public sealed class PoseMenuTests : MenuTest
{
    static ArchiveActor AddSelectedActor()
    {
        OpenLibrary();
        var mira = AddActor();
        Select(mira);
        return mira;
    }

    /// <summary>
    /// Leaves the figure in the pose and returns its rotations as a reference. When called twice,
    /// the second pose is the one worn and the first is merely known, or is what an undo returns
    /// to.
    /// </summary>
    static Dictionary<string, Quaternion> PlayAndRead(ArchiveActor actor, string pose)
    {
        Play(pose, actors: actor);
        return JointRotations(actor);
    }

    [Fact]
    public void The_pose_rows_are_as_approved() => Run(() =>
    {
        AddSelectedActor();
        // With the list emptied first, the pose saved next is the one captioned 动作_0.
        ClearSelfMade(OperTarget.Pose);
        Tap("保存自制", "保存动作", "动作");
        foreach (var button in new[] { "自带", "动作包2", "双人", "握手", "自制", "动作_0" }) TapAndRecord(button);
        AssertApproved(nameof(BMActorActionInfo));
    });

    [Fact]
    public void The_gesture_rows_are_as_approved() => Run(() =>
    {
        AddSelectedActor();
        Tap("手势", "右手");
        Record("手势: bottom row 1", BottomRow(1));
        Tap("自带", "动作包1");
        Record("动作包1: bottom row 3", BottomRow(3));
        TapAndRecord("手势");
        TapAndRecord("剪刀");
        AssertApproved(nameof(BMActorGestureInfo));
    });

    [Fact]
    public void A_pose_without_a_name_has_a_number_and_a_slash_in_a_name_does_not_split_it() => Run(() =>
    {
        AddSelectedActor();
        Tap("动作", "自带", "动作包1");
        var poses = AssetsCom.Get.GetPoseInfoByID("basic")!.poses;
        // The names are changed in the loaded package itself, so they are kept here and put back
        // in the finally block even when an assertion fails.
        string[] names = [poses[0].name, poses[1].name];
        try
        {
            (poses[0].name, poses[1].name) = ("", "坐/站");
            Tap("站立");
            Tap(BottomRow(4)!.Buttons.ElementAt(1));
            // The pose at index 0 has an empty name and is shown with the number 1; the slash in
            // the other becomes a full-width one, so that the caption stays whole.
            Assert.Equal(["动作\n1", "坐／站"], Captions(BottomRow(4))[..2]);
        }
        finally
        {
            (poses[0].name, poses[1].name) = (names[0], names[1]);
        }
    });

    [Fact]
    public void The_listed_poses_serve_the_next_figure_that_is_selected() => Run(() =>
    {
        var first = AddSelectedActor();
        var second = AddActor();
        Tap("动作", "自带", "动作包1", "站立", "叉腰");
        Select(second);
        Settle();
        // Both figures are read after the selection has changed and before 使用, so any later
        // difference comes from that tap alone.
        var before = JointRotations(second);
        var untouched = JointRotations(first);
        Tap("使用");
        Settle();
        AssertPoseChanged(before, second);
        Assert.Equal(untouched, JointRotations(first));
        Select(AddProp("pro/ball"));
        Settle();
        Assert.Null(BottomRow(1));
    });

    [Fact]
    public void A_figure_alone_gets_its_pose_in_multi_selection_too() => Run(() =>
    {
        // The mode is set before the figure is selected, so that the selection itself is made in
        // multi mode.
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        var mira = AddSelectedActor();
        var before = JointRotations(mira);
        Tap("动作", "自带", "动作包1", "站立", "抱臂", "预览");
        Settle();
        AssertPoseChanged(before, mira);
        Tap("叉腰", "使用");
        Settle();
        AssertPoseChanged(before, mira);
        // A message without a mode carries the default one, which takes the multi selection back
        // for whatever runs next.
        Send(Method.SetSelectionMode, new SetSelectionMode());
        Frames();
    });

    [Theory]
    [InlineData("动作")]
    [InlineData("手势")]
    public void Every_listed_package_has_something_for_the_menu(string menu) => Run(() =>
    {
        AddSelectedActor();
        Tap(menu, "自带");
        // The captions are collected once, before the first tap, so opening row 3 for one package
        // does not disturb the walk over the others.
        Assert.All(Captions(BottomRow(2)), package =>
        {
            Tap(package);
            Assert.NotEmpty(Captions(BottomRow(3)));
        });
    });

    [Fact]
    public void A_previewed_pose_is_reverted_unless_it_is_used() => Run(() =>
    {
        var mira = AddSelectedActor();
        var handsOnHips = PlayAndRead(mira, "handsOnHips");
        // The figure now wears this pose; the one read before serves as the expected look of 叉腰.
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap("动作", "自带", "动作包1", "站立", "抱臂");
        // Choosing a pose without 预览 or 使用 leaves the figure as it is.
        AssertSamePose(relaxed, mira);
        // While the preview is on, tapping another pose shows it at once in place of the last one.
        Tap("预览", "叉腰");
        Assert.Equal("点击底部关系菜单：叉腰", Feedback[^1]);   // not "handsOnHips"
        AssertSamePose(handsOnHips, mira);
        Tap("位置");
        AssertSamePose(relaxed, mira);

        Tap("动作", "自带", "动作包1", "站立", "叉腰", "预览", "使用");
        AssertSamePose(handsOnHips, mira);
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
        Assert.False(IsOn("预览"));
        // One undo leads from the used pose straight to relaxed, so the preview before it must not
        // have left a step of its own.
        OperStackCom.Get.Undo();
        Frames(2);
        AssertSamePose(relaxed, mira);
    });

    [Fact]
    public void An_undo_takes_back_only_the_previewed_pose() => Run(() =>
    {
        var mira = AddSelectedActor();
        var relaxed = PlayAndRead(mira, "relaxed");
        var handsOnHips = PlayAndRead(mira, "handsOnHips");
        Tap("动作", "自带", "动作包1", "站立", "抱臂", "预览");
        AssertPoseChanged(handsOnHips, mira);
        // The first undo only ends the preview; the step that set handsOnHips is still there for
        // the second one.
        Undo();
        AssertSamePose(handsOnHips, mira);
        Assert.False(IsOn("预览"));
        Undo();
        AssertSamePose(relaxed, mira);
        // The preview starts over relaxed, and the redo then changes the pose beneath it. Leaving
        // the menu afterwards must not bring back relaxed, the pose from before the preview.
        Tap("预览");
        OperStackCom.Get.Redo();
        Frames(2);
        AssertSamePose(handsOnHips, mira);
        Tap("位置");
        AssertSamePose(handsOnHips, mira);
    });

    [Fact]
    public void A_self_made_pose_is_a_step_of_its_own_for_undo() => Run(() =>
    {
        var mira = AddSelectedActor();
        var handsOnHips = PlayAndRead(mira, "handsOnHips");
        Tap("保存自制", "保存动作");
        // The pose was saved while the figure stood in handsOnHips; changing to relaxed makes the
        // effect of 使用 visible.
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap("动作", "自制", "动作_0", "使用");
        Settle();
        AssertSamePose(handsOnHips, mira);
        // A further step on top of the pose: the first undo has to remove the ball and leave the
        // pose, the second has to remove the pose.
        AddProp("pro/ball");
        Undo();
        AssertSamePose(handsOnHips, mira);
        Undo();
        AssertSamePose(relaxed, mira);
    });

    [Fact]
    public void Selecting_another_figure_ends_the_preview() => Run(() =>
    {
        var mira = AddSelectedActor();
        var other = AddActor(at: new(2, 0, 0));
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap("动作", "自带", "动作包1", "站立", "叉腰", "预览");
        AssertPoseChanged(relaxed, mira);
        Select(other);
        Settle();
        AssertSamePose(relaxed, mira);
        Assert.False(IsOn("预览"));
    });

    /// <summary>
    /// With 0 the undo follows the report directly, with 10 some frames pass in between; the
    /// resulting steps must be the same.
    /// </summary>
    [Theory, InlineData(0), InlineData(10)]
    public void A_previewed_pose_that_the_user_edits_is_kept_as_a_step_before_the_edit(int framesBeforeUndo) => Run(() =>
    {
        var mira = AddSelectedActor();
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap("动作", "自带", "动作包1", "站立", "叉腰", "预览");
        var previewed = JointRotations(mira);
        // The bone is turned directly on the rig, so the change is announced by Report below. The
        // steps are then relaxed, previewed, edited, and each undo goes back by one of them.
        Bone(mira, BonePath.LeftArm).Turn(Vector3.UnitZ, 30);
        var edited = JointRotations(mira);
        EngineChangeCom.Get.Report();
        Frames(framesBeforeUndo);
        OperStackCom.Get.Undo();
        Settle();
        Assert.False(IsOn("预览"));
        AssertSamePose(previewed, mira);
        Redo();
        AssertSamePose(edited, mira);
        // Deselecting normally reverts a preview, but here the edit has made it permanent.
        Deselect();
        AssertSamePose(edited, mira);
        Undo();
        AssertSamePose(previewed, mira);
        Undo();
        AssertSamePose(relaxed, mira);
    });

    [Theory]
    [InlineData("动作", "动作包1", "站立", "叉腰")]
    [InlineData("手势", "动作包1", "手势", "剪刀")]
    public void Deselecting_ends_the_preview(string menu, string package, string category, string pose) => Run(() =>
    {
        var mira = AddSelectedActor();
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap(menu, "自带", package, category, pose, "预览");
        AssertPoseChanged(relaxed, mira);
        Deselect();
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
        AssertSamePose(relaxed, mira);
    });

    [Fact]
    public void A_package_that_arrives_after_its_row_was_closed_opens_nothing() => Run(() =>
    {
        AddSelectedActor();
        Tap("动作", "自带");
        // The event of the button is posted by hand, so that the row can be removed before Settle
        // gives the package time to arrive. With the row still open, the package would open the
        // next one.
        var package = Button("动作包1").Record;
        package.newEvent!.Post(true, package.eventParms);
        Menu.Bottom.Remove(1);
        Settle();
        Assert.Null(BottomRow(3));
    });

    [Fact]
    public void A_pair_is_posed_at_once_or_role_by_role() => Run(() =>
    {
        var mira = AddSelectedActor();
        Tap("动作", "自带", "动作包2", "双人", "握手", "角色1");
        // The scene has a single figure, so the role can go to it or to the whole pair.
        Assert.Equal(["mira", "全部角色"], Captions(BottomRow(6)));
        var before = JointRotations(mira);
        Tap("mira");
        AssertPoseChanged(before, mira);
        Assert.Single(All<ArchiveActor>());
        // The pair needs two figures and the scene has one, so the missing one is added; giving a
        // single role above added none.
        Tap("全部角色");
        Assert.Equal(2, All<ArchiveActor>().Count());
    });

    [Fact]
    public void A_gesture_is_applied_to_the_chosen_hand() => Run(() =>
    {
        var mira = AddSelectedActor();
        var before = PlayAndRead(mira, "relaxed");
        Tap("手势", "右手", "自带", "动作包1", "手势", "剪刀", "使用");
        // The filter compares the bones outside the right hand. Together with the next assertion,
        // which requires some change, it proves that the change is in the right hand.
        AssertSamePose(before, mira, static bone => !bone.StartsWith("RightHand"));
        AssertPoseChanged(before, mira);
        var rightHandPosed = JointRotations(mira);
        // 握拳 is only chosen while the right hand is active; it is the tap on 左手 that applies it,
        // so the right hand keeps 剪刀.
        Tap("握拳", "左手");
        AssertSamePose(rightHandPosed, mira, static bone => !bone.StartsWith("LeftHand"));
        AssertPoseChanged(rightHandPosed, mira);

        // Once the list of gestures is closed, choosing a hand poses nothing.
        Tap("位置", "手势");
        Play("relaxed", actors: mira);
        Tap("右手");
        AssertSamePose(before, mira);
    });

    [Fact]
    public void Self_made_poses_are_saved_previewed_copied_and_deleted() => Run(() =>
    {
        var mira = AddSelectedActor();
        ClearSelfMade(OperTarget.Pose);
        var handsOnHips = PlayAndRead(mira, "handsOnHips");
        Tap("保存自制", "保存动作");
        Assert.Equal("保存动作  已完成！", Feedback[^1]);
        var relaxed = PlayAndRead(mira, "relaxed");
        Tap("动作", "自制", "动作_0", "预览");
        AssertSamePose(handsOnHips, mira);
        // A second tap on 预览 switches it off and returns the figure to the pose it wore.
        Tap("预览");
        AssertSamePose(relaxed, mira);
        Tap("预览", "使用");
        AssertSamePose(handsOnHips, mira);
        Tap("复制");
        Assert.Equal(["动作_0", "动作_1"], Captions(BottomRow(2)));
        Tap("预览", "删除");
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
        Assert.Equal(["动作_1"], Captions(BottomRow(2)));
        Play("relaxed", actors: mira);
        Tap("动作_1", "预览", "保存覆盖");
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
        AssertSamePose(relaxed, mira);
        // The copy gets the next number after 动作_1, although 动作_0 has been deleted.
        Tap("动作_1", "复制");
        Assert.Equal(["动作_1", "动作_2"], Captions(BottomRow(2)));

        Deselect();
        // The event is posted directly because no figure is selected; with no hand to read from,
        // the save has to report a failure.
        BMActorActionInfo.saveEvtKey.Post(true, "保存左手");
        Settle();
        Assert.Equal("保存左手  失败！", Feedback[^1]);
    });

    [Fact]
    public void A_pose_that_cannot_be_written_is_reported_and_not_listed() => Run(() =>
    {
        AddSelectedActor();
        ClearSelfMade(OperTarget.Pose);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        // A folder in place of the file makes the write fail, as a full disk would.
        var path = Path.Combine(Paths.Data, "pose", "0.txb");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // A file left by an earlier save would make CreateDirectory throw, so it goes first.
        System.IO.File.Delete(path);
        Directory.CreateDirectory(path);
        try
        {
            LoggedErrors.Expect("could not be written");
            // Earlier messages are dropped, so that WaitFor can only find the answer to the save
            // that follows.
            Received.Clear();
            Tap("保存自制", "保存动作");
            Assert.Equal(1, WaitFor<SaveTovixPoseDone>(Method.SaveTovixPoseDone).ErrCode);
            Assert.Equal("保存动作  失败！", Feedback[^1]);
            Assert.Single(tips);
            Assert.Empty(ArchiveCom.Get.diyPoseData.diyposeList);
        }
        finally
        {
            // Left in place, the folder would block later saves to the same path.
            Directory.Delete(path);
        }
    });
}
