using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Limits a bone's rotation relative to the one it had when this component was added. It starts disabled, and only
/// <see cref="Apply"/> enforces it.
/// </summary>
public abstract class RotationLimit : Component
{
    [Template] Quaternion? rest;

    protected RotationLimit() => Enabled = false;

    /// <summary>The direction along the bone in its local space, or the rotation axis of a hinge.</summary>
    [Template] public Vector3 Axis { get; set; } = Vector3.UnitY;

    protected override void Created() => rest ??= Transform.LocalRotation;

    /// <summary>Rotates the bone to the nearest pose within the limit.</summary>
    public void Apply()
    {
        var axis = Maths.Normal(Axis);
        if (axis == Vector3.Zero || rest is not { } restRotation) return;
        var (swing, twist) = RotationMaths.SwingTwist(restRotation.Inverse() * Transform.LocalRotation, axis);
        var direction = axis.Rotated(swing);
        var (allowedDirection, degrees) = (ClampSwing(direction, axis), Vector3.Dot(Maths.RotationVector(twist), axis) * Maths.Degrees);
        var allowedDegrees = ClampTwist(degrees);
        if (allowedDirection == direction && allowedDegrees == degrees) return;
        Transform.LocalRotation = Quaternion.Normalize(restRotation * Maths.FromTo(axis, allowedDirection) * Maths.AngleAxis(allowedDegrees, axis));
    }

    /// <summary>Returns the allowed direction nearest to the given one, which is returned unchanged if it is allowed.</summary>
    protected abstract Vector3 ClampSwing(Vector3 direction, Vector3 axis);
    protected abstract float ClampTwist(float degrees);

    /// <summary>Rotates the direction toward the axis until it is at most <paramref name="degrees"/> away.</summary>
    protected static Vector3 ClampToCone(float degrees, Vector3 direction, Vector3 axis)
    {
        var angle = Maths.Angle(axis, direction);
        return angle <= degrees ? direction : axis.Rotated(RotationMaths.Blend(Quaternion.Identity, Maths.FromTo(axis, direction), Math.Max(degrees, 0) / angle));
    }
}

/// <summary>Keeps the bone within a circular cone. Angles are in degrees.</summary>
public sealed class AngleLimit : RotationLimit
{
    [Template] public float Swing { get; set; } = 45;
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis) => ClampToCone(Swing, direction, axis);
    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}

/// <summary>Lets the bone rotate about one axis only. Angles are in degrees.</summary>
public sealed class HingeLimit : RotationLimit
{
    [Template] public float Minimum { get; set; } = -45;
    [Template] public float Maximum { get; set; } = 90;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis) => Maths.Angle(direction, axis) < 0.01f ? direction : axis;
    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, Minimum, Math.Max(Minimum, Maximum));
}

/// <summary>Keeps the bone within a cone whose base is a convex polygon around the axis.</summary>
public sealed class PolygonLimit : RotationLimit
{
    /// <summary>The directions to the polygon's corners, in order around the axis.</summary>
    [Template] public Vector3[] Points { get; set; } = [];
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis)
    {
        var (best, inside) = (axis, true);
        for (var i = 0; i < Points.Length; i++)
        {
            var (a, b) = (Maths.Normal(Points[i]), Maths.Normal(Points[(i + 1) % Points.Length]));
            var inward = Maths.Normal(Vector3.Cross(a, b));
            if (Vector3.Dot(inward, axis) < 0) inward = -inward;
            inside &= Vector3.Dot(inward, direction) >= -1e-5f;
            var onEdge = Maths.Normal(direction.ProjectOnPlane(inward));
            // If the projection falls outside the edge, the nearest point is one of its corners.
            if (Vector3.Dot(Vector3.Cross(a, onEdge), Vector3.Cross(a, b)) < 0 || Vector3.Dot(Vector3.Cross(onEdge, b), Vector3.Cross(a, b)) < 0)
                onEdge = Vector3.Dot(direction, a) > Vector3.Dot(direction, b) ? a : b;
            if (i == 0 || Vector3.Dot(onEdge, direction) > Vector3.Dot(best, direction)) best = onEdge;
        }
        return inside ? direction : best;
    }

    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}

/// <summary>Keeps the bone within a cone whose opening angle varies around the axis.</summary>
public sealed class CurveLimit : RotationLimit
{
    /// <summary>The maximum swing in degrees as a function of the angle around the axis, from 0 to 360.</summary>
    [Template] public Curve Swing { get; set; } = new([new(0, 45), new(90, 45), new(180, 45), new(270, 45), new(360, 45)]);
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis) =>
        ClampToCone(Swing.At(Maths.Repeat(RotationMaths.SignedAngle(axis, RotationMaths.AnyPerpendicular(axis), direction.ProjectOnPlane(axis)) * Maths.Degrees, 360)), direction, axis);

    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}
