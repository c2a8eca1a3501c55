using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

public static class MovementUtils
{
    /// <summary>Wraps an angle into (-180, 180].</summary>
    public static float NormalizeAngle(float degrees) => Maths.SignedDegrees(degrees);

    public static float GetTriangleArea(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(b - a, c - a).Length() / 2;

    /// <summary>The twist about the arm's X axis that best aligns the arm with the wrist, in steps of 3.6 degrees.</summary>
    public static float GetArmWristAngle(Vector3 armPos, Quaternion armRot, Vector3 wristPos, Quaternion wristRot)
    {
        const float Radius = 0.1f;
        const int Samples = 100;
        var target = wristPos + Vector3.Transform(-Vector3.UnitY * Radius, wristRot);
        float DistanceAt(float degrees)
        {
            var (sin, cos) = MathF.SinCos(degrees * Maths.Radians);
            return Vector3.Distance(armPos + Vector3.Transform(new Vector3(0, cos, sin) * Radius, armRot), target);
        }

        var best = 180f;
        for (var i = 0; i < Samples; i++)
        {
            var degrees = i * 360f / Samples;
            if (DistanceAt(degrees) < DistanceAt(best)) best = degrees;
        }
        return best - 180;
    }
}
