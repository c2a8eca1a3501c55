using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

/// <summary>The base of tests that work the toolkit as a user does, with the pointer and the keys, on a bare workbench.</summary>
public abstract class BenchTest
{
    protected static Workbench Bench { get; private set; } = null!;
    protected static Camera Camera => Bench.Camera;

    /// <summary>Opens the workbench, builds the scene if one is given, lets it start, and runs the test on the frame thread.</summary>
    protected static void Run(Action test, Action<Workbench>? scene = null) => Stage.Run(() =>
    {
        Bench = Workbench.Open();
        scene?.Invoke(Bench);
        Frames(3);
        test();
    });

    protected static void Frames(int count = 1) => Stage.Frames(count);

    protected static void AssertFramesAllocateNothing()
    {
        Frames(30);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frames(10);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    protected static Vector2 PixelOf(Vector3 world) => Camera.ToPixel(world).AsVector2();

    protected static void MoveTo(Vector2 pixel) => Send(new() { Kind = InputKind.Move, Position = pixel });
    protected static void Press(MouseButton button = MouseButton.Left) => SendButton(InputKind.Down, button);
    protected static void Release(MouseButton button = MouseButton.Left) => SendButton(InputKind.Up, button);
    protected static void Scroll(float steps) => Send(new() { Kind = InputKind.Wheel, Position = Input.Pointer, Wheel = new(0, steps) });
    protected static void KeyDown(Key key) => Send(new() { Kind = InputKind.KeyDown, Key = key });
    protected static void KeyUp(Key key) => Send(new() { Kind = InputKind.KeyUp, Key = key });

    protected static void Tap(Vector2 pixel)
    {
        MoveTo(pixel);
        Press();
        Release();
    }

    protected static void Drag(Vector2 from, Vector2 to, MouseButton button = MouseButton.Left, int steps = 4)
    {
        MoveTo(from);
        Press(button);
        for (var step = 1; step <= steps; step++) MoveTo(Vector2.Lerp(from, to, (float)step / steps));
        Release(button);
    }

    /// <summary>Presses the keys one after another, then releases them all.</summary>
    protected static void TapKeys(params Key[] keys)
    {
        foreach (var key in keys) KeyDown(key);
        foreach (var key in keys) KeyUp(key);
    }

    static void SendButton(InputKind kind, MouseButton button) =>
        Send(new() { Kind = kind, Position = Input.Pointer, Button = (int)button });

    static void Send(InputEvent e)
    {
        Input.Send(e);
        Frames();
    }
}
