using System.Collections.Concurrent;

namespace Tovix.Platform;

/// <summary>The frame: one thread, one fixed order. Other threads hand over what they prepared with <see cref="Post"/>.</summary>
public static class Loop
{
    const float FixedSeconds = 0.02f;

    static readonly StepList<IFixedUpdate> fixedUpdates = new();
    static readonly StepList<IUpdate> updates = new();
    static readonly StepList<IAnimate> animations = new();
    static readonly StepList<ILateUpdate> lateUpdates = new();
    static readonly StepList<ISolve> solvers = new();
    static readonly StepList<ISettle> settlers = new();
    static readonly StepList[] lists = [fixedUpdates, updates, animations, lateUpdates, solvers, settlers];

    static readonly ConcurrentQueue<Action> posted = new();
    static readonly List<object> doomed = [];
    static List<Component> newcomers = [], starting = [];
    static float fixedRest;

    /// <summary>The number of the present frame.</summary>
    public static long Frame { get; private set; }

    /// <summary>One frame, <paramref name="seconds"/> after the last.</summary>
    public static void Step(double seconds)
    {
        Frame++;
        Clock.Advance(seconds);
        var frame = new Frame(Frame, (float)Math.Min(seconds, 0.1));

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

    /// <summary>From any thread: runs on the frame's thread, in the step where routines go on.</summary>
    public static void Post(Action action)
    {
        posted.Enqueue(action);
        Wake?.Invoke();
    }

    /// <summary>A tween, a routine or posted work needs the next frame without delay.</summary>
    public static bool Busy => !posted.IsEmpty || newcomers.Count > 0 || Tween.Any || Routines.Any || Scenes.Loading;

    static void Start()
    {
        foreach (var list in lists) list.Settle();
        (starting, newcomers) = (newcomers, starting);   // what these calls add starts with the next frame
        foreach (var component in starting)
            if (component.IsOn) component.RunStarted();
        starting.Clear();
    }

    static void Fixed(in Frame frame)
    {
        fixedRest = Math.Min(fixedRest + frame.Seconds, 5 * FixedSeconds);
        while (fixedRest >= FixedSeconds)
        {
            fixedRest -= FixedSeconds;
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
        for (var i = 0; i < doomed.Count; i++)
            if (doomed[i] is SceneObject item) item.Bury();
            else ((Component)doomed[i]).DestroyNow();
        doomed.Clear();
        Layout.Run();
    }

    internal static void Doom(object item) => doomed.Add(item);

    internal static void Enter(Component component)
    {
        if (component is Transform) return;
        if (!component.HasStarted) newcomers.Add(component);
        foreach (var list in lists) list.Enter(component);
    }

    internal static void Leave(Component component)
    {
        foreach (var list in lists) list.Leave(component);
    }

    delegate void StepCall<T>(T step, in Frame frame);

    // One bad object never stops a frame.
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
