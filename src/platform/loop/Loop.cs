using System.Collections.Concurrent;

namespace Tovix.Platform;

/// <summary>The frame loop: one thread and a fixed order of steps. Other threads hand work to it with <see cref="Post"/>.</summary>
public static partial class Loop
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

    /// <summary>The number of the current frame.</summary>
    public static long Frame { get; private set; }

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
}
