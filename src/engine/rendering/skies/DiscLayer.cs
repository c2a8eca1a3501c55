using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>The sun or the moon itself.</summary>
sealed class DiscLayer(DiscDesign disc, SkyDesign sky) : ISkyLayer
{
    const float HalfEdge = 0.25f;
    readonly Vector3 middle = sky.SunDirection;

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var inside = Blend.Smooth(disc.Size + HalfEdge, disc.Size - HalfEdge, sight.AngleTo(middle));
        if (inside <= 0) return behind;
        var seas = disc.Moon ? 0.8f + 0.5f * Noise.Octaves(sight.Direction * 30, 2) : 1;
        return behind + disc.Color.Light * (disc.Strength * inside * seas);
    }
}
