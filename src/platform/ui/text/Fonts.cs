using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Finds the typefaces for Chinese and Latin text and picks one for each character.</summary>
static class Fonts
{
    /// <summary>The advance is a fraction of the font size.</summary>
    public readonly record struct Glyph(SKTypeface Face, ushort Id, float Advance);

    // Looked up by family name, because the system's per-character fallback picks Japanese glyph forms.
    static readonly string[] han =
        ["Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei UI", "PingFang SC", "WenQuanYi Micro Hei", "Droid Sans Fallback"];
    static readonly string[] latin = ["Noto Sans", "DejaVu Sans", "Arial"];

    static readonly Lock gate = new();   // The typefaces are loaded on a background thread at startup.
    static readonly Dictionary<int, Glyph> glyphs = [];
    static readonly Dictionary<(SKTypeface, float), SKFont> fonts = [];
    static SKTypeface[]? faces;

    public static void Load() => Of('光');

    static SKTypeface[] Find()
    {
        var chinese = First(han);
        var western = First(latin);
        if (chinese == null)
            Log.Error("No font with Chinese characters was found: install the package fonts-noto-cjk");
        // The last Chinese fallback lacks many Latin letters, so with it the Latin typeface is tried first below U+2000.
        LatinFirst = chinese == null || chinese.FamilyName == han[^1];
        return [.. new[] { chinese, western, SKTypeface.Default }.OfType<SKTypeface>()];
    }

    static bool LatinFirst { get; set; }

    static SKTypeface? First(string[] families)
    {
        foreach (var family in families)
        {
            var face = SKFontManager.Default.MatchFamily(family, SKFontStyle.Normal);
            if (face?.FamilyName.Equals(family, StringComparison.OrdinalIgnoreCase) == true) return face;
        }
        return null;
    }

    public static Glyph Of(int rune)
    {
        lock (gate)
        {
            if (glyphs.TryGetValue(rune, out var glyph)) return glyph;
            return glyphs[rune] = FindGlyph(rune);
        }
    }

    static Glyph FindGlyph(int rune)
    {
        faces ??= Find();
        if (LatinFirst && rune < 0x2000 && faces.Length > 1 && Try(faces[1], rune) is { } early) return early;
        foreach (var face in faces)
            if (Try(face, rune) is { } found) return found;
        if (SKFontManager.Default.MatchCharacter(rune) is { } other && Try(other, rune) is { } rare) return rare;
        return new(faces[0], 0, 1);
    }

    static Glyph? Try(SKTypeface face, int rune)
    {
        using var font = new SKFont(face, 1000);
        var id = font.GetGlyph(rune);
        return id == 0 ? null : new(face, id, font.MeasureText([id]) / 1000);
    }

    public static SKFont Sized(SKTypeface face, float size)
    {
        if (fonts.TryGetValue((face, size), out var font)) return font;
        // No LCD antialiasing: it does not work on a transparent layer.
        return fonts[(face, size)] = new(face, size)
        {
            Subpixel = true,
            Hinting = SKFontHinting.Slight,
            Edging = SKFontEdging.Antialias,
            LinearMetrics = true,
        };
    }
}
