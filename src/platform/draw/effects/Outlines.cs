using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders <see cref="ToonOutline"/>.</summary>
static class Outlines
{
    const float MaxWidth = 0.05f;   // as a fraction of the image height

    static readonly Dictionary<(int Rings, bool IsUnequal, int Samples), string> keywords = [];

    public static bool IsEnabled => Drawing.Volumes.Get<ToonOutline>() is { Active: true, Intensity.Value: > 0, Width.Value: > 0 };

    /// <summary>Finds the lines in the current strip of a picture, for <see cref="Encoder"/> or <see cref="Compose"/> to draw.</summary>
    public static void Find(CameraBuffers buffers, RenderTexture lines)
    {
        var outline = Drawing.Volumes.Get<ToonOutline>();
        var look = Drawing.Volumes.Get<CharacterLook>();
        var height = buffers.Height;
        var widths = WidthsPx(height);
        var widest = Math.Max(widths.X, widths.Y);
        // Wide outlines search in concentric rings, three pixels apart.
        var rings = widest > 1.25f ? (int)MathF.Ceiling(widest / 3) : 0;
        var find = FindPass(rings, isUnequal: widths.X != widths.Y, buffers.Samples);
        if (buffers.DepthSamples is { } depths)
        {
            find.Set("_DepthSamples", depths);
            find.Set("_FirstRow", buffers.FirstRow);
        }
        find.Set("_Characters", buffers.Characters ?? Texture.Black);
        find.Set("_Widths", widths);
        find.Set("_Strengths", outline.Intensity.Value * new Vector2(outline.EnvironmentIntensity.Value, outline.CharacterIntensity.Value));
        var tint = ColorSpace.ToLinear(outline.Tint.Value);
        find.Set("_EnvironmentTint", tint * ColorSpace.ToLinear(outline.EnvironmentTint.Value));
        find.Set("_CharacterTint", tint * ColorSpace.ToLinear(outline.CharacterTint.Value) * ColorSpace.ToLinear(look.OutlineColor.Value));
        Blitter.Run(buffers.Scene, lines, find, buffers.Strip);
    }

    /// <summary>Returns how far the surface may be to which a pixel of a line belongs, to the side or upward.</summary>
    public static float ReachPx(int height)
    {
        var widths = WidthsPx(height);
        return 1.5f * Math.Max(widths.X, widths.Y) + 1;
    }

    // For the environment and for characters.
    static Vector2 WidthsPx(int height)
    {
        var outline = Drawing.Volumes.Get<ToonOutline>();
        var scales = new Vector2(outline.EnvironmentWidth.Value,
            outline.CharacterWidth.Value * Drawing.Volumes.Get<CharacterLook>().OutlineWidth.Value);
        return Vector2.Min(outline.Width.Value * height / 1000 * scales, new(MaxWidth * height));
    }

    /// <param name="focus">The blur that will follow; null if there is none.</param>
    public static RenderTexture Compose(Texture color, Texture lines, DepthOfField? focus)
    {
        var composite = focus == null ? Pass.Of("OutlineComposite") : Focus.PassWithLens("OutlineComposite", focus, color.Height, lines);
        composite.Set("_Lines", lines);
        return Pass.Draw(color, color.Width, color.Height, composite);
    }

    static Material FindPass(int rings, bool isUnequal, int samples)
    {
        if (!keywords.TryGetValue((rings, isUnequal, samples), out var text))
            keywords[(rings, isUnequal, samples)] = text = $"RINGS {rings}, SAMPLES {samples}" + (isUnequal ? ", UNEQUAL" : "");
        return Pass.Of("OutlineFind", text);
    }
}
