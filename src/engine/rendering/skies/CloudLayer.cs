using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>Clouds of one kind, lit from the sun's side.</summary>
sealed class CloudLayer(CloudDesign cloud, SkyDesign sky) : ISkyLayer
{
    readonly bool heap = cloud.Kind == "heap";
    readonly Vector3 offset = new Vector3(13.7f, 5.3f, 9.1f) * cloud.Seed;
    readonly Vector3 sun = sky.SunDirection;
    readonly DiscDesign? disc = sky.Disc;

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var shown = Band(sight.Elevation) * cloud.Opacity;
        if (shown <= 0) return behind;
        var density = Density(sight.Direction, 5);
        var limit = 1 - cloud.Cover;
        if (heap) limit += 0.3f * Blend.Smooth(cloud.Low, cloud.High, sight.Elevation);   // fewer toward the zenith
        var amount = shown * Blend.Smooth(limit, limit + cloud.Soft, density);
        if (amount <= 0) return behind;
        var color = ColorSpace.ToLight(Vector3.Lerp(cloud.Shade.Display, cloud.Light.Display, Lit(sight, density, limit)));
        return Vector3.Lerp(behind, color + Rim(sight.Direction, amount), amount);
    }

    /// <summary>They end softly above the horizon and below their upper border.</summary>
    float Band(float elevation) =>
        Blend.Smooth(cloud.Low - 3, cloud.Low + (heap ? 2 : 9), elevation) * Blend.Smooth(cloud.High + 14, cloud.High, elevation);

    [MethodImpl(Hot)]
    float Density(Vector3 direction, int octaves)
    {
        var p = offset + cloud.Scale * (heap
            ? direction with { Y = direction.Y * 1.7f }
            : new Vector3(direction.X, 0, direction.Z) / (MathF.Max(direction.Y, 0) + 0.12f));
        var bend = 0.35f * Noise.At(p * 0.7f + new Vector3(31, 7, 3));
        return 0.5f + 0.5f * Noise.Octaves(p + new Vector3(bend, bend * 0.5f, -bend), octaves);
    }

    /// <summary>Bright where the cloud is thinner a step toward the sun.</summary>
    [MethodImpl(Hot)]
    float Lit(in Sight sight, float density, float limit)
    {
        var towardSun = Vector3.Normalize(sight.Direction + (sun + new Vector3(0, 0.5f, 0)) * (heap ? 0.07f : 0.1f));
        var lit = Math.Clamp(0.55f + 2.6f * (density - Density(towardSun, 3)), 0, 1);
        lit = heap
            ? lit * 0.75f + 0.35f * Blend.Smooth(cloud.Low, cloud.Low + 14, sight.Elevation)
            : lit - 0.35f * Blend.Smooth(limit + cloud.Soft * 0.6f, limit + cloud.Soft * 2.5f, density);   // thick is dark
        return Math.Clamp(lit, 0, 1);
    }

    /// <summary>Thin edges near the sun take its glow.</summary>
    [MethodImpl(Hot)]
    Vector3 Rim(Vector3 direction, float amount)
    {
        if (disc == null) return default;
        var near = MathF.Pow(MathF.Max(0, Vector3.Dot(direction, sun)), 6);
        return disc.Glow.Light * (disc.GlowStrength * 0.8f * near * (1 - amount * 0.6f));
    }
}
