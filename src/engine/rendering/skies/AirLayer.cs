/*
 * Colors a view ray from two tables made once, at construction, so that each ray costs only a few
 * blends. Composite looks up the ray's elevation in both, mixes them by how far the ray faces the
 * sun, and only then converts to linear light, where the glow is added. It ignores the color
 * behind it, so anything composited earlier is covered.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The clear sky: a gradient by elevation, a second gradient on the sun's side, and the sun's glow.</summary>
sealed class AirLayer(SkyDesign sky) : ISkyLayer
{
    const int StepsPerDegree = 2;

    readonly Vector3[] awayFromSun = Ramp(sky.Colors);
    readonly Vector3[] towardSun = Ramp(sky.SunSide ?? sky.Colors);
    readonly Vector3 sun = sky.SunDirection;
    readonly Vector3 sunHorizontal = Vector3.Normalize(sky.SunDirection with { Y = 0 });
    readonly DiscDesign? disc = sky.Disc;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        // An elevation of 10.25 gives position 200.5, halfway between entries 200 and 201. The
        // index stops one short of the last entry, so that i + 1 exists even at 90 degrees.
        var position = (ray.Elevation + 90) * StepsPerDegree;
        var i = Math.Clamp((int)position, 0, awayFromSun.Length - 2);
        var color = Vector3.Lerp(
            Vector3.Lerp(awayFromSun[i], awayFromSun[i + 1], position - i),
            Vector3.Lerp(towardSun[i], towardSun[i + 1], position - i), SunSide(ray.Direction));
        var light = ColorSpace.ToLinear(color);
        return disc == null ? light : light + Glow(disc, ray.AngleTo(sun));
    }

    /// <summary>Blend weight of the sun-side gradient: 1 toward the sun, 0 away from it and 0.5 at the zenith.</summary>
    [MethodImpl(Hot)]
    float SunSide(Vector3 direction)
    {
        var horizontal = direction with { Y = 0 };
        var length = horizontal.Length();
        if (length < 1e-4f) return 0.5f;
        // The length is the cosine of the elevation, so the sides differ fully up to about 44
        // degrees and merge above that.
        var facing = Vector3.Dot(horizontal / length, sunHorizontal) * MathF.Min(1, length * 1.4f);
        return Maths.SmoothStep(-1, 1, facing);
    }

    [MethodImpl(Hot)]
    static Vector3 Glow(DiscDesign disc, float angle) => disc.Glow.Linear *
        (disc.GlowStrength * (0.7f * MathF.Exp(-angle / disc.GlowSize) + 0.3f * MathF.Exp(-4 * angle / disc.GlowSize)));

    /// <summary>
    /// Entry i holds elevation i / 2 - 90, which makes 361 entries. Three blurs of 2 degrees each
    /// way spread a stop's color by up to 6 degrees.
    /// </summary>
    static Vector3[] Ramp(ColorStop[] stops)
    {
        var ramp = new Vector3[180 * StepsPerDegree + 1];
        for (var i = 0; i < ramp.Length; i++) ramp[i] = Interpolate(stops, (float)i / StepsPerDegree - 90);
        for (var pass = 0; pass < 3; pass++) ramp = Blurred(ramp);   // without the blur each stop shows as a line
        return ramp;
    }

    /// <summary>
    /// Needs at least one stop, in ascending order. Elevations beyond the ends take the end colors.
    /// In between, a.At &lt;= elevation &lt; b.At, so the divisor is positive even if stops share
    /// an elevation.
    /// </summary>
    static Vector3 Interpolate(ColorStop[] stops, float elevation)
    {
        var above = Array.FindIndex(stops, s => s.At > elevation);
        if (above == 0) return stops[0].Color.Display;
        if (above < 0) return stops[^1].Color.Display;
        var a = stops[above - 1];
        var b = stops[above];
        return Vector3.Lerp(a.Color.Display, b.Color.Display, (elevation - a.At) / (b.At - a.At));
    }

    static Vector3[] Blurred(Vector3[] ramp)
    {
        const int Radius = 4;
        var blurred = new Vector3[ramp.Length];
        for (var i = 0; i < ramp.Length; i++)
        {
            // Repeats the end entries past the ends, so the sum has nine terms everywhere.
            for (var k = -Radius; k <= Radius; k++) blurred[i] += ramp[Math.Clamp(i + k, 0, ramp.Length - 1)];
            blurred[i] /= 2 * Radius + 1;
        }
        return blurred;
    }
}
