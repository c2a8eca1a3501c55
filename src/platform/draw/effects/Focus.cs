using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Renders <see cref="DepthOfField"/>.</summary>
static class Focus
{
    const int SampleCount = 24;   // must match FocusGather.glsl
    const int PatternCount = 4;
    const float SensorMetres = 0.024f;
    const float MaxRadiusFraction = 1 / 40f;
    /// <summary>
    /// The blurred image has at most this many rows. In more, the samples would lie too far apart, and an exported picture would be
    /// sharper than the view.
    /// </summary>
    const int MaxRows = 450;
    const float GoldenAngle = 2.39996f;
    const float PatternAngle = 1.74f;   // spreads the samples of all patterns most evenly

    [InlineArray(PatternCount * SampleCount)] struct Aperture { Vector4 first; }

    static readonly UniformBlock<Aperture> aperture = new(2);

    /// <param name="result">May be the same texture as <paramref name="color"/> if <see cref="Gpu.CanDrawInPlace"/>.</param>
    /// <param name="lines">The outlines, if any. Those that are out of focus become a part of the picture.</param>
    /// <param name="lineBlur">How blurred they are; see <see cref="Outlines.Find"/>.</param>
    /// <param name="sharpLines">Receives the others, perhaps in place.</param>
    /// <param name="isOpaque">Otherwise the opacity is blurred, too.</param>
    public static void Apply(Texture color, RenderTexture result, DepthOfField effect, Texture? lines, Texture? lineBlur,
        RenderTexture? sharpLines, bool isOpaque)
    {
        aperture.Set(ApertureSamples(effect.Blades.Value, effect.Curvature.Value, effect.Rotation.Value));
        var height = color.Height;
        var blurred = Blur(PassFor("FocusDownsample"));
        var opacity = isOpaque ? null : Blur(PassFor("FocusDownsample", "OPACITY"));

        var mix = PassFor("FocusMix", isOpaque ? "" : "OPACITY");
        mix.Set("_Blurred", blurred);
        if (!isOpaque) mix.Set("_Opacity", opacity);
        if (color == result) Gpu.Gl.TextureBarrier();
        Blitter.Run(color, result, mix, second: sharpLines);
        blurred.Release();
        opacity?.Release();

        Material PassFor(string name, string keyword = "")
        {
            var pass = Pass.Of(name, (lines != null, keyword != "") switch
            {
                (false, _) => keyword,
                (true, false) => "LINES",
                (true, true) => "LINES, OPACITY",
            });
            SetLens(pass, effect, height);
            if (lines == null) return pass;
            pass.Set("_Lines", lines);
            pass.Set("_LineBlur", lineBlur);
            return pass;
        }

        RenderTexture Blur(Material downsample)
        {
            var step = Step(height);
            var small = Pass.Draw(color, (color.Width + step - 1) / step, (height + step - 1) / step, downsample);
            var tiles = Pass.Draw(small, (small.Width + 7) / 8, (small.Height + 7) / 8, Pass.Of("FocusTiles"));
            var dilatedTiles = Pass.Draw(tiles, tiles.Width, tiles.Height, Pass.Of("FocusTiles", "SPREAD"));
            var gather = Pass.Of("FocusGather");
            gather.Set("_Tiles", dilatedTiles);
            var result = Pass.Draw(small, small.Width, small.Height, gather);
            foreach (var used in (ReadOnlySpan<RenderTexture>)[small, tiles, dilatedTiles]) used.Release();
            return result;
        }
    }

    /// <summary>Lets a pass find out how blurred a surface will be; see <c>focus.glsl</c>.</summary>
    public static void SetLens(Material pass, DepthOfField effect, int height)
    {
        var distance = effect.FocusDistance.Value;
        var focalLength = effect.FocalLength.Value / 1000;
        var radiusScale = focalLength * focalLength / (effect.Aperture.Value * Math.Max(distance - focalLength, 0.01f)) / SensorMetres
            * height / 2;
        pass.Set("_Focus", new Vector4(distance, radiusScale, height * MaxRadiusFraction, Step(height)));
    }

    static int Step(int height) => Math.Max(2, (height + MaxRows - 1) / MaxRows);

    // Sample points on a golden-angle spiral that fills the aperture. Each pixel of a 2x2 block turns it by another angle.
    static Aperture ApertureSamples(int blades, float curvature, float degrees)
    {
        var points = new Aperture();
        var bladeAngle = MathF.Tau / blades;
        for (var j = 0; j < PatternCount * SampleCount; j++)
        {
            var (pattern, i) = Math.DivRem(j, SampleCount);
            var angle = GoldenAngle * i + PatternAngle * pattern;
            var radius = MathF.Sqrt((i + 0.5f) / SampleCount);
            var angleFromEdgeCenter = (angle % bladeAngle) - bladeAngle / 2;
            var edge = float.Lerp(MathF.Cos(bladeAngle / 2) / MathF.Cos(angleFromEdgeCenter), 1, curvature);
            var (sin, cos) = MathF.SinCos(angle + degrees * Maths.Radians);
            points[j] = new(cos * radius * edge, sin * radius * edge, radius, 0);
        }
        return points;
    }
}
