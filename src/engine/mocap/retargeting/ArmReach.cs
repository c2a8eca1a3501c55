using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Bends an arm so that its wrist arrives somewhere.</summary>
static class ArmReach
{
    // Relative to the length of the arm.
    const float Nearest = 0.3f;
    const float Farthest = 0.995f;

    /// <param name="upperArm">The left or the right one.</param>
    /// <param name="elbow">The direction in which the elbow points.</param>
    public static void Solve(Humanoid figure, HumanBone upperArm, Vector3 target, Vector3 elbow)
    {
        if (figure.Bone(upperArm) is not { } upper || figure.Bone(upperArm + 2) is not { } lower
            || figure.Bone(upperArm + 4) is not { } wrist) return;
        var upperLength = Vector3.Distance(upper.Position, lower.Position);
        var lowerLength = Vector3.Distance(lower.Position, wrist.Position);
        var armLength = upperLength + lowerLength;
        var direction = Maths.Normal(target - upper.Position);
        var distance = Math.Clamp(Vector3.Distance(target, upper.Position), Nearest * armLength, Farthest * armLength);
        var along = (distance * distance + upperLength * upperLength - lowerLength * lowerLength) / (2 * distance);
        var aside = Maths.Normal(elbow - direction * Vector3.Dot(elbow, direction));
        var toElbow = direction * along + aside * MathF.Sqrt(Math.Max(0, upperLength * upperLength - along * along));
        Point(upper, lower, toElbow);
        Point(lower, wrist, direction * distance - toElbow);
    }

    /// <summary>Swings a bone so that the next joint lies in that direction.</summary>
    public static void Point(Transform bone, Transform next, Vector3 direction) =>
        bone.Rotation = Quaternion.Normalize(Maths.FromTo(next.Position - bone.Position, direction) * bone.Rotation);
}
