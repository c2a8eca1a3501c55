using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.TimeLineOperation.Types;

namespace Tovix3;

/// <summary>Plays, pauses and scrubs the animation of a prop or figure for the timeline bar.</summary>
public sealed class TimeLineCom : ComSingleton<TimeLineCom>
{
    protected override void Created() => On<TimeLineOperation>(Method.TimeLineOperation, OnTimeLineOperation);

    void OnTimeLineOperation(TimeLineOperation request)
    {
        switch (request.OperType)
        {
            // Hosts expect this reply under GetCurSelectArchiveNodes and recognise it by its payload type.
            case OperType.Get: ProtocalTools.SendProtocal(Method.GetCurSelectArchiveNodes, GetAnimationData(request.Index)); break;
            case OperType.SetProgress or OperType.SetPlaying when !GetAnimationData(request.Index).HasAnimate:
                Log.Warn($"The node {request.Index} has no animation");
                break;
            case OperType.SetProgress when MayAnimate(request.Index): SetAnimationProgress(request.Index, request.Progress); break;
            case OperType.SetPlaying when !request.IsPlay || MayAnimate(request.Index):
                PlayOrStopAnimation(request.Index, request.IsPlay);
                break;
        }
    }

    public TimeLineOperation GetAnimationData(int index)
    {
        if (PropCom.ClipOf(index) is { } clip) return Data(clip.Speed, clip.Progress, clip.Length);
        if (ActorAt(index)?.animator is { } animator) return Data(animator.Speed, animator.Progress(), animator.State()?.Clip.Length ?? 0);
        return new();

        TimeLineOperation Data(float speed, float progress, float seconds) =>
            new() { Index = index, HasAnimate = true, IsPlay = speed == 1, Progress = progress, EndTime = seconds };
    }

    /// <summary>The place of a slider, from 0 to 1, for a progress that counts the loops.</summary>
    // Exactly 1 is the knob dragged to the end, where it should stay instead of wrapping around.
    internal static float FractionOf(float progress) => progress == 1 ? 1 : progress - MathF.Floor(progress);

    /// <summary>Seeks to a normalized time, where 1 is the end.</summary>
    public void SetAnimationProgress(int index, float progress)
    {
        if (PropCom.ClipOf(index) is { } clip) clip.Progress = progress;
        else if (ActorAt(index) is { animator: { } animator } actor && animator.State() is { } state)
        {
            TellIfPosed(actor);
            animator.Play(state.Name, progress: progress);
        }
    }

    public void PlayOrStopAnimation(int index, bool isPlay)
    {
        if (PropCom.ClipOf(index) is { } clip) clip.Speed = isPlay ? 1 : 0;
        else if (ActorAt(index) is { } actor)
        {
            if (isPlay) TellIfPosed(actor);
            actor.isPlaying = isPlay;
        }
    }

    /// <summary>Tells the user if the animation is about to replace a pose that is not its own.</summary>
    static void TellIfPosed(ArchiveActor actor)
    {
        if (actor.isPlaying || actor.animator is not { } animator || animator.State() is not { } state) return;
        var pose = Pose();
        animator.Play(state.Name, progress: animator.Progress());
        if (!SceneComparer.AreSame(pose, Pose()) && !SceneComparer.AreSame(pose, actor.defaultPose))
            EventManager.Tips("动画已替换原来的姿势，撤销可恢复");

        Frame Pose() => actor.rig.ArchivePose(SaveTovixPose.Types.OperTarget.Pose);
    }

    /// <summary>Whether the current edit may change the pose or state of the node. If it may not, the user is told.</summary>
    internal static bool MayAnimate(int index) =>
        Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>() is not { } node || ObjSelectCom.IsEditable(node);

    static ArchiveActor? ActorAt(int index) => Ring.Get.GetGoEntity(index)?.Get<ArchiveActor>();
}
