using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

public static class MovementUtils
{
    const float Radius = 0.1f;
    const int Samples = 100;

    static readonly Vector4 Red = new(1, 0, 0, 1);
    static readonly Vector4 Green = new(0, 1, 0, 1);
    static readonly Vector4 Blue = new(0, 0, 1, 1);
    static readonly Vector4 Cyan = new(0, 1, 1, 1);
    static readonly Vector4 Yellow = new(1, 0.92156863f, 0.015686275f, 1);

    /// <summary>
    /// Shows how <see cref="GetArmWristAngle"/> searches: the ends and the colour of each line. Raised only on the thread of a
    /// <see cref="ThreadObject"/>, so that handlers may touch the scene.
    /// </summary>
    public static event Action<Vector3, Vector3, Vector4>? DiagnosticLine;

    /// <summary>Wraps an angle into (-180, 180].</summary>
    public static float NormalizeAngle(float degrees) => Maths.SignedDegrees(degrees);

    public static float GetTriangleArea(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(b - a, c - a).Length() / 2;

    /// <summary>The twist about the arm's X axis that best aligns the arm with the wrist, in steps of 3.6 degrees.</summary>
    public static float GetArmWristAngle(Vector3 armPos, Quaternion armRot, Vector3 wristPos, Quaternion wristRot)
    {
        var drawLine = ThreadObject.IsStageThread() ? DiagnosticLine : null;
        var target = AtWrist(-Vector3.UnitY);
        var best = 180f;
        for (var i = 0; i < Samples; i++)
        {
            var degrees = i * 360f / Samples;
            if (!(Vector3.Distance(Candidate(degrees), target) < Vector3.Distance(Candidate(best), target))) continue;
            best = degrees;
            drawLine?.Invoke(armPos, Candidate(best), Cyan);
        }
        if (drawLine != null)
        {
            drawLine(armPos, AtArm(Vector3.UnitX), Red);
            drawLine(armPos, AtArm(Vector3.UnitY), Green);
            drawLine(armPos, AtArm(Vector3.UnitZ), Blue);
            drawLine(armPos, AtArm(-Vector3.UnitY), Vector4.One);
            drawLine(wristPos, AtWrist(-Vector3.UnitX), Red);
            drawLine(wristPos, target, Green);
            drawLine(Candidate(best), target, Yellow);
        }
        return best - 180;

        Vector3 AtArm(Vector3 direction) => armPos + Vector3.Transform(direction * Radius, armRot);
        Vector3 AtWrist(Vector3 direction) => wristPos + Vector3.Transform(direction * Radius, wristRot);
        Vector3 Candidate(float degrees) => AtArm(new(0, MathF.Cos(degrees * Maths.Radians), MathF.Sin(degrees * Maths.Radians)));
    }
}
