using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The state that the keyframe timeline shares with its panels.</summary>
public sealed class AnimModel : SceneSingleton<AnimModel>
{
    List<FileInfo>? saves;

    /// <summary>The transform that is keyed; null once it has been destroyed.</summary>
    public Transform? animTarget { get => field.Alive() ? field : null; set; }

    /// <summary>The controllers that the timeline shows and plays.</summary>
    public List<AnimationCtrl> animCtrl { get; } = [];

    /// <summary>The name for the next save, without an extension. If it is blank, a time stamp is used.</summary>
    public string saveName { get; set; } = "";

    /// <summary>Returns the saved animations as of the last scan of their folder.</summary>
    public List<FileInfo> GetSavesList(bool isRefresh)
    {
        if (saves == null || isRefresh) saves = PathTools.GetDirAllFileSystemInfos(PathTools.GetAnimationSaveFolder());
        return saves;
    }
}
