using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.ExceptionServices;

namespace Tovix.Platform.Tests;

/// <summary>
/// The one offscreen window of a test run, 320 x 200, and the one thread that owns drawing and frames.
/// Each test begins with an empty scene; a complaint of the graphics driver fails it.
/// </summary>
public static class Stage
{
    public const int Width = 320, Height = 200;

    static readonly BlockingCollection<Action> work = [];
    static readonly Thread thread = Begin();

    /// <summary>Runs a test on the frame's thread. Inside, use <see cref="Frames"/>.</summary>
    public static void Run(Action test)
    {
        if (Thread.CurrentThread == thread) { test(); return; }
        using var done = new ManualResetEventSlim();
        ExceptionDispatchInfo? failure = null;
        work.Add(() =>
        {
            try
            {
                Clear();
                test();
                if (Gpu.Errors.Count > 0) throw new InvalidOperationException("The graphics driver complained: " + string.Join("; ", Gpu.Errors));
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

    /// <summary>Set where persistent objects are the engine, which starts once.</summary>
    public static bool KeepsPersistent { get; set; }

    /// <summary>For what else must be as at the start when a test begins.</summary>
    public static event Action? Cleared;

    static void Clear()
    {
        foreach (var root in Scenes.Roots.ToArray())
            if (!KeepsPersistent || !root.Persistent) root.DestroyNow();
        Cleared?.Invoke();
        if (Screen.Size != new Vector2(Width, Height)) Screen.Resize(Width, Height);
        // Nothing is held or hovered; a second later the next press is no double click.
        Input.Send(new() { Kind = InputKind.Cancel });
        Input.Send(new() { Kind = InputKind.Move, Position = new(-1000) });
        Frames();
        Loop.Step(1);   // the window keeps its picture for a moment when the last camera has gone
        Gpu.Errors.Clear();
    }

    static Thread Begin()
    {
        var owner = new Thread(() =>
        {
            if (Window.Open("Tests", Width, Height, offscreen: true) is { } why) throw new InvalidOperationException(why);
            foreach (var action in work.GetConsumingEnumerable()) action();
        })
        { IsBackground = true, Name = "Frames" };
        owner.Start();
        return owner;
    }
}
