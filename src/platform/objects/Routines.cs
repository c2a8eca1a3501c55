namespace Tovix.Platform;

/// <summary>All running routines, resumed in the order they were started.</summary>
static class Routines
{
    internal enum Phase { Resume, FrameEnd, Picture, Fixed }

    static readonly List<Routine> running = [];

    /// <summary>True while any routine is running; the loop must not sleep then.</summary>
    public static bool Any => running.Count > 0;

    /// <summary>True if a routine waits for a still picture, so this frame must be rendered at full quality.</summary>
    public static bool PictureWanted
    {
        get
        {
            foreach (var routine in running)
                if (!routine.Ended && routine.CurrentWait.Phase == Phase.Picture) return true;
            return false;
        }
    }

    public static Routine Start(Component owner, IEnumerator<Wait> steps)
    {
        var routine = new Routine(owner, steps);
        if (CanRun(routine))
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

    /// <summary>Called when the object is deactivated.</summary>
    public static void StopAll(SceneObject item)
    {
        foreach (var routine in running)
            if (routine.Owner.Object == item) routine.Stop();
    }

    public static void Run(Phase phase, bool stillPicture = false)
    {
        var count = running.Count;   // routines started during this loop have already run to their first yield
        for (var i = 0; i < count; i++)
        {
            var routine = running[i];
            if (!routine.Ended && IsDue(routine, phase, stillPicture) && CanRun(routine)) Advance(routine);
        }
        running.RemoveAll(static r => r.Ended && Close(r));
    }

    // Not done in Stop: an iterator cannot be disposed while it is running, and a routine may stop itself.
    static bool Close(Routine routine)
    {
        try { routine.Steps.Dispose(); }
        catch (Exception e) { Fail(routine, e); }
        return true;
    }

    static bool IsDue(Routine routine, Phase phase, bool stillPicture)
    {
        var wait = routine.CurrentWait;
        if (wait.Phase == Phase.Picture) return phase == Phase.FrameEnd && stillPicture;
        // A routine that started waiting for the next frame during this one must not resume yet.
        if (wait.Phase != phase || phase == Phase.Resume && routine.WaitStartFrame == Loop.Frame) return false;
        try { return wait.IsDone; }
        catch (Exception e) { return Fail(routine, e); }
    }

    static bool CanRun(Routine routine)
    {
        if (routine.Owner.Alive() && routine.Owner.Object.ActiveInScene) return true;
        routine.Stop();
        return false;
    }

    static void Advance(Routine routine)
    {
        try
        {
            if (!routine.Steps.MoveNext())
            {
                routine.Stop();
                return;
            }
            routine.CurrentWait = routine.Steps.Current ?? Wait.Frame;
            routine.WaitStartFrame = Loop.Frame;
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
