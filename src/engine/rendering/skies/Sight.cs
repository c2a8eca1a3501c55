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

/// <summary>One thing in the sky. Layers lie behind each other, and each is handed the light of those behind it.</summary>
interface ISkyLayer
{
    Vector3 Over(Vector3 behind, in Sight sight);

    /// <summary>The elevation above which it is nowhere seen.</summary>
    float Top => 90;
}

static class Speed
{
    /// <summary>
    /// For all that runs a million times a sky: compiled in full at once. The runtime would otherwise begin with slow code, and the
    /// first sky, which everybody waits for, would be done before the fast code is there.
    /// </summary>
    public const MethodImplOptions Hot = MethodImplOptions.AggressiveOptimization;
}

static class Blend
{
    /// <summary>0 at <paramref name="from"/>, 1 at <paramref name="to"/>, smooth between; <paramref name="to"/> may be the lower one.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Smooth(float from, float to, float x)
    {
        var t = Math.Clamp((x - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }
}
