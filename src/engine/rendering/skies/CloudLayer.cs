/*
 * Lays one cloud layer over the color behind a ray. Composite turns noise into an opacity by
 * comparing it with a threshold set by the cover, then mixes shade and light colors by a second
 * noise sample taken toward the sun. The elevation fade is tested first, so rays outside the
 * layer's band skip the costly noise.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>One layer of clouds, lit from the direction of the sun.</summary>
sealed class CloudLayer(CloudDesign cloud, SkyDesign sky) : ISkyLayer
{
    readonly bool isCumulus = cloud.Kind == "heap";
    /// <summary>
    /// Moves each seed to another part of the noise, so layers with different seeds don't repeat
    /// each other.
    /// </summary>
    readonly Vector3 offset = new Vector3(13.7f, 5.3f, 9.1f) * cloud.Seed;
    readonly Vector3 sun = sky.SunDirection;
    readonly DiscDesign? disc = sky.Disc;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        var opacity = ElevationFade(ray.Elevation) * cloud.Opacity;
        if (opacity <= 0) return behind;
        var density = Density(ray.Direction, 5);
        var threshold = 1 - cloud.Cover;
        if (isCumulus) threshold += 0.3f * Maths.SmoothStep(cloud.Low, cloud.High, ray.Elevation);   // fewer clouds toward the zenith
        // With a cover of 0.4, clouds begin at density 0.6 and reach full opacity at 0.6 plus
        // Soft.
        var amount = opacity * Maths.SmoothStep(threshold, threshold + cloud.Soft, density);
        if (amount <= 0) return behind;
        var color = ColorSpace.ToLinear(Vector3.Lerp(cloud.Shade.Display, cloud.Light.Display, Lighting(ray, density, threshold)));
        return Vector3.Lerp(behind, color + Rim(ray.Direction, amount), amount);
    }

    /// <summary>Fades the clouds out at their lower and upper elevation limits.</summary>
    float ElevationFade(float elevation) =>
        Maths.SmoothStep(cloud.Low - 3, cloud.Low + (isCumulus ? 2 : 9), elevation)
        * Maths.SmoothStep(cloud.High + 14, cloud.High, elevation);

    /// <summary>
    /// Heaps are sampled on the sphere, squeezed vertically. Other clouds lie on a flat plane, so
    /// they crowd together toward the horizon; the 0.12 keeps the division finite there.
    /// </summary>
    [MethodImpl(Hot)]
    float Density(Vector3 direction, int octaves)
    {
        var p = offset + cloud.Scale * (isCumulus
            ? direction with { Y = direction.Y * 1.7f }
            : new Vector3(direction.X, 0, direction.Z) / (MathF.Max(direction.Y, 0) + 0.12f));
        var warp = 0.35f * Noise.At(p * 0.7f + new Vector3(31, 7, 3));
        return 0.5f + 0.5f * Noise.Octaves(p + new Vector3(warp, warp * 0.5f, -warp), octaves);
    }

    /// <summary>Approximates lighting: a cloud is brighter where its density falls in the direction of the sun.</summary>
    [MethodImpl(Hot)]
    float Lighting(in ViewRay ray, float density, float threshold)
    {
        // The raised sun lets light come partly from above even when the sun is low.
        var towardSun = Vector3.Normalize(ray.Direction + (sun + new Vector3(0, 0.5f, 0)) * (isCumulus ? 0.07f : 0.1f));
        // Equal densities give 0.55; a drop of 0.1 toward the sun gives 0.81.
        var lit = Math.Clamp(0.55f + 2.6f * (density - Density(towardSun, 3)), 0, 1);
        lit = isCumulus
            ? lit * 0.75f + 0.35f * Maths.SmoothStep(cloud.Low, cloud.Low + 14, ray.Elevation)
            : lit - 0.35f * Maths.SmoothStep(threshold + cloud.Soft * 0.6f, threshold + cloud.Soft * 2.5f, density);   // dense is dark
        return Math.Clamp(lit, 0, 1);
    }

    /// <summary>Adds the sun's glow to thin cloud edges near it.</summary>
    [MethodImpl(Hot)]
    Vector3 Rim(Vector3 direction, float amount)
    {
        if (disc == null) return default;
        // Without the lower limit of 0, the even power would make an equal glow opposite the sun.
        var sunProximity = MathF.Pow(MathF.Max(0, Vector3.Dot(direction, sun)), 6);
        return disc.Glow.Linear * (disc.GlowStrength * 0.8f * sunProximity * (1 - amount * 0.6f));
    }
}
