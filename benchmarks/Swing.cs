using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>Drags something from side to side, one step in each frame.</summary>
static class Swing
{
    const int StepPx = 8;

    static Vector2 start;
    static Vector2 pointer;
    static int widthPx;
    static int steps;

    /// <summary>Drags the view, by a point above the figures, where no handle can lie.</summary>
    public static void BeginOrbit()
    {
        var view = LayerCom.Get.mainCamera.Transform;
        var rotation = view.Rotation;
        Begin(Screen.Size * new Vector2(0.25f, 0.85f), toRightPx: 240);
        if (view.Rotation == rotation) throw new InvalidOperationException("the drag does not turn the view");
    }

    /// <summary>Drags the left hand of the selected figure, and returns the hand.</summary>
    public static Transform BeginHand()
    {
        var hand = OptModelIkCom.Get.ikCom!.GetBindingNode(BonePath.LeftHand)!;
        Begin(LayerCom.Get.mainCamera.ToPixel(hand.Position).AsVector2(), toRightPx: 80);
        return hand;
    }

    static void Begin(Vector2 from, int toRightPx)
    {
        start = pointer = from;
        widthPx = toRightPx;
        steps = 0;
        Input.Send(new() { Kind = InputKind.Move, Position = pointer });
        BenchHost.Frame();
        Input.Send(new() { Kind = InputKind.Down, Position = pointer });
        for (var i = 0; i < 10; i++) Move();   // past the distance at which a press becomes a drag
    }

    /// <summary>Sends the pointer's next position, and runs the frame that shows the effect.</summary>
    public static void Step()
    {
        var renders = Stages.Runs("scene");
        Move();
        if (Stages.Runs("scene") != renders + 1) throw new InvalidOperationException("a frame of the drag must draw the scene once");
    }

    public static void End()
    {
        Input.Send(new() { Kind = InputKind.Up, Position = pointer });
        BenchHost.Frame();
    }

    static void Move()
    {
        steps++;
        pointer = start with { X = start.X + widthPx - Math.Abs(steps * StepPx % (2 * widthPx) - widthPx) };
        Input.Send(new() { Kind = InputKind.Move, Position = pointer });
        BenchHost.Frame();
    }
}
