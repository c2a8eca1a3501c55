/*
 * Drags the view by pointer events, one frame for each. Begin presses the pointer and must come
 * before Turn, and End releases it.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>Drags the view from side to side.</summary>
static class Orbit
{
    const int StepPx = 8;
    const int SwingPx = 240;

    static int steps;

    /// <summary>
    /// A zigzag with a period of 60 steps: the horizontal offset is -120 at step 0, 120 at step 30
    /// and -120 again at step 60, so the pointer stays near the middle however long the drag lasts.
    /// </summary>
    static Vector2 Pointer => Screen.Size / 2 + new Vector2(SwingPx / 2 - Math.Abs(steps * StepPx % (2 * SwingPx) - SwingPx), 90);

    public static void Begin()
    {
        steps = 0;
        Input.Send(new() { Kind = InputKind.Down, Position = Pointer });
        for (var i = 0; i < 10; i++) Step();   // past the distance at which a press becomes a drag
    }

    public static void Turn()
    {
        var renders = Stages.Runs("scene");
        Step();
        if (Stages.Runs("scene") != renders + 1) throw new InvalidOperationException("a frame of the drag must draw the scene once");
    }

    public static void End()
    {
        Input.Send(new() { Kind = InputKind.Up, Position = Pointer });
        BenchHost.Frame();
    }

    static void Step()
    {
        steps++;
        Input.Send(new() { Kind = InputKind.Move, Position = Pointer });
        BenchHost.Frame();
    }
}
