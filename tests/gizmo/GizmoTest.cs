/*
 * Puts gizmos on a bench with a fixed window and view, and turns a spot on a gizmo into a pixel
 * that the pointer can reach. PointOn gives the world position, PixelOn the pixel, and HandleAt or
 * Grab moves the pointer there to hover or press. The conversion uses the gizmo's position and the
 * camera's zoom factor at the time of the call, so place both before asking for a point.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

/// <summary>The base of tests that work transform gizmos on cubes. Distances from a gizmo are in the units of its look.</summary>
public abstract class GizmoTest : BenchTest
{
    protected static ZarnGizmosEngine Engine => ZarnGizmosEngine.Get!;

    protected static void RunWithHand(Action test) => Run(test, bench =>
    {
        Screen.Resize(640, 400);
        bench.LookFrom(new(4, 3, -6));
        bench.Add<Hand>();
    });

    protected static Transform AddCube(Vector3 position = default) =>
        Workbench.AddProp("Cube", Shapes.Cube(), position, new(0, 0, 0, 1)).Transform;

    /// <summary>
    /// The last target becomes the pivot, so an empty list throws at targets[^1]. A frame runs
    /// before the gizmo is returned, so that tests measure it after an update.
    /// </summary>
    protected static Gizmo Attach(ObjectTransformGizmo behaviour, params Transform[] targets)
    {
        behaviour.SetTargetObjects([.. targets.Select(target => target.Object)]);
        behaviour.SetTargetPivotObject(targets[^1].Object);
        Frames();
        return behaviour.Gizmo;
    }

    protected static Vector3 PointOn(Gizmo gizmo, Vector3 offset) =>
        gizmo.Transform.TransformPoint3D(offset * Camera.EstimateZoomFactor(gizmo.Transform.Position3D));

    protected static Vector2 PixelOn(Gizmo gizmo, Vector3 offset) => PixelOf(PointOn(gizmo, offset));

    protected static int HandleAt(Gizmo gizmo, Vector2 pixel)
    {
        MoveTo(pixel);
        return gizmo.HoverHandleId;
    }

    /// <summary>
    /// Passing GizmoHandleId.None asserts that the press grabs nothing. The button stays down, so a
    /// caller that wants to press again must call Release first.
    /// </summary>
    protected static void Grab(Gizmo gizmo, int handleId, Vector2 pixel)
    {
        MoveTo(pixel);
        Press();
        Assert.Equal(handleId, gizmo.DragHandleId);
    }

    /// <summary>Grabs a handle and returns the world point under the pointer.</summary>
    protected static Vector3 Grab(Gizmo gizmo, int handleId, Vector3 offset)
    {
        var point = PointOn(gizmo, offset);
        Grab(gizmo, handleId, PixelOf(point));
        return point;
    }

    /// <summary>The pixels that are not black, which on a bare workbench with black cubes are those of the gizmos.</summary>
    protected static Dictionary<Vector2, Vector4> LitPixels()
    {
        Frames();
        var picture = Drawing.ReadWindow();
        var lit = new Dictionary<Vector2, Vector4>();
        // Alpha is left out of the sum: (0.2, 0.1, 0.05) adds up to 0.35 and counts as black.
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
                if (picture[x, y] is var color && color.X + color.Y + color.Z > 0.4f) lit[new(x, y)] = color;
        return lit;
    }

    protected static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 1e-3f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"Expected {expected}, but it is {actual}");

    protected static void AssertNear(Quaternion expected, Quaternion actual, float degrees = 0.02f) => Assert.True(
        Maths.Angle(expected, actual) <= degrees, $"Expected {Maths.ToEuler(expected)}, but it is {Maths.ToEuler(actual)}");
}
