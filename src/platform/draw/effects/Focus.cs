using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Draws <see cref="DepthOfField"/>.</summary>
static class Focus
{
    const int Points = 96;
    const float SensorMetres = 0.024f, Widest = 1 / 40f, GoldenAngle = 2.39996f;

    [InlineArray(Points)] struct Aperture { Vector4 first; }

    static readonly UniformBlock<Aperture> aperture = new(2);

    public static RenderTexture Lay(Texture light, DepthOfField effect)
    {
        aperture.Set(Opening(effect.Blades.Value, effect.Curvature.Value, effect.Rotation.Value));
        var (width, height) = (light.Width, light.Height);
        var (distance, length) = (effect.FocusDistance.Value, effect.FocalLength.Value / 1000);
        var growth = length * length / (effect.Aperture.Value * Math.Max(distance - length, 0.01f)) / SensorMetres * height / 2;
        var lens = new Vector3(distance, growth, height * Widest);

        var halve = Pass.Of("FocusHalf");
        halve.Set("_Focus", lens);
        var small = Pass.Draw(light, (width + 1) / 2, (height + 1) / 2, halve);
        var tiles = Pass.Draw(small, (small.Width + 7) / 8, (small.Height + 7) / 8, Pass.Of("FocusTiles"));
        var around = Pass.Draw(tiles, tiles.Width, tiles.Height, Pass.Of("FocusTiles", "SPREAD"));

        var gather = Pass.Of("FocusGather");
        gather.Set("_Tiles", around);
        var blurred = Pass.Draw(small, small.Width, small.Height, gather);

        var mix = Pass.Of("FocusMix");
        mix.Set("_Focus", lens);
        mix.Set("_Blurred", blurred);
        var result = Pass.Draw(light, width, height, mix);
        foreach (var used in (ReadOnlySpan<RenderTexture>)[small, tiles, around, blurred]) used.Release();
        return result;
    }

    // A spiral over the opening. Each of four neighbouring pixels takes every fourth point.
    static Aperture Opening(int blades, float curvature, float degrees)
    {
        var points = new Aperture();
        var side = MathF.Tau / blades;
        for (var j = 0; j < Points; j++)
        {
            var (angle, away) = (GoldenAngle * j, MathF.Sqrt((j + 0.5f) / Points));
            var fromMiddle = (angle % side) - side / 2;
            var edge = float.Lerp(MathF.Cos(side / 2) / MathF.Cos(fromMiddle), 1, curvature);
            var (sin, cos) = MathF.SinCos(angle + degrees * Maths.Radians);
            points[j] = new(cos * away * edge, sin * away * edge, away, 0);
        }
        return points;
    }
}
