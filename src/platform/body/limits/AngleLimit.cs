using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the bone within a circular cone. Angles are in degrees.</summary>
public sealed class AngleLimit : RotationLimit
{
    [Template] public float Swing { get; set; } = 45;
    [Template] public float Twist { get; set; } = 180;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis) => ClampToCone(Swing, direction, axis);
    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, -Twist, Twist);
}
