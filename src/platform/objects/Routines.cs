namespace Tovix.Platform;

/// <summary>All running routines, resumed in the order they were started.</summary>
static class Routines
{
    internal enum Phase { Resume, End, Picture, Fixed }

    static readonly List<Routine> running = [];

    /// <summary>Somebody waits for a frame, so the loop must not sleep.</summary>
    public static bool Any => running.Count > 0;

    /// <summary>Somebody waits for a still picture: this frame has to be one.</summary>
    public static bool PictureWanted
    {
        get
        {
            foreach (var routine in running)
                if (!routine.Ended && routine.Waits.Phase == Phase.Picture) return true;
            return false;
        }
    }

    public static Routine Start(Component owner, IEnumerator<Wait> steps)
    {
        var routine = new Routine(owner, steps);
        if (MayRun(routine))
        {
            running.Add(routine);
            Advance(routine);
        }
        else Log.Error($"A routine was started on {owner}, which is not active");
        return routine;
    }

    public static void StopAll(Component owner)
    {
        foreach (var routine in running)
            if (routine.Owner == owner) routine.Stop();
    }

    /// <summary>The object became inactive.</summary>
    public static void StopAll(SceneObject item)
    {
        foreach (var routine in running)
            if (routine.Owner.Object == item) routine.Stop();
    }

    public static void Run(Phase phase, bool stillPicture = false)
    {
        var count = running.Count;   // what is started meanwhile has run its first stretch already
        for (var i = 0; i < count; i++)
        {
            var routine = running[i];
            if (!routine.Ended && IsDue(routine, phase, stillPicture) && MayRun(routine)) Advance(routine);
        }
        running.RemoveAll(static r => r.Ended && Close(r));
    }

    // Only here: while a routine stops itself, its "finally" blocks cannot run yet.
    static bool Close(Routine routine)
    {
        try { routine.Steps.Dispose(); }
        catch (Exception e) { Fail(routine, e); }
        return true;
    }

    static bool IsDue(Routine routine, Phase phase, bool stillPicture)
    {
        var wait = routine.Waits;
        if (wait.Phase == Phase.Picture) return phase == Phase.End && stillPicture;
        // Who began to wait for the next frame in this one would otherwise go on at once.
        if (wait.Phase != phase || phase == Phase.Resume && routine.WaitsSince == Loop.Frame) return false;
        try { return wait.Over; }
        catch (Exception e) { return Fail(routine, e); }
    }

    static bool MayRun(Routine routine)
    {
        if (routine.Owner.Alive() && routine.Owner.Object.ActiveInScene) return true;
        routine.Stop();
        return false;
    }

    static void Advance(Routine routine)
    {
        try
        {
            if (!routine.Steps.MoveNext()) { routine.Stop(); return; }
            routine.Waits = routine.Steps.Current ?? Wait.Frame;
            routine.WaitsSince = Loop.Frame;
        }
        catch (Exception e) { Fail(routine, e); }
    }

    static bool Fail(Routine routine, Exception e)
    {
        routine.Stop();
        Log.Error($"A routine of {routine.Owner} failed", e);
        return false;
    }
}
