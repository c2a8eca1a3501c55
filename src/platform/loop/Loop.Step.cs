namespace Tovix.Platform;

// The order of a frame. It stands apart from the rest of the loop because it needs the input, the interface and the renderer, while
// scene objects need only the loop.
public static partial class Loop
{
    static float fixedAccumulator;

    /// <summary>Runs one frame, <paramref name="seconds"/> after the previous one.</summary>
    public static void Step(double seconds)
    {
        Frame++;
        Clock.Advance(seconds);
        var frame = new Frame(Frame, Clock.FrameSeconds);

        Input.Take();
        UiEvents.Deliver();
        Input.MakeTouches();
        Start();
        Fixed(frame);
        Run(updates, frame, static (IUpdate c, in Frame f) => c.Update(f));
        Resume();
        Start();   // what this frame has created is solved before it is drawn
        Run(animations, frame, static (IAnimate c, in Frame f) => c.Animate(f));
        Run(lateUpdates, frame, static (ILateUpdate c, in Frame f) => c.LateUpdate(f));
        Run(solvers, frame, static (ISolve c, in Frame f) => c.Solve(f));
        Run(settlers, frame, static (ISettle c, in Frame f) => c.Settle(f));
        Sweep();
        var still = Drawing.Draw();
        Routines.Run(Routines.Phase.FrameEnd, still);
        Prefs.Save();
    }

    static void Start()
    {
        foreach (var list in lists) list.ApplyChanges();
        (starting, pendingStart) = (pendingStart, starting);   // components added by these calls start in the next frame
        foreach (var component in starting)
            if (component.IsOn) component.RunStarted();
        starting.Clear();
    }

    static void Fixed(in Frame frame)
    {
        fixedAccumulator = Math.Min(fixedAccumulator + frame.Seconds, 5 * FixedSeconds);
        while (fixedAccumulator >= FixedSeconds)
        {
            fixedAccumulator -= FixedSeconds;
            Run(fixedUpdates, frame, static (IFixedUpdate c, in Frame _) => c.FixedUpdate(FixedSeconds));
            Routines.Run(Routines.Phase.Fixed);
        }
    }

    static void Resume()
    {
        for (var left = posted.Count; left > 0 && posted.TryDequeue(out var action); left--)
            Guard.Run("Work posted to the frame loop", action, static work => work());
        Routines.Run(Routines.Phase.Resume);
        Tween.RunAll();
    }

    static void Sweep()
    {
        Scenes.Advance();
        for (var i = 0; i < pendingDestroy.Count; i++)
            if (pendingDestroy[i] is SceneObject item) item.FinishDestroy();
            else ((Component)pendingDestroy[i]).DestroyNow();
        pendingDestroy.Clear();
        Layout.Run();
    }

    delegate void StepCall<T>(T step, in Frame frame);

    // Not Guard.Run: this is the hot path, and the frame is passed by reference.
    static void Run<T>(StepList<T> list, in Frame frame, StepCall<T> call) where T : class
    {
        foreach (var (component, step) in list.Items)
        {
            if (!component.IsOn || !component.HasStarted) continue;
            try { call(step, frame); }
            catch (Exception e) { Log.Error($"{component} failed", e); }
        }
    }
}
