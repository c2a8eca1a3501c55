using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The disc of the sun or the moon.</summary>
sealed class DiscLayer(DiscDesign disc, SkyDesign sky) : ISkyLayer
{
    const float HalfEdgeDegrees = 0.25f;
    readonly Vector3 center = sky.SunDirection;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        var inside = Blend.Smooth(disc.Size + HalfEdgeDegrees, disc.Size - HalfEdgeDegrees, ray.AngleTo(center));
        if (inside <= 0) return behind;
        var moonShading = disc.Moon ? 0.8f + 0.5f * Noise.Octaves(ray.Direction * 30, 2) : 1;
        return behind + disc.Color.Linear * (disc.Strength * inside * moonShading);
    }
}
