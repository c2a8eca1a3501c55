using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;

namespace Tovix.App;

/// <summary>
/// Whether the scene differs from its saved state, and the rescue of what would be lost. Scenes are compared, so no edit has to report
/// itself, and undoing one counts.
/// </summary>
sealed class SceneChanges
{
    const int SettleFrames = 6;   // a loaded scene needs these to solve its poses and constraints
    const double CheckSeconds = 0.25;
    const double WatchSeconds = 1.5;   // of animation; outlasts what an edit starts

    TovixScene? saved;   // null while a loaded scene settles
    volatile TovixScene latest = new();   // replaced, never changed, so that other threads can use it
    int settleFramesLeft;
    double nextCheckTime;
    double watchEndTime;

    public bool IsSettling => settleFramesLeft > 0;

    public bool Exist
    {
        get
        {
            Look();
            return AreUnsaved(latest);
        }
    }

    /// <summary>Call once the services exist.</summary>
    public void Start()
    {
        NativeBridgeCom.Get.Dispatching += Watch;
        EventManager.AddEventListener(MoCapManager.FIGURE_MOVED, Watch);
        PaintingCom.Get.GetShotcut.Taking += Look;   // a large picture takes so long that the program may have to end meanwhile
    }

    /// <summary>Call before an edit, which does not belong to the saved scene even if it follows a load at once.</summary>
    public void EndSettling()
    {
        if (IsSettling) MarkSaved(Snapshot());
    }

    /// <summary>A copy, because records can share messages with the live nodes.</summary>
    static TovixScene Snapshot() => ArchiveCom.Get.ArchiveAll(out _).Clone();

    public void Look() => latest = Snapshot();

    // When in doubt there are changes: it is better to write a scene twice than never.
    bool AreUnsaved(TovixScene scene)
    {
        try { return saved != null && !SceneComparer.AreSame(saved, scene); }
        catch (Exception e)
        {
            Log.Error("The scene could not be compared with its saved state", e);
            return true;
        }
    }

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

    /// <summary>
    /// Writes unsaved changes to a new file, because the program has to end without asking. Returns false if that failed.
    /// </summary>
    /// <param name="isFrameRunning">Set it on other threads: the scene is then written as it was when it was last looked at.</param>
    /// <param name="path">The new file; null if there is none.</param>
    public bool Rescue(Project project, bool isFrameRunning, out string? path)
    {
        path = null;
        if (saved == null || ArchiveCom.Get.isLoading) return true;   // During a load the old scene has already been given up.
        if (!isFrameRunning) Guard.Run("The last look at the scene", this, static changes => changes.Look());
        if (!AreUnsaved(latest)) return true;
        try { path = RescuedScenes.Write(project, latest); }
        catch (Exception e) { Log.Error("Unsaved changes could not be written", e); }
        if (path == null && !isFrameRunning) EventManager.Tips("程序收到了退出请求，但未保存的更改无法写入磁盘，请先保存");
        return path != null;
    }

    public void MarkUnsaved() => MarkSaved(new());   // differs from every scene

    /// <summary>Looks at the scene for a short while. At rest nothing is compared.</summary>
    public void Watch() => watchEndTime = Clock.AnimationSeconds + WatchSeconds;

    /// <summary>Call once per frame. Returns true if the scene may have changed since the last time.</summary>
    public bool Update()
    {
        foreach (ref readonly var e in Input.Events)
        {
            if (e.Kind != InputKind.Move) Watch();
            if (e.Kind is InputKind.Down or InputKind.KeyDown or InputKind.Wheel) EndSettling();
        }
        if (Input.Busy)
        {
            Watch();
            nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        }
        if (IsSettling && --settleFramesLeft == 0)
        {
            MarkSaved(Snapshot());
            return true;
        }
        if (Clock.AnimationSeconds < nextCheckTime || nextCheckTime > watchEndTime || Scenes.Loading) return false;
        nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        return true;
    }
}
