using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PropAnimationTests : SceneFileTest
{
    // Both answers come under this method.
    static T Get<T>(Method method, Google.Protobuf.IMessage request) where T : Google.Protobuf.IMessage<T>, new()
    {
        Heard.Clear();
        Send(method, request);
        return WaitFor<T>(Method.GetCurSelectArchiveNodes);
    }

    static PropAnimationOperation Prop(int index) => Get<PropAnimationOperation>(Method.PropAnimationOperation,
        new PropAnimationOperation { OperTpye = PropAnimationOperation.Types.OperType.GetData, Index = index });

    static TimeLineOperation Line(int index) => Get<TimeLineOperation>(Method.TimeLineOperation, new TimeLineOperation { Index = index });

    [Fact]
    public void A_windmill_rests_turns_and_stops_where_it_is_told() => Run(() =>
    {
        var (mill, chair) = (AddProp("pro/windmill"), AddProp("pro/chair"));
        Assert.Equal(new() { HasAnimation = true }, Prop(mill.index));

        Send(Method.PropAnimationOperation, new PropAnimationOperation { OperTpye = PropAnimationOperation.Types.OperType.SetPlaying, Index = mill.index, IsPlaying = true });
        Frames(5);
        Assert.True(Prop(mill.index) is { IsPlaying: true, Progress: > 0 });

        Send(Method.TimeLineOperation, new TimeLineOperation { OperType = TimeLineOperation.Types.OperType.SetPlaying, Index = mill.index });
        Send(Method.TimeLineOperation, new TimeLineOperation { OperType = TimeLineOperation.Types.OperType.SetProgress, Index = mill.index, Progress = 0.5f });
        Frames(5);
        var line = Line(mill.index);
        Assert.Equal((mill.index, true, false, 0.5f), (line.Index, line.HasAnimate, line.IsPlay, line.Progress));
        Assert.True(line.EndTime > 0);

        foreach (var index in (int[])[chair.index, 999])
        {
            Send(Method.PropAnimationOperation, new PropAnimationOperation { OperTpye = PropAnimationOperation.Types.OperType.SetProgress, Index = index, Progress = 1 });
            Assert.Equal(new(), Prop(index));
            Assert.Equal(new(), Line(index));
        }
    });

    [Fact]
    public void A_windmill_comes_back_as_it_stood_or_turned() => Run(() =>
    {
        var (still, turning) = (AddProp("pro/windmill", name: "still"), AddProp("pro/windmill", name: "turning"));
        PropCom.Get.SetAnimationProgress(still.index, 0.3f);
        PropCom.Get.PlayOrStopPropAnimation(turning.index, isPlaying: true);
        Save(File());
        Load(File());
        Assert.Equal(new() { HasAnimation = true, Progress = 0.3f }, Prop(Named("still").index));
        Assert.True(Prop(Named("turning").index).IsPlaying);
    });
}
