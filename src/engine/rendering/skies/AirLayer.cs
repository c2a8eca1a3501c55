using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>The clear sky: colours by elevation, others on the sun's side, and the glow around the sun.</summary>
sealed class AirLayer(SkyDesign sky) : ISkyLayer
{
    const int StepsPerDegree = 2;

    readonly Vector3[] away = Ramp(sky.Colors);
    readonly Vector3[] toward = Ramp(sky.SunSide ?? sky.Colors);
    readonly Vector3 sun = sky.SunDirection;
    readonly Vector3 sunFlat = Vector3.Normalize(sky.SunDirection with { Y = 0 });
    readonly DiscDesign? disc = sky.Disc;

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var at = (sight.Elevation + 90) * StepsPerDegree;
        var i = Math.Clamp((int)at, 0, away.Length - 2);
        var color = Vector3.Lerp(
            Vector3.Lerp(away[i], away[i + 1], at - i),
            Vector3.Lerp(toward[i], toward[i + 1], at - i), SunSide(sight.Direction));
        var light = ColorSpace.ToLight(color);
        return disc == null ? light : light + Glow(disc, sight.AngleTo(sun));
    }

    /// <summary>1 toward the sun, 0 away from it, one half at the zenith, where there are no sides.</summary>
    [MethodImpl(Hot)]
    float SunSide(Vector3 direction)
    {
        var flat = direction with { Y = 0 };
        var length = flat.Length();
        if (length < 1e-4f) return 0.5f;
        var facing = Vector3.Dot(flat / length, sunFlat) * MathF.Min(1, length * 1.4f);
        return Blend.Smooth(-1, 1, facing);
    }

    [MethodImpl(Hot)]
    static Vector3 Glow(DiscDesign disc, float angle) => disc.Glow.Light *
        (disc.GlowStrength * (0.7f * MathF.Exp(-angle / disc.GlowSize) + 0.3f * MathF.Exp(-4 * angle / disc.GlowSize)));

    static Vector3[] Ramp(ColorStop[] stops)
    {
        var ramp = new Vector3[180 * StepsPerDegree + 1];
        for (var i = 0; i < ramp.Length; i++) ramp[i] = Between(stops, (float)i / StepsPerDegree - 90);
        for (var round = 0; round < 3; round++) ramp = Blurred(ramp);   // else each stop shows as a line
        return ramp;
    }

    static Vector3 Between(ColorStop[] stops, float elevation)
    {
        var above = Array.FindIndex(stops, s => s.At > elevation);
        if (above == 0) return stops[0].Color.Display;
        if (above < 0) return stops[^1].Color.Display;
        var (a, b) = (stops[above - 1], stops[above]);
        return Vector3.Lerp(a.Color.Display, b.Color.Display, (elevation - a.At) / (b.At - a.At));
    }

    static Vector3[] Blurred(Vector3[] ramp)
    {
        const int Reach = 4;
        var blurred = new Vector3[ramp.Length];
        for (var i = 0; i < ramp.Length; i++)
        {
            for (var k = -Reach; k <= Reach; k++) blurred[i] += ramp[Math.Clamp(i + k, 0, ramp.Length - 1)];
            blurred[i] /= 2 * Reach + 1;
        }
        return blurred;
    }
}
