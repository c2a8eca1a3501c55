using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws <see cref="ToonOutline"/>.</summary>
static class Outlines
{
    const float Widest = 0.05f;   // of the picture's height

    public static bool Wanted => Drawing.Volumes.Get<ToonOutline>() is { Active: true, Intensity.Value: > 0, Width.Value: > 0 };

    public static RenderTexture Lay(Texture light, Texture? characters)
    {
        var (outline, look) = (Drawing.Volumes.Get<ToonOutline>(), Drawing.Volumes.Get<CharacterLook>());
        var (height, width) = (light.Height, outline.Width.Value * light.Height / 1000);
        var widths = Vector2.Min(width * new Vector2(outline.EnvironmentWidth.Value, outline.CharacterWidth.Value * look.OutlineWidth.Value), new(Widest * height));
        var widest = Math.Max(widths.X, widths.Y);
        // Wide lines look in rings, three pixels apart.
        var rings = "RINGS " + (widest > 1.25f ? (int)MathF.Ceiling(widest / 3) : 0);
        var find = Pass.Of("OutlineFind", widths.X == widths.Y ? rings : rings + ", UNEQUAL");
        find.Set("_Characters", characters ?? Texture.Black);
        find.Set("_Widths", widths);
        find.Set("_Strengths", outline.Intensity.Value * new Vector2(outline.EnvironmentIntensity.Value, outline.CharacterIntensity.Value));
        var tint = ColorSpace.ToLight(outline.Tint.Value);
        find.Set("_EnvironmentTint", tint * ColorSpace.ToLight(outline.EnvironmentTint.Value));
        find.Set("_CharacterTint", tint * ColorSpace.ToLight(outline.CharacterTint.Value) * ColorSpace.ToLight(look.OutlineColor.Value));
        var lines = Pass.Draw(light, light.Width, height, find, Format.Byte);

        var lay = Pass.Of("OutlineLay");
        lay.Set("_Lines", lines);
        var result = Pass.Draw(light, light.Width, height, lay);
        lines.Release();
        return result;
    }
}
