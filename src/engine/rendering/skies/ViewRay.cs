using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace Tovix3.Skies;

/// <summary>A view direction, both as a vector and as angles in degrees, because the layers need both forms.</summary>
readonly record struct ViewRay(float Azimuth, float Elevation, Vector3 Direction)
{
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static ViewRay Toward(float azimuth, float elevation)
    {
        var (sinA, cosA) = MathF.SinCos(azimuth * Maths.Radians);
        var (sinE, cosE) = MathF.SinCos(elevation * Maths.Radians);
        return new(azimuth, elevation, new(sinA * cosE, sinE, cosA * cosE));
    }

    /// <summary>The angle to another direction, in degrees.</summary>
    public float AngleTo(Vector3 other) => MathF.Acos(Math.Clamp(Vector3.Dot(Direction, other), -1, 1)) * Maths.Degrees;
}
