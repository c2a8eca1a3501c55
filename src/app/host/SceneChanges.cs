using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;

namespace Tovix.App;

/// <summary>
/// Whether the scene differs from its saved state. Scenes are compared, so no edit has to report itself, and undoing one counts.
/// </summary>
sealed class SceneChanges
{
    const int SettleFrames = 6;   // a loaded scene needs these to solve its poses and constraints
    const double CheckSeconds = 0.25;
    const double WatchSeconds = 1.5;   // of animation; outlasts what an edit starts

    TovixScene? saved;   // null until a loaded scene has settled
    volatile TovixScene latest = new();   // replaced, never changed, so that other threads can use it
    volatile MovingNodes moving = MovingNodes.None;   // then
    int settleFramesLeft;
    double nextCheckTime;
    double watchEndTime;

    /// <summary>A person has used the window since the scene appeared, and may have changed it.</summary>
    public bool ArePersonal { get; private set; }

    /// <summary>Whether simulated input may come from a person, too.</summary>
    public bool CountScripts { private get; set; }

    /// <summary>Whether there were changes when the scene was last looked at.</summary>
    public bool Exist
    {
        get
        {
            var areSame = false;   // when in doubt, because it is better to write a scene twice than never
            if (saved == null) return false;
            Guard.Run("The comparison of the scene with its saved state", this, c => areSame = c.IsSaved());
            return !areSame;
        }
    }

    /// <summary>Call once the services exist.</summary>
    public void Start()
    {
        NativeBridgeCom.Get.Dispatching += OnDispatching;
        EventManager.AddEventListener(MoCapManager.FIGURE_MOVED, Watch);
        PaintingCom.Get.GetShotcut.Taking += Look;   // a large picture takes so long that the program may have to end meanwhile
    }

    /// <summary>Call when another scene is open. It counts as saved once it has settled.</summary>
    public void Restart()
    {
        saved = null;
        settleFramesLeft = SettleFrames;
        ArePersonal = false;
        nextCheckTime = 0;
        Watch();
    }

    // An edit does not belong to the saved scene, even if it comes right after the load.
    void OnDispatching()
    {
        Watch();
        if (saved == null && NativeBridgeCom.Get.IsHostActing) MarkSaved();
    }

    /// <param name="scene">What was saved, if that is not the present scene.</param>
    public void MarkSaved(TovixScene? scene = null)
    {
        if (scene == null) Look();
        saved = latest = scene ?? latest;   // other threads must not take an earlier scene for this one
        Watch();
        nextCheckTime = 0;
    }

    public void MarkUnsaved()
    {
        MarkSaved();
        saved = new();   // differs from every scene
    }

    /// <summary>Returns the scene if it has changes. Other threads get it as it was when it was last looked at.</summary>
    public TovixScene? FindUnsaved()
    {
        if (saved == null || ArchiveCom.Get.isLoading) return null;   // During a load the old scene has already been given up.
        if (Window.IsDrawingThread) Guard.Run("The last look at the scene", this, static changes => changes.Look());
        return Exist ? latest : null;
    }

    bool IsSaved() => SceneComparer.AreSame(saved!, moving.Settle(latest, saved!));

    void Look()
    {
        moving = OperStackCom.Get.Moving;
        latest = ArchiveCom.Get.ArchiveAll(out _).Clone();   // a copy, because records can share messages with the live nodes
    }

    // At rest nothing is compared.
    void Watch() => watchEndTime = Clock.AnimationSeconds + WatchSeconds;

    /// <summary>Call once per frame. Returns true if it has looked at the scene again.</summary>
    public bool Update()
    {
        foreach (ref readonly var e in Input.Events)
        {
            if (e.Kind != InputKind.Move) Watch();
            if (e.Kind is not (InputKind.Down or InputKind.KeyDown or InputKind.Wheel)) continue;
            if (saved == null) MarkSaved();
            ArePersonal |= CountScripts || !e.IsScripted;
        }
        if (Input.Busy)
        {
            Watch();
            nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        }
        if (saved == null && settleFramesLeft-- > 0) return false;
        if (Scenes.Loading || ArchiveCom.Get.isLoading) return false;
        if (Clock.AnimationSeconds < nextCheckTime || nextCheckTime > watchEndTime) return false;
        nextCheckTime = Clock.AnimationSeconds + CheckSeconds;
        Look();
        saved ??= latest;
        return true;
    }
}
