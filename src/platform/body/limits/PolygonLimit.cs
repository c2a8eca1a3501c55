using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the bone within a cone whose base is a convex polygon around the axis.</summary>
public sealed class PolygonLimit : RotationLimit
{
    /// <summary>The directions to the polygon's corners, in order around the axis.</summary>
    [Template] public Vector3[] Points { get; set; } = [];
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis)
    {
        var best = axis;
        var inside = true;
        for (var i = 0; i < Points.Length; i++)
        {
            var a = Maths.Normal(Points[i]);
            var b = Maths.Normal(Points[(i + 1) % Points.Length]);
            var inward = Maths.Normal(Vector3.Cross(a, b));
            if (Vector3.Dot(inward, axis) < 0) inward = -inward;
            inside &= Vector3.Dot(inward, direction) >= -1e-5f;
            var onEdge = Maths.Normal(direction.ProjectOnPlane(inward));
            // If the projection falls outside the edge, the nearest point is one of its corners.
            if (Vector3.Dot(Vector3.Cross(a, onEdge), Vector3.Cross(a, b)) < 0
                || Vector3.Dot(Vector3.Cross(onEdge, b), Vector3.Cross(a, b)) < 0)
                onEdge = Vector3.Dot(direction, a) > Vector3.Dot(direction, b) ? a : b;
            if (i == 0 || Vector3.Dot(onEdge, direction) > Vector3.Dot(best, direction)) best = onEdge;
        }
        return inside ? direction : best;
    }

    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}
