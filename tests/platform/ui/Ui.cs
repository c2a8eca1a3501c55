/*
 * Gives the UI tests a canvas measured in window pixels and short calls for pointer, key and text
 * input. The input calls all end in Send, which queues its events and then runs the stage, so a
 * test can assert on the outcome straight after the call.
 */
using System.Numerics;

namespace Tovix.Platform.Tests;

/// <summary>Creates a test canvas and simulates input through the real input pipeline. Every event takes one frame.</summary>
static class Ui
{
    public static RectNode Canvas(float scale = 1)
    {
        var canvas = Platform.Canvas.Make("canvas");
        Stage.Frames();
        var root = (RectNode)canvas.Transform;
        root.LocalScale = new(scale, scale, 1);
        // Dividing by the scale cancels the scaling above: at 0.5 the root is twice as many units
        // wide as the window has pixels, and still covers it exactly.
        root.Size = Screen.Size / scale;
        return root.New("root").Fill();
    }

    public static RectNode At(this RectNode node, float x, float y)
    {
        node.AnchorMin = node.AnchorMax = node.Pivot = Vector2.Zero;
        node.Anchored = new(x, y);
        return node;
    }

    public static Vector2 Middle(this RectNode node) => new(node.Centre.X, node.Centre.Y);

    public static void Move(Vector2 to) => Send(new InputEvent { Kind = InputKind.Move, Position = to });
    public static void Press(Vector2 at) => Send(new InputEvent { Kind = InputKind.Down, Position = at });
    public static void Release(Vector2 at) => Send(new InputEvent { Kind = InputKind.Up, Position = at });
    public static void Key(Key key) =>
        Send(new InputEvent { Kind = InputKind.KeyDown, Key = key }, new InputEvent { Kind = InputKind.KeyUp, Key = key });
    public static void Type(string text) => Send(new InputEvent { Kind = InputKind.Text, Text = text });

    public static void Tap(Vector2 at)
    {
        Move(at);
        Press(at);
        Release(at);
    }

    public static void Drag(Vector2 from, Vector2 to)
    {
        Move(from);
        Press(from);
        // Moves in fifths, so a drag from 0 to 100 passes 20, 40, 60 and 80 before it arrives,
        // each in its own Send.
        for (var i = 1; i <= 5; i++) Move(Vector2.Lerp(from, to, i / 5f));
        Release(to);
    }

    public static void Send(params ReadOnlySpan<InputEvent> events)
    {
        foreach (var e in events) Input.Send(e);
        Stage.Frames();
    }
}
