using System.Collections.Concurrent;

namespace Tovix.Platform;

/// <summary>The frame loop: one thread and a fixed order of steps. Other threads hand work to it with <see cref="Post"/>.</summary>
public static class Loop
{
    public const float FixedSeconds = 0.02f;

    static readonly StepList<IFixedUpdate> fixedUpdates = new();
    static readonly StepList<IUpdate> updates = new();
    static readonly StepList<IAnimate> animations = new();
    static readonly StepList<ILateUpdate> lateUpdates = new();
    static readonly StepList<ISolve> solvers = new();
    static readonly StepList<ISettle> settlers = new();
    static readonly StepList[] lists = [fixedUpdates, updates, animations, lateUpdates, solvers, settlers];

    static readonly ConcurrentQueue<Action> posted = new();
    static readonly List<object> pendingDestroy = [];
    static List<Component> pendingStart = [];
    static List<Component> starting = [];
    static float fixedAccumulator;

    /// <summary>The number of the current frame.</summary>
    public static long Frame { get; private set; }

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
        Run(animations, frame, static (IAnimate c, in Frame f) => c.Animate(f));
        Run(lateUpdates, frame, static (ILateUpdate c, in Frame f) => c.LateUpdate(f));
        Run(solvers, frame, static (ISolve c, in Frame f) => c.Solve(f));
        Run(settlers, frame, static (ISettle c, in Frame f) => c.Settle(f));
        Sweep();
        var still = Drawing.Draw();
        Routines.Run(Routines.Phase.End, still);
        Prefs.Save();
    }

    /// <summary>The window lost (true) or regained the focus.</summary>
    public static event Action<bool>? Paused;
    internal static void RaisePaused(bool paused) => Paused?.Invoke(paused);

    /// <summary>Set by the window; wakes the sleeping loop and may be called from any thread.</summary>
    public static Action? Wake { get; set; }

    /// <summary>Queues an action from any thread. It runs on the frame thread, just before routines resume.</summary>
    public static void Post(Action action)
    {
        posted.Enqueue(action);
        Wake?.Invoke();
    }

    /// <summary>A tween, a routine or posted work needs the next frame without delay.</summary>
    public static bool Busy => !posted.IsEmpty || pendingStart.Count > 0 || Tween.Any || Routines.Any || Scenes.Loading;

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

    internal static void ScheduleDestroy(object item) => pendingDestroy.Add(item);

    internal static void Enter(Component component)
    {
        if (component is Transform) return;
        if (!component.HasStarted) pendingStart.Add(component);
        foreach (var list in lists) list.Add(component);
    }

    internal static void Leave(Component component)
    {
        foreach (var list in lists) list.Remove(component);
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
