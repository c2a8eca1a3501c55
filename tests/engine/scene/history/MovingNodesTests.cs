/*
 * Checks that motion which comes from a playing animation, a constraint or a captured motion adds
 * no undo step of its own, while an edit made in the same time does. A test builds its scene with
 * commands, lets frames pass so that they take effect, reports edits and compares scenes or poses
 * around undo and redo. IsSame settles the present scene against an earlier one before it
 * compares, so that what playback has changed doesn't count. Tie decides who follows whom and
 * SetPlaying starts or stops the leader; both wait three frames before the test goes on.
 */
using System.Numerics;
using Tovix3;
using Xunit;
using static Tovix3.EditConstraintNode.Types;

namespace Tovix.Tests;

/// <summary>What moves by itself, and what follows it, is no edit.</summary>
public sealed class MovingNodesTests : FigureTest
{
    /// <summary>
    /// A test holds this scene over many frames and further archiving, so it takes a copy of its
    /// own.
    /// </summary>
    static TovixScene Scene() => ArchiveCom.Get.ArchiveAll(out _).Clone();

    /// <summary>
    /// Settle gets the present scene first and the earlier one second. After it a lamp that
    /// followed the figure no longer differs, while a moved chair or a turned ball still does.
    /// </summary>
    static bool IsSame(TovixScene earlier) => SceneComparer.AreSame(earlier, OperStackCom.Get.Moving.Settle(Scene(), earlier));

    static void SetPlaying(ArchiveActor figure, bool isPlaying)
    {
        Send(Method.TimeLineOperation, new TimeLineOperation
        {
            Index = figure.index,
            OperType = TimeLineOperation.Types.OperType.SetPlaying,
            IsPlay = isPlaying,
        });
        Frames(3);
    }

    /// <summary>
    /// Without a bone the slider names the leader's index with an empty path, as for the ball that
    /// follows the lamp.
    /// </summary>
    static void Tie(ArchiveBase follower, ArchiveBase leader, ConstraintType type = ConstraintType.CstParent, string bone = "")
    {
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            OperType = OperType.AddSlider,
            TargetIndex = follower.index,
            CstType = type,
            Node = new() { IsOn = true, CstType = type, Sliders = { new ConstraintSlider { CstIndex = leader.index, LocalPath = bone } } },
        });
        Frames(3);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(1.5f)]
    public void Whatever_follows_a_playing_figure_is_not_edited_by_that(float stretched) => Run(() =>
    {
        var mira = AddActor();
        Play("throwing", actors: mira);   // with a sword
        // With 1.5 the figure is stretched in height alone, so that its followers hang on a hand
        // under uneven scale; with 1 it isn't stretched. ReportEdit closes this edit before the
        // ties are made.
        mira.Transform.LocalScale = new(1, stretched, 1);
        ReportEdit();
        var hand = TovixUtils.GetPath(Bone(mira, BonePath.RightHand), mira.Transform);
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot });
        Send(Method.CreateCamera, new CreateCamera());
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Send(Method.OperLocator, new OperLocator());
        Frames(3);
        // The create commands hand back no node, so the new ones are taken from the end of the
        // list.
        var lamp = All<ArchiveLight>().Last();
        var cameras = All<ArchiveCamera>().TakeLast(2).ToArray();
        var target = cameras[1].targetTran!.Get<ArchiveBase>()!;
        var ball = AddProp("pro/ball");
        var chair = AddProp("pro/chair");
        Tie(lamp, mira, bone: hand);
        Tie(cameras[0], mira, bone: hand);
        Tie(target, mira, bone: hand);
        Tie(ball, lamp, ConstraintType.CstPos);   // follows at second hand
        Select(chair);
        SetPlaying(mira, true);
        var before = chair.Transform.Position;
        chair.Transform.Position += Vector3.UnitX;
        ReportEdit();
        // Taken after the chair's move was reported, so that one Undo must lead away from this
        // scene and one Redo back to it.
        var saved = Scene();
        var lampBefore = lamp.Transform.Position;
        var ballBefore = ball.Transform.Position;
        // Playback gets five chances to be recorded by mistake. If it were, the Undo below would
        // take back that record and leave the chair where it is.
        for (var i = 0; i < 5; i++)
        {
            Frames(5);
            ReportEdit();
        }
        // The followers must really have moved, or the comparison after this would prove nothing.
        Assert.True(Vector3.Distance(lampBefore, lamp.Transform.Position) > 0.01f);
        Assert.True(Vector3.Distance(ballBefore, ball.Transform.Position) > 0.01f);
        Assert.True(IsSame(saved));
        Undo();
        Near(before, chair.Transform.Position);
        Assert.False(IsSame(saved));
        Redo();
        Assert.True(IsSame(saved));

        // What is edited meanwhile counts, also on those that follow.
        ball.Transform.Euler = new(0, 45, 0);
        ReportEdit();
        Frames(5);
        Assert.False(IsSame(saved));
        Undo();
        Assert.True(IsSame(saved));
        Assert.True(TimeLineCom.Get.GetAnimationData(mira.index).IsPlay);
        SetPlaying(mira, false);
        var paused = Scene();
        Undo();
        Redo();
        // The figure stands still now, so the scenes are compared directly, without Settle: Undo
        // and Redo must lead back to the very pose of the pause.
        Assert.True(SceneComparer.AreSame(paused, Scene()));
    });

    [Fact]
    public void What_a_captured_figure_holds_is_no_step_of_its_own() => Run(() =>
    {
        var mira = AddActor();
        var ball = AddProp("pro/ball");
        var chair = AddProp("pro/chair");
        Tie(ball, mira, bone: TovixUtils.GetPath(Bone(mira, BonePath.RightHand), mira.Transform));
        var rest = JointRotations(mira);
        var start = ball.Transform.Position;
        var motion = OperStackCom.Get.BeginMotion(mira);
        for (var i = 0; i < 5; i++)
        {
            Bone(mira, BonePath.RightArm).Turn(Vector3.UnitZ, 10);
            Frames(2);
            // A selection amid the capture must not split it, since one Undo has to take back all
            // five turns and the way of the ball.
            Select(chair);
        }
        motion.End();
        Frames(2);
        Assert.True(Vector3.Distance(start, ball.Transform.Position) > 0.1f);
        Undo();
        AssertSamePose(rest, mira);
        Near(start, ball.Transform.Position);
        // The second Undo already reaches the tie, which shows that no step for the ball lies
        // between it and the capture.
        Undo();
        Assert.DoesNotContain(All<ArchiveConstraint>(), tie => tie.targetIndex == ball.index);
    });

    [Fact]
    public void The_proportions_of_a_playing_figure_are_edits() => Run(() =>
    {
        var mira = AddActor();
        SetPlaying(mira, true);
        var saved = Scene();
        AddProp("pro/chair");
        Bone(mira, BonePath.LeftForeArm).LocalScale = new(1.5f);
        ReportEdit();
        Frames(5);
        Assert.False(IsSame(saved));
        // The scale is a later step than the chair, so this Undo resets the forearm and leaves the
        // chair in the scene.
        Undo();
        Near(Vector3.One, Bone(mira, BonePath.LeftForeArm).LocalScale);
        Assert.Single(All<ArchiveProp>());
        Redo();
        Near(new(1.5f), Bone(mira, BonePath.LeftForeArm).LocalScale);
    });
}
