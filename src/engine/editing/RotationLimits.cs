using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

static class RotationLimits
{
    const int Rounds = 8;

    /// <summary>
    /// The Euler angles within the limits whose rotation is nearest to that of the given ones. To clamp each angle by itself would be wrong
    /// near X = 90: a thigh that is raised straight ahead has large angles about Y and Z, which cancel each other out.
    /// </summary>
    /// <param name="low">In signed degrees, and infinite where no limit applies.</param>
    /// <param name="high">Wins over a lower limit that is greater.</param>
    public static Vector3 Clamp(Vector3 angles, Vector3 low, Vector3 high)
    {
        low = Vector3.Min(low, high);
        var clamped = Vector3.Clamp(angles, low, high);
        if (clamped == angles) return angles;
        var rotation = Maths.FromEuler(angles);
        for (var i = 0; i < Rounds * 3; i++)
        {
            var axis = i % 3;
            if (float.IsFinite(low[axis]) || float.IsFinite(high[axis]))
                clamped[axis] = Nearest(rotation, clamped, axis, low[axis], high[axis]);
        }
        return clamped;
    }

    /// <summary>The best value for one angle while the other two stay.</summary>
    static float Nearest(Quaternion rotation, Vector3 angles, int axis, float low, float high)
    {
        // The similarity to the rotation is a cosine of half this angle, so its values at 0 and 180 degrees tell where it is greatest.
        angles[axis] = 0;
        var atZero = Quaternion.Dot(rotation, Maths.FromEuler(angles));
        angles[axis] = 180;
        var atHalfTurn = Quaternion.Dot(rotation, Maths.FromEuler(angles));
        var best = Maths.SignedDegrees(2 * MathF.Atan2(atHalfTurn, atZero) * Maths.Degrees);
        if (best >= low && best <= high) return best;
        return Distance(low) < Distance(high) ? low : high;

        float Distance(float limit) => float.IsFinite(limit) ? Math.Abs(Maths.SignedDegrees(limit - best)) : float.PositiveInfinity;
    }
}
