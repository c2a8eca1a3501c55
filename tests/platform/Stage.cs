using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.ExceptionServices;

namespace Tovix.Platform.Tests;

/// <summary>
/// Owns the offscreen window of a test run and the thread that runs its frames.
/// Each test starts with an empty scene, and fails if the graphics driver reports an error.
/// </summary>
public static class Stage
{
    public const int Width = 320;
    public const int Height = 200;

    static readonly BlockingCollection<Action> work = [];
    static readonly Thread thread = StartFrameThread();

    /// <summary>Runs a test body on the frame thread. The body advances time with <see cref="Frames"/>.</summary>
    public static void Run(Action test)
    {
        if (Thread.CurrentThread == thread)
        {
            test();
            return;
        }
        using var done = new ManualResetEventSlim();
        ExceptionDispatchInfo? failure = null;
        work.Add(() =>
        {
            try
            {
                Clear();
                test();
                if (Gpu.Errors.Count > 0)
                    throw new InvalidOperationException("The graphics driver reported errors: " + string.Join("; ", Gpu.Errors));
            }
            catch (Exception e) { failure = ExceptionDispatchInfo.Capture(e); }
            finally { done.Set(); }
        });
        done.Wait();
        failure?.Throw();
    }

    public static void Frames(int count = 1)
    {
        for (var i = 0; i < count; i++) Loop.Step(1 / 60.0);
    }

    /// <summary>Runs frames until another thread or process has done its part.</summary>
    /// <param name="describe">Tells what there is instead, if the test fails.</param>
    public static void StepUntil(Func<bool> condition, Func<string>? describe = null) => WaitUntil(() =>
    {
        Frames();
        return condition();
    }, describe);

    /// <summary>The same without frames. The timeout only keeps a failing test from hanging.</summary>
    public static void WaitUntil(Func<bool> condition, Func<string>? describe = null)
    {
        if (!SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)))
            throw new TimeoutException($"The test has waited for a minute. {describe?.Invoke()}");
    }

    /// <summary>Whether persistent objects survive between tests. Engine tests set it, because the engine starts only once.</summary>
    public static bool KeepsPersistent { get; set; }

    /// <summary>Raised before each test, to reset further global state.</summary>
    public static event Action? Cleared;

    static void Clear()
    {
        foreach (var root in Scenes.Roots.ToArray())
            if (!KeepsPersistent || !root.Persistent) root.DestroyNow();
        Cleared?.Invoke();
        if (Screen.Size != new Vector2(Width, Height)) Screen.Resize(Width, Height);
        // Release all input. The one-second step below keeps the next press from counting as a double click.
        Input.Send(new() { Kind = InputKind.Cancel });
        Input.Send(new() { Kind = InputKind.Move, Position = new(-1000) });
        Frames();
        Loop.Step(1);   // Also outlasts the delay for which the window keeps its picture after the last camera is gone.
        Gpu.Errors.Clear();
    }

    static Thread StartFrameThread()
    {
        var frameThread = new Thread(() =>
        {
            if (Window.Open("Tests", Width, Height, offscreen: true) is { } error) throw new InvalidOperationException(error);
            foreach (var action in work.GetConsumingEnumerable()) action();
        })
        { IsBackground = true, Name = "Frames" };
        frameThread.Start();
        return frameThread;
    }
}
