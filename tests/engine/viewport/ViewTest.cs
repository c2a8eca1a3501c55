using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Tests;

/// <summary>Base class for tests that drive the viewport with mouse and touch input.</summary>
public abstract class ViewTest : EngineTest
{
    protected static readonly Vector2 Middle = new(160, 100);

    protected static Transform ViewTransform => LayerCom.Get.mainCamera.Transform;
    protected static Vector3 OrbitTarget => CameraCom.Get.targetPos;

    /// <summary>Runs the test, then cancels all touches and lets animations finish, so that the next test starts clean.</summary>
    protected static new void Run(Action test) => EngineTest.Run(() =>
    {
        try { test(); }
        finally
        {
            Input.Send(new() { Kind = InputKind.Cancel });
            for (var i = 0; i < 6; i++) Loop.Step(0.1);   // long frames, because the animations are time-based
        }
    });

    /// <summary>Each of these advances one frame. Finger 0 is the mouse, and the others are touches.</summary>
    protected static void Press(Vector2 at, int finger = 0) => SendPointer(InputKind.Down, at, finger);
    protected static void Move(Vector2 to, int finger = 0) => SendPointer(InputKind.Move, to, finger);
    protected static void Lift(Vector2 at, int finger = 0) => SendPointer(InputKind.Up, at, finger);

    static void SendPointer(InputKind kind, Vector2 at, int finger)
    {
        Input.Send(new() { Kind = kind, Position = at, Pointer = finger });
        Frames(1);
    }

    protected static void Tap(Vector2 at, int finger = 0)
    {
        Press(at, finger);
        Lift(at, finger);
    }

    protected static void Drag(Vector2 from, Vector2 to, int finger = 0)
    {
        Press(from, finger);
        for (var i = 1; i <= 10; i++) Move(Vector2.Lerp(from, to, i / 10f), finger);
        Lift(to, finger);
    }

    /// <summary>Runs a test that registers its own callbacks, and restores the services' callbacks afterwards.</summary>
    protected static void RestoringCallbacks<TKey, TCall>(Dictionary<TKey, TCall> callbacks, Action test) where TKey : notnull
    {
        var before = callbacks.ToArray();
        try { test(); }
        finally
        {
            callbacks.Clear();
            foreach (var (key, call) in before) callbacks.Add(key, call);
        }
    }

    protected static void Wheel(float notches)
    {
        Input.Send(new() { Kind = InputKind.Wheel, Position = Middle, Wheel = new(0, notches) });
        Frames(1);
    }
}
