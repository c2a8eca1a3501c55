/*
 * Draws, bounds and hit-tests a triangle from the Corners that a derived class computes. They are
 * asked for on each call, so a moved shape needs no invalidation.
 */
namespace Zarn;

/// <summary>A screen shape with three corners.</summary>
public abstract class TriangleShape2D : RotatedShape2D
{
    readonly Vector2[] points = new Vector2[3];

    /// <summary>In clockwise order.</summary>
    protected abstract (Vector2 A, Vector2 B, Vector2 C) Corners { get; }

    /// <summary>
    /// One array is refilled on each read, so its contents last only until the next.
    /// </summary>
    Vector2[] Points
    {
        get
        {
            (points[0], points[1], points[2]) = Corners;
            return points;
        }
    }

    public override Rect GetEncapsulatingRect() => RectEx.FromPoints(Points);
    public override void RenderArea(Camera camera) => GLRenderer.DrawTriangleFan2D(Corners.A, Points, camera);
    public override void RenderBorder(Camera camera) => GLRenderer.DrawLineLoop2D(Points, camera);

    protected bool Contains(Vector2 point, TriangleEpsilon epsilon)
    {
        var (a, b, c) = Corners;
        return TriangleMath.Contains2DPoint(point, a, b, c, epsilon);
    }
}
