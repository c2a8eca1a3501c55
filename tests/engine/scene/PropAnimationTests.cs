/*
 * Checks that props with an animation can be played, paused and set to a progress, and that this
 * state is kept in a saved scene. Tests change the state by command or directly through PropCom,
 * then ask for it in two forms, as prop state and as timeline. Both answers arrive under one
 * method, so a query discards earlier messages before it sends its request.
 */
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PropAnimationTests : SceneFileTest
{
    // Both queries are answered under GetCurSelectArchiveNodes.
    static T Query<T>(Method method, Google.Protobuf.IMessage request) where T : Google.Protobuf.IMessage<T>, new()
    {
        // Without this, the wait could be satisfied by an answer to an earlier query and the test
        // would compare old state.
        Received.Clear();
        Send(method, request);
        return WaitFor<T>(Method.GetCurSelectArchiveNodes);
    }

    static PropAnimationOperation GetPropState(int index) => Query<PropAnimationOperation>(Method.PropAnimationOperation,
        new PropAnimationOperation { OperTpye = PropAnimationOperation.Types.OperType.GetData, Index = index });

    static TimeLineOperation GetTimeline(int index) =>
        Query<TimeLineOperation>(Method.TimeLineOperation, new TimeLineOperation { Index = index });

    [Fact]
    public void An_animated_prop_starts_paused_and_can_be_played_and_scrubbed() => Run(() =>
    {
        var mill = AddProp("pro/windmill");
        var chair = AddProp("pro/chair");
        // Messages are compared field by field, so this also demands that the prop is not playing
        // and that its progress is 0.
        Assert.Equal(new() { HasAnimation = true }, GetPropState(mill.index));

        Send(Method.PropAnimationOperation, new PropAnimationOperation
        {
            OperTpye = PropAnimationOperation.Types.OperType.SetPlaying,
            Index = mill.index,
            IsPlaying = true,
        });
        Frames(5);
        Assert.True(GetPropState(mill.index) is { IsPlaying: true, Progress: > 0 });

        // IsPlay is left at its default of false, which makes this a pause. It has to precede the
        // new progress: a running animation would move on from 0.5 during the five frames below.
        Send(Method.TimeLineOperation, new TimeLineOperation
        {
            OperType = TimeLineOperation.Types.OperType.SetPlaying,
            Index = mill.index,
        });
        Send(Method.TimeLineOperation, new TimeLineOperation
        {
            OperType = TimeLineOperation.Types.OperType.SetProgress,
            Index = mill.index,
            Progress = 0.5f,
        });
        Frames(5);
        var timeline = GetTimeline(mill.index);
        Assert.Equal((mill.index, true, false, 0.5f), (timeline.Index, timeline.HasAnimate, timeline.IsPlay, timeline.Progress));
        Assert.True(timeline.EndTime > 0);

        // One index belongs to a prop without animation, the other is meant to match no node.
        // Setting progress on either must be ignored, and queries must answer with empty messages
        // in which even the index is unset.
        foreach (var index in (int[])[chair.index, 999])
        {
            Send(Method.PropAnimationOperation, new PropAnimationOperation
            {
                OperTpye = PropAnimationOperation.Types.OperType.SetProgress,
                Index = index,
                Progress = 1,
            });
            Assert.Equal(new(), GetPropState(index));
            Assert.Equal(new(), GetTimeline(index));
        }
    });

    [Fact]
    public void Playback_state_survives_save_and_load() => Run(() =>
    {
        // The names are what identifies the two props after loading, when their indexes are looked
        // up again.
        var still = AddProp("pro/windmill", name: "still");
        var turning = AddProp("pro/windmill", name: "turning");
        PropCom.Get.SetAnimationProgress(still.index, 0.3f);
        PropCom.Get.PlayOrStopPropAnimation(turning.index, isPlaying: true);
        Save(File());
        Load(File());
        Assert.Equal(new() { HasAnimation = true, Progress = 0.3f }, GetPropState(Named("still").index));
        // Only the playing flag is compared, because the progress of a running animation depends
        // on the frames that have passed.
        Assert.True(GetPropState(Named("turning").index).IsPlaying);
    });
}
