using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.PropAnimationOperation.Types;

namespace Tovix3;

/// <summary>Props that move by themselves: windmills, clocks.</summary>
public sealed class PropCom : ComSingleton<PropCom>
{
    protected override void Created() => On<PropAnimationOperation>(Method.PropAnimationOperation, OnPropAnimationOperation);

    void OnPropAnimationOperation(PropAnimationOperation request)
    {
        switch (request.OperTpye)
        {
            // Hosts expect it under the method of the selected nodes, and tell it by its type.
            case OperType.GetData: ProtocalTools.SendProtocal(Method.GetCurSelectArchiveNodes, GetAnimationData(request.Index)); break;
            case OperType.SetPlaying: PlayOrStopPropAnimation(request.Index, request.IsPlaying); break;
            case OperType.SetProgress: SetAnimationProgress(request.Index, request.Progress); break;
        }
    }

    public PropAnimationOperation GetAnimationData(int index) => ClipOf(index) is not { } clip ? new()
        : new() { HasAnimation = true, IsPlaying = clip.Speed == 1, Progress = clip.Progress };

    public void PlayOrStopPropAnimation(int index, bool isPlaying)
    {
        if (ClipOf(index) is { } clip) clip.Speed = isPlaying ? 1 : 0;
    }

    /// <summary>From 0 to 1.</summary>
    public void SetAnimationProgress(int index, float progress)
    {
        if (ClipOf(index) is { } clip) clip.Progress = progress;
    }

    /// <summary>Null for other nodes, and for props without an animation.</summary>
    internal static ClipState? ClipOf(int index) => Ring.Get.GetGoEntity(index)?.Get<ArchiveProp>()?.clip;
}
