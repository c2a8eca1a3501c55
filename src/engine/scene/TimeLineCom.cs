using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.TimeLineOperation.Types;

namespace Tovix3;

/// <summary>The animation of one node, prop or figure, as the timeline bar plays and drags it.</summary>
public sealed class TimeLineCom : ComSingleton<TimeLineCom>
{
    protected override void Created() => On<TimeLineOperation>(Method.TimeLineOperation, OnTimeLineOperation);

    void OnTimeLineOperation(TimeLineOperation request)
    {
        switch (request.OperType)
        {
            // Hosts expect it under the method of the selected nodes, and tell it by its type.
            case OperType.Get: ProtocalTools.SendProtocal(Method.GetCurSelectArchiveNodes, GetAnimationData(request.Index)); break;
            case OperType.SetProgress: SetAnimationProgress(request.Index, request.Progress); break;
            case OperType.SetPlaying: PlayOrStopAnimation(request.Index, request.IsPlay); break;
        }
    }

    public TimeLineOperation GetAnimationData(int index)
    {
        if (PropCom.ClipOf(index) is { } clip)
            return new() { Index = index, HasAnimate = true, IsPlay = clip.Speed == 1, Progress = clip.Progress, EndTime = clip.Length };
        if (AnimatorOf(index) is { } figure)
            return new() { Index = index, HasAnimate = true, IsPlay = figure.Speed == 1, Progress = figure.Progress(), EndTime = figure.State()?.Clip.Length ?? 0 };
        return new();
    }

    /// <summary>From 0 to 1.</summary>
    public void SetAnimationProgress(int index, float progress)
    {
        if (PropCom.ClipOf(index) is { } clip) clip.Progress = progress;
        else if (AnimatorOf(index) is { } figure && figure.State() is { } state) figure.Play(state.Name, progress: progress);
    }

    public void PlayOrStopAnimation(int index, bool isPlay)
    {
        if (PropCom.ClipOf(index) is { } clip) clip.Speed = isPlay ? 1 : 0;
        else if (AnimatorOf(index) is { } figure) (figure.Speed, figure.Enabled) = (isPlay ? 1 : 0, isPlay);
    }

    static Animator? AnimatorOf(int index) =>
        Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>() is { nodeType: NodeType.Actor } actor && actor.Object.Below<Animator>() is { Controller: not null } figure ? figure : null;
}
