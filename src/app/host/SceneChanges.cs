using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;

namespace Tovix.App;

/// <summary>
/// Whether the scene differs from its saved state. Scenes are compared, so no edit has to report itself, and undoing one counts.
/// </summary>
/// <param name="isForHost">Simulated input may come from a person, too: the host may pass on what happens in a window of its own.</param>
sealed class SceneChanges(bool isForHost)
{
    const int SettleFrames = 6;   // a loaded scene needs these to solve its poses and constraints
    const double CheckSeconds = 0.25;
    const double WatchSeconds = 1.5;   // of animation; outlasts what an edit starts

    TovixScene? saved;   // null while a loaded scene settles
    volatile TovixScene latest = new();
    int settleFramesLeft;
    double nextCheckTime;
    double watchEndTime;

    /// <summary>A person has used the window since the scene appeared, and may have changed it.</summary>
    public bool MayBePersonal { get; private set; }

    public bool IsSettling => settleFramesLeft > 0;

    /// <summary>Whether it can be told if there are changes. During a load the old scene has already been given up.</summary>
    public bool IsKnown => saved != null && !ArchiveCom.Get.isLoading;

    /// <summary>The scene as it was when it was last looked at. It is replaced, never changed, so that other threads can use it.</summary>
    public TovixScene Latest => latest;

    public bool Exist
    {
        get
        {
            Look();
            return Differ(saved, latest);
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
        if (IsSettling) MarkSaved();
    }

    // A copy, because records can share messages with the live nodes.
    public void Look() => latest = ArchiveCom.Get.ArchiveAll(out _).Clone();

    // When in doubt there are changes: it is better to write a scene twice than never.
    static bool Differ(TovixScene? known, TovixScene scene)
    {
        try { return known != null && !SceneComparer.AreSame(known, scene); }
        catch (Exception e)
        {
            Log.Error("The scene could not be compared with its saved state", e);
            return true;
        }
    }

    /// <param name="scene">What was saved; null for the scene as it is now.</param>
    public void MarkSaved(TovixScene? scene = null)
    {
        Look();   // Other threads must not take an earlier scene for this one.
        saved = scene ?? latest;
        settleFramesLeft = 0;
    }

    public void MarkSavedOnceSettled()
    {
        saved = null;
        settleFramesLeft = SettleFrames;
        MayBePersonal = false;
    }

    /// <summary>
    /// Returns the scene if its owner has not saved it as it is. What a script writes for itself is no file that a person knows.
    /// </summary>
    /// <param name="isFrameRunning">Set it on other threads, which get the scene as it was when it was last looked at.</param>
    public TovixScene? FindUnsaved(bool isFrameRunning = false)
    {
        if (!IsKnown) return null;
        if (!isFrameRunning) Guard.Run("The last look at the scene", this, static changes => changes.Look());
        var scene = latest;
        var isInFile = isForHost && ArchiveCom.Get.lastSaved is { } written && !Differ(written, scene);
        return isInFile || !Differ(saved, scene) ? null : scene;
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
            if (e.Kind is not (InputKind.Down or InputKind.KeyDown or InputKind.Wheel)) continue;
            EndSettling();
            MayBePersonal |= isForHost || !e.IsScripted;
        }
        if (Input.Busy)
        {
            Watch();
            nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        }
        if (settleFramesLeft == 1)
        {
            EndSettling();
            return true;
        }
        if (IsSettling) settleFramesLeft--;
        if (Clock.AnimationSeconds < nextCheckTime || nextCheckTime > watchEndTime || Scenes.Loading) return false;
        nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        return true;
    }
}
