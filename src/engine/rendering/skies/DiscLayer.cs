/*
 * Adds a soft-edged disc to the sky behind it. Being added, not blended, the moon's darker patches
 * never fall below the sky's own brightness.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The disc of the sun or the moon.</summary>
sealed class DiscLayer(DiscDesign disc, SkyDesign sky) : ISkyLayer
{
    readonly float halfEdgeDegrees = disc.Moon ? 0.03f : 0.25f;
    readonly Vector3 center = sky.SunDirection;

    public float Top => disc.Elevation + disc.Size + 1;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        if (ray.Elevation < disc.Elevation - disc.Size - 1) return behind;
        // The limits run from high to low, giving 1 inside and 0 outside; Size is thus a radius in
        // degrees.
        var inside = Maths.SmoothStep(disc.Size + halfEdgeDegrees, disc.Size - halfEdgeDegrees, ray.AngleTo(center));
        if (inside <= 0) return behind;
        var moonShading = disc.Moon ? 0.6f + 0.4f * Maths.SmoothStep(-0.3f, 0.2f, Noise.Octaves(ray.Direction * 30, 5)) : 1;
        return behind + disc.Color.Linear * (disc.Strength * inside * moonShading);
    }
}
