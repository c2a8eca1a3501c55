using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace Tovix3.Skies;

/// <summary>A direction that is looked into, with its angles in degrees: every layer needs one or the other.</summary>
readonly record struct Sight(float Azimuth, float Elevation, Vector3 Direction)
{
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Sight Toward(float azimuth, float elevation)
    {
        var (sinA, cosA) = MathF.SinCos(azimuth * Maths.Radians);
        var (sinE, cosE) = MathF.SinCos(elevation * Maths.Radians);
        return new(azimuth, elevation, new(sinA * cosE, sinE, cosA * cosE));
    }

    /// <summary>Degrees to another direction.</summary>
    public float AngleTo(Vector3 other) => MathF.Acos(Math.Clamp(Vector3.Dot(Direction, other), -1, 1)) * Maths.Degrees;
}
