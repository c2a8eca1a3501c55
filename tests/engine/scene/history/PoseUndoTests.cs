/*
 * Checks what undo and redo restore around a figure's pose: its joints, parent and place, the
 * view, the time of its animation and its default pose. A test keeps values such as JointRotations
 * before a change, then walks through the history and compares. Changes go out as commands, and
 * frames pass after them so that the next step finds them done. The timeline tests that look for
 * tips use SendByPerson in place of Send and collect the tips through a listener that lasts as
 * long as the test.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using OperType = Tovix3.TimeLineOperation.Types.OperType;

namespace Tovix.Tests;

public sealed class PoseUndoTests : FigureTest
{
    [Fact]
    public void Binding_to_a_parent_and_the_poses_before_it_are_undone_one_by_one() => Run(() =>
    {
        var table = AddProp("pro/table", new(3, 0, 0));
        // The parent is turned and doubled in size, so that mira can keep her place under it only
        // with other local values. An undo that left those behind would show in her position or
        // scale.
        table.Transform.Euler = new(0, 90, 0);
        table.Transform.LocalScale = new(2);
        var mira = AddActor(at: new(0, 0, 1));
        var rest = JointRotations(mira);
        Play("walking", actors: mira);
        var walking = JointRotations(mira);
        Select(mira);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes
        {
            OperType = EditCurSelectNodes.Types.OperType.BindParent,
            OptValue = table.index,
        });
        Frames(2);

        // The binding is the last step, so the first Undo frees her from the table and leaves the
        // walking pose; the second takes back the pose.
        Undo();
        AssertSamePose(walking, mira);
        Assert.Null(mira.Transform.Parent);
        Near(new(0, 0, 1), mira.Transform.Position);
        Near(Vector3.One, mira.Transform.WorldScale);
        Undo();
        AssertSamePose(rest, mira);

        Redo();
        Redo();
        AssertSamePose(walking, mira);
        // Below a table at (3, 0, 0) with scale 2 she must still stand at (0, 0, 1) in the world.
        Near(new(0, 0, 1), mira.Transform.Position);
        Assert.Same(table.Transform, mira.Transform.Parent);
    });

    [Fact]
    public void Undo_of_a_pose_that_has_moved_the_view_returns_to_the_view_before() => Run(() =>
    {
        var mira = AddActor();
        Frames(60);   // until the view has arrived at her
        var before = CameraCom.Get.View;
        var rest = JointRotations(mira);
        PlayWithView(mira);
        Assert.True(Vector3.Distance(before.Position, CameraCom.Get.View.Position) > 1);
        // This look around after the pose makes no step of its own. The one Undo below goes past
        // it to the view before the pose, and Redo returns to this view, not to the one that the
        // pose had set.
        LayerCom.Get.mainCamera.Transform.Position += Vector3.UnitY;
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        var lookedAround = CameraCom.Get.View;

        Undo();
        AssertSamePose(rest, mira);
        Near(before.Position, CameraCom.Get.View.Position);
        // The camera itself must go back as well as the stored view.
        Near(before.Position, LayerCom.Get.mainCamera.Transform.Position);
        Redo();
        Near(lookedAround.Position, CameraCom.Get.View.Position);
        Undo();
        Near(before.Position, CameraCom.Get.View.Position);
    });

    [Fact]
    public void Undo_keeps_quick_sets_and_handle_switches() => Run(() =>
    {
        var mira = AddActor();
        var rest = JointRotations(mira);
        Play("walking", actors: mira);
        // Set on the figure after the pose and without a command. The Undo has to restore the
        // bones without bringing back the older state of these settings.
        mira.quickSelects[0] = new() { ID = 0, IkfkName = { "ikLeftHand" } };
        mira.quickDisplays[0] = new() { ID = 0, IkfkName = { "ikRightHand" } };
        mira.isShowFK = false;

        Undo();
        AssertSamePose(rest, mira);
        Assert.Equal(["ikLeftHand"], mira.quickSelects[0].IkfkName);
        Assert.Equal(["ikRightHand"], mira.quickDisplays[0].IkfkName);
        Assert.False(mira.isShowFK);
    });

    [Fact]
    public void Saving_during_an_animation_that_moves_a_prop_is_no_edit() => Run(() =>
    {
        var mira = AddActor();
        Play("writing", actors: mira);   // with a pen
        Send(Method.TimeLineOperation,
            new TimeLineOperation { Index = mira.index, OperType = OperType.SetPlaying, IsPlay = true });
        Frames(10);
        AddProp("pro/chair");
        Undo();
        Frames(10);
        // Saving falls between Undo and Redo while the figure is playing. If the animated state
        // counted as an edit here, it would replace the undone chair and the Redo would bring
        // nothing.
        Save(File());
        Redo();
        Assert.Single(All<ArchiveProp>(), static prop => prop.id == "chair");
    });

    [Fact]
    public void Playing_and_scrubbing_an_animation_are_undone_and_saved_with_its_time() => Run(() =>
    {
        var mira = AddActor();
        Play("walking", actors: mira);
        var walking = JointRotations(mira);

        Do(new() { OperType = OperType.SetPlaying, IsPlay = true });
        // Ten frames later the record must still compare as the same, so the time that passes in
        // playback is no difference.
        var playing = mira.Archive();
        Frames(10);
        Assert.True(SceneComparer.AreSame(playing, mira.Archive()));
        var chair = AddProp("pro/chair");
        // The steps so far are the pose, the start of playback and the chair. The first Undo
        // removes the chair and lets the animation run on; the second stops it and returns to the
        // pose at time 0.
        Undo();
        Assert.False(chair.Alive());
        Assert.True(State().IsPlay);
        Undo();
        AssertWalking();
        Redo();
        Assert.True(State().IsPlay);
        Undo();
        AssertWalking();

        Do(new() { OperType = OperType.SetProgress, Progress = 0.5f });
        var waving = JointRotations(mira);
        Undo();
        AssertWalking();
        Redo();
        AssertWaving();
        SaveAndReload();
        // Loading puts another figure in the scene. The local functions read this variable when
        // they run, so it must be set before they are called again.
        mira = All<ArchiveActor>().Single();
        AssertWaving();
        Do(new() { OperType = OperType.SetPlaying, IsPlay = true });
        SaveAndReload();
        mira = All<ArchiveActor>().Single();
        Assert.True(State().IsPlay);

        TimeLineOperation State() => TimeLineCom.Get.GetAnimationData(mira.index);

        void Do(TimeLineOperation operation)
        {
            operation.Index = mira.index;
            Send(Method.TimeLineOperation, operation);
            Frames(2);
        }

        void AssertWalking()
        {
            // The frames come first, so that a figure which was still playing would have left the
            // pose by the time of the check.
            Frames(5);
            Assert.Equal((false, 0f), (State().IsPlay, State().Progress));
            AssertSamePose(walking, mira);
        }

        void AssertWaving()
        {
            Assert.Equal((false, 0.5f), (State().IsPlay, State().Progress));
            AssertSamePose(waving, mira);
        }
    });

    [Fact]
    public void The_timeline_leaves_a_locked_figure_in_its_pose_but_can_stop_it() => Run(() =>
    {
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (text, _) => tips.Add(text));
        var mira = AddActor();
        Play("walking", actors: mira);
        var walking = JointRotations(mira);
        mira.SetIsLock(true);
        // Both attempts are refused on the locked figure: the pose stays, and each gives one tip,
        // hence the count of 2 below.
        Do(new() { OperType = OperType.SetProgress, Progress = 0.5f });
        Do(new() { OperType = OperType.SetPlaying, IsPlay = true });
        AssertSamePose(walking, mira);
        Assert.Equal(2, tips.Count(static tip => tip.Contains("锁定")));
        // Set directly, because the command to start has just been refused. The command after it
        // leaves IsPlay at false, which stops the figure in spite of the lock.
        mira.isPlaying = true;
        Do(new() { OperType = OperType.SetPlaying });
        Assert.False(mira.isPlaying);

        void Do(TimeLineOperation operation)
        {
            operation.Index = mira.index;
            SendByPerson(Method.TimeLineOperation, operation);
            Frames(5);
        }
    });

    [Theory, InlineData(OperType.SetPlaying), InlineData(OperType.SetProgress)]
    public void The_timeline_says_when_it_replaces_a_pose_that_is_not_its_own(OperType operation) => Run(() =>
    {
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (text, _) => tips.Add(text));
        var mira = AddActor();
        // Twice on a new figure, where no other pose is lost, so no tip may come. After the
        // library pose the first call replaces that and gives the tip; the second finds the
        // timeline's own pose and stays silent.
        Animate();
        Animate();
        Assert.Empty(tips);
        Play("walking", actors: mira);
        Animate();
        Animate();
        Assert.Single(tips, static tip => tip.Contains("撤销可恢复"));

        void Animate()
        {
            SendByPerson(Method.TimeLineOperation, new TimeLineOperation
            {
                OperType = operation,
                Index = mira.index,
                IsPlay = true,
                Progress = mira.animator!.Progress() + 0.3f,
            });
            Frames(20);
            // Scrubbing is done at this point. Playback has to be stopped again, so that the next
            // call is a new start.
            if (operation != OperType.SetPlaying) return;
            SendByPerson(Method.TimeLineOperation, new TimeLineOperation { OperType = operation, Index = mira.index });
            Frames(5);
        }
    });

    [Fact]
    public void A_default_pose_outlives_its_figure_and_its_program_and_can_be_taken_back() => Run(() =>
    {
        var mira = AddActor();
        var name = mira.Object.Name;
        Play("walking", actors: mira);
        var walking = JointRotations(mira);
        Select(mira);
        Do(IKFKOperation.Types.OperType.SavePose);
        mira.rig.mpr.SetWeights(new Dictionary<string, float> { ["jawOpen"] = 40 });
        mira.rig.mpr.SaveDefault();
        // The jaw is cleared after its default was saved, so that the 40 can later come only from
        // ResetDefault.
        mira.rig.mpr.SetWeights(new Dictionary<string, float>());
        Play("onChair", actors: mira);
        Do(IKFKOperation.Types.OperType.SavePose);
        // Takes back the second SavePose, so the default is the walking pose again and not the one
        // on the chair.
        Undo();
        AssertDefault();

        // The command names no node; it applies to the figure that AssertDefault has just
        // selected.
        Send(Method.DelObject);
        Frames(2);
        Undo();
        AssertDefault();
        SaveAndReload();
        AssertDefault();

        void AssertDefault()
        {
            // Looked up by name, which stays the same when the figure comes back after a deletion
            // or a load.
            mira = (ArchiveActor)Named(name);
            // Another pose goes on first, or LoadPose could do nothing and the check would still
            // pass.
            Play("waving", actors: mira);
            Select(mira);
            Do(IKFKOperation.Types.OperType.LoadPose);
            mira.rig.mpr.ResetDefault();
            AssertSamePose(walking, mira);
            Assert.Equal(40, mira.rig.mpr.GetWeights()["jawOpen"], 0.01f);
        }

        static void Do(IKFKOperation.Types.OperType operation)
        {
            Send(Method.Ikfkoperation, new IKFKOperation { OperType = operation });
            Frames(2);
        }
    });
}
