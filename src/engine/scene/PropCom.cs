using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.PropAnimationOperation.Types;

namespace Tovix3;

/// <summary>Controls the playback of animated props, such as windmills and clocks.</summary>
public sealed class PropCom : ComSingleton<PropCom>
{
    protected override void Created() => On<PropAnimationOperation>(Method.PropAnimationOperation, OnPropAnimationOperation);

    void OnPropAnimationOperation(PropAnimationOperation request)
    {
        switch (request.OperTpye)
        {
            // Hosts expect this reply under GetCurSelectArchiveNodes and recognise it by its payload type.
            case OperType.GetData: ProtocalTools.SendProtocal(Method.GetCurSelectArchiveNodes, GetAnimationData(request.Index)); break;
            case OperType.SetPlaying or OperType.SetProgress when ClipOf(request.Index) == null:
                Log.Warn($"There is no animated prop {request.Index}; SceneSnapshot lists the nodes");
                break;
            case OperType.SetPlaying when !request.IsPlaying || TimeLineCom.MayAnimate(request.Index):
                PlayOrStopPropAnimation(request.Index, request.IsPlaying);
                break;
            case OperType.SetProgress when TimeLineCom.MayAnimate(request.Index):
                SetAnimationProgress(request.Index, request.Progress);
                break;
        }
    }

    public PropAnimationOperation GetAnimationData(int index) => ClipOf(index) is not { } clip ? new()
        : new() { HasAnimation = true, IsPlaying = clip.Speed == 1, Progress = clip.Progress };

    public void PlayOrStopPropAnimation(int index, bool isPlaying) => ClipOf(index)?.Speed = isPlaying ? 1 : 0;

    /// <summary>Seeks to a normalized time from 0 to 1.</summary>
    public void SetAnimationProgress(int index, float progress) => ClipOf(index)?.Progress = progress;

    /// <summary>The playback state of a prop's animation, or null if the node is not an animated prop.</summary>
    internal static ClipState? ClipOf(int index) => Ring.Get.GetGoEntity(index)?.Get<ArchiveProp>()?.clip;
}
