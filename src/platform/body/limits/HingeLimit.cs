using System.Numerics;

namespace Tovix.Platform;

/// <summary>Lets the bone rotate about one axis only. Angles are in degrees.</summary>
public sealed class HingeLimit : RotationLimit
{
    [Template] public float Minimum { get; set; } = -45;
    [Template] public float Maximum { get; set; } = 90;

    protected override Vector3 ClampSwing(Vector3 direction, Vector3 axis) => Maths.Angle(direction, axis) < 0.01f ? direction : axis;
    protected override float ClampTwist(float degrees) => Math.Clamp(degrees, Minimum, Math.Max(Minimum, Maximum));
}
