using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders <see cref="ToonOutline"/>.</summary>
static class Outlines
{
    const float MaxWidth = 0.05f;   // as a fraction of the image height

    static readonly Dictionary<(int Rings, bool IsUnequal, int Samples), string> keywords = [];

    public static bool IsEnabled => Drawing.Volumes.Get<ToonOutline>() is { Active: true, Intensity.Value: > 0, Width.Value: > 0 };

    /// <summary>Finds the lines of a picture, for <see cref="Encoder"/> or <see cref="Compose"/> to draw.</summary>
    /// <param name="depths">Null if the picture has only one sample in each pixel.</param>
    public static RenderTexture Find(Texture color, Texture? characters, DepthSamples? depths)
    {
        var outline = Drawing.Volumes.Get<ToonOutline>();
        var look = Drawing.Volumes.Get<CharacterLook>();
        var height = color.Height;
        var width = outline.Width.Value * color.Height / 1000;
        var widthScales = new Vector2(outline.EnvironmentWidth.Value, outline.CharacterWidth.Value * look.OutlineWidth.Value);
        var widths = Vector2.Min(width * widthScales, new(MaxWidth * height));
        var widest = Math.Max(widths.X, widths.Y);
        // Wide outlines search in concentric rings, three pixels apart.
        var rings = widest > 1.25f ? (int)MathF.Ceiling(widest / 3) : 0;
        var find = FindPass(rings, isUnequal: widths.X != widths.Y, depths?.Count ?? 1);
        if (depths != null) find.Set("_DepthSamples", depths);
        find.Set("_Characters", characters ?? Texture.Black);
        find.Set("_Widths", widths);
        find.Set("_Strengths", outline.Intensity.Value * new Vector2(outline.EnvironmentIntensity.Value, outline.CharacterIntensity.Value));
        var tint = ColorSpace.ToLinear(outline.Tint.Value);
        find.Set("_EnvironmentTint", tint * ColorSpace.ToLinear(outline.EnvironmentTint.Value));
        find.Set("_CharacterTint", tint * ColorSpace.ToLinear(outline.CharacterTint.Value) * ColorSpace.ToLinear(look.OutlineColor.Value));
        return Pass.Draw(color, color.Width, height, find, Format.Byte);
    }

    public static RenderTexture Compose(Texture color, Texture lines)
    {
        var composite = Pass.Of("OutlineComposite");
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
