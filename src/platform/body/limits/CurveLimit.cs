using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the bone within a cone whose opening angle varies around the axis.</summary>
public sealed class CurveLimit : RotationLimit
{
    /// <summary>The maximum swing in degrees as a function of the angle around the axis, from 0 to 360.</summary>
    [Template] public Curve Swing { get; set; } = new([new(0, 45), new(90, 45), new(180, 45), new(270, 45), new(360, 45)]);
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis)
    {
        var azimuth = RotationMaths.SignedAngle(axis, RotationMaths.AnyPerpendicular(axis), direction.ProjectOnPlane(axis));
        return ClampToCone(Swing.At(Maths.Repeat(azimuth * Maths.Degrees, 360)), direction, axis);
    }

    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}
