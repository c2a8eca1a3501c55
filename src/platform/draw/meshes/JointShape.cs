using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// A blend shape that follows from how far a joint is bent, such as a kneecap that comes forward. It is strongest at one angle and fades
/// out over <see cref="StepDegrees"/> on both sides.
/// </summary>
/// <param name="Bone">The bone below the joint, as an index into the skin's bones. It must have no rotation in the rest pose.</param>
/// <param name="Axis">The axis around which the joint bends, in the parent bone's space.</param>
public sealed record JointShape(int Bone, Vector3 Axis, float Degrees, BlendShape Shape)
{
    public const float StepDegrees = 70;

    const float MaxDegrees = 2 * StepDegrees;

    /// <summary>The weight, from 0 to 1, when the bone has this rotation.</summary>
    public float WeightAt(Quaternion rotation)
    {
        var half = MathF.Atan2(Vector3.Dot(new(rotation.X, rotation.Y, rotation.Z), Axis), rotation.W);
        var degrees = MathF.IEEERemainder(2 * half * Maths.Degrees, 360);
        return MathF.Max(0, 1 - MathF.Abs(MathF.Min(degrees, MaxDegrees) - Degrees) / StepDegrees);
    }
}
