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
        var allowedDirection = ClampSwing(direction, axis);
        var degrees = Vector3.Dot(Maths.RotationVector(twist), axis) * Maths.Degrees;
        var allowedDegrees = ClampTwist(degrees);
        if (allowedDirection == direction && allowedDegrees == degrees) return;
        Transform.LocalRotation =
            Quaternion.Normalize(restRotation * Maths.FromTo(axis, allowedDirection) * Maths.AngleAxis(allowedDegrees, axis));
    }

    /// <summary>Returns the allowed direction nearest to the given one, which is returned unchanged if it is allowed.</summary>
    protected abstract Vector3 ClampSwing(Vector3 direction, Vector3 axis);
    protected abstract float ClampTwist(float degrees);

    /// <summary>Rotates the direction toward the axis until it is at most <paramref name="degrees"/> away.</summary>
    protected static Vector3 ClampToCone(float degrees, Vector3 direction, Vector3 axis)
    {
        var angle = Maths.Angle(axis, direction);
        if (angle <= degrees) return direction;
        return axis.Rotated(RotationMaths.Blend(Quaternion.Identity, Maths.FromTo(axis, direction), Math.Max(degrees, 0) / angle));
    }
}
