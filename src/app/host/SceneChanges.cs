using Tovix3;

namespace Tovix.App;

/// <summary>
/// Whether the scene differs from its saved state. The two are compared, so no edit has to report itself, and undoing one counts.
/// </summary>
sealed class SceneChanges
{
    const int SettleFrames = 6;   // a loaded scene needs these to solve its poses and constraints

    TovixScene? saved;   // null while a new scene settles
    int settleFramesLeft;

    public bool IsSettling => settleFramesLeft > 0;
    public bool Exist => saved != null && !SceneComparer.AreSame(saved, Snapshot());

    /// <summary>A copy, because records can share messages with the live nodes.</summary>
    public static TovixScene Snapshot() => ArchiveCom.Get.ArchiveAll(out _).Clone();

    public void MarkSaved(TovixScene scene)
    {
        saved = scene;
        settleFramesLeft = 0;
    }

    public void MarkSavedOnceSettled()
    {
        saved = null;
        settleFramesLeft = SettleFrames;
    }

    public void MarkUnsaved() => MarkSaved(new());   // differs from every scene

    /// <summary>Call once per frame. Returns true in the frame in which the scene has settled.</summary>
    public bool Update()
    {
        if (!IsSettling || --settleFramesLeft > 0) return false;
        MarkSaved(Snapshot());
        return true;
    }
}
