using System.Numerics;

namespace Tovix.Platform;

/// <summary>Renders <see cref="ToonOutline"/>.</summary>
static class Outlines
{
    const float MaxWidth = 0.05f;   // as a fraction of the image height
    const int TileSize = 8;         // the one in marks.glsl
    const float Swell = 1.4f;       // the one in OutlineFind.glsl

    public static bool IsEnabled => Drawing.Volumes.Get<ToonOutline>() is { Active: true, Intensity.Value: > 0, Width.Value: > 0 };

    /// <summary>Finds the lines in the current strip of a picture, for <see cref="Encoder"/> or <see cref="Compose"/> to draw.</summary>
    /// <param name="focus">The blur that will follow, if any.</param>
    /// <param name="lineBlur">Receives how blurred each line will be, which is as much as the surface to which it belongs.</param>
    public static void Find(CameraBuffers scene, RenderTexture lines, DepthOfField? focus, RenderTexture? lineBlur)
    {
        var outline = Drawing.Volumes.Get<ToonOutline>();
        var look = Drawing.Volumes.Get<CharacterLook>();
        var height = scene.Height;
        var widths = WidthsPx(height);
        var widest = Math.Max(widths.X, widths.Y);
        var tiles = FindTiles(scene, Swell * widest);
        var find = focus == null ? PassFor("OutlineFind", scene) : PassFor("OutlineFind", scene, "FOCUS, SAMPLES 1", "FOCUS, SAMPLES 4");
        if (focus != null) Focus.SetLens(find, focus, height);
        find.Set("_Tiles", tiles);
        find.Set("_Rings", RingCount(scene.Samples == 1 ? widest : 2 * Swell * widest));
        find.Set("_Widths", widths);
        find.Set("_Strengths", outline.Intensity.Value * new Vector2(outline.EnvironmentIntensity.Value, outline.CharacterIntensity.Value));
        var tint = ColorSpace.ToLinear(outline.Tint.Value);
        find.Set("_EnvironmentTint", tint * ColorSpace.ToLinear(outline.EnvironmentTint.Value));
        find.Set("_CharacterTint", tint * ColorSpace.ToLinear(outline.CharacterTint.Value) * ColorSpace.ToLinear(look.OutlineColor.Value));
        Blitter.RunTiles(scene.Scene, lines, find, tiles.Width * tiles.Height, scene.Strip, lineBlur);
        tiles.Release();
    }

    // Wide outlines search in concentric rings, one of them where the line ends.
    static int RingCount(float widthInSamples) => widthInSamples switch
    {
        <= 1.25f => 0,
        <= 3 => 1,
        _ => 2 * (int)MathF.Ceiling(widthInSamples / 22),
    };

    // Most of a picture has no lines, and looking for them takes long.
    static RenderTexture FindTiles(CameraBuffers scene, float widthPx)
    {
        var reach = (int)MathF.Ceiling(widthPx / TileSize);
        var (width, height) = ((scene.Width + TileSize - 1) / TileSize, (scene.Height + TileSize - 1) / TileSize);
        var uneven = RenderTexture.TakeScratch(width, height, Format.Byte);
        Blitter.Run(scene.Scene, uneven, PassFor("OutlineTiles", scene), TilesAround(scene.Strip, reach, uneven));
        var tiles = RenderTexture.TakeScratch(width, height, Format.Byte);
        var spread = PassFor("OutlineTiles", scene, "SPREAD, SAMPLES 1", "SPREAD, SAMPLES 4");
        spread.Set("_Reach", reach);
        Blitter.Run(uneven, tiles, spread, TilesAround(scene.Strip, 0, tiles));
        uneven.Release();
        return tiles;
    }

    static Rect TilesAround(Rect strip, int reach, RenderTexture tiles)
    {
        var bottom = MathF.Floor(strip.Min.Y / TileSize) - reach;
        var top = MathF.Ceiling(strip.Max.Y / TileSize) + reach;
        return Rect.Between(new(0, Math.Max(bottom, 0)), new(tiles.Width, Math.Min(top, tiles.Height)));
    }

    /// <summary>Returns how far from a pixel the samples have an effect on it.</summary>
    public static int SampleReachPx(int height)
    {
        var widths = WidthsPx(height);
        return (int)MathF.Ceiling(2 * Swell * Math.Max(widths.X, widths.Y)) + 3 * TileSize;
    }

    // For the environment and for characters.
    static Vector2 WidthsPx(int height) => height * Widths;

    /// <summary>The width of the outlines of characters, as a part of the picture's height.</summary>
    public static float CharacterWidth => Widths.Y;

    static Vector2 Widths
    {
        get
        {
            var outline = Drawing.Volumes.Get<ToonOutline>();
            var scales = new Vector2(outline.EnvironmentWidth.Value,
                outline.CharacterWidth.Value * Drawing.Volumes.Get<CharacterLook>().OutlineWidth.Value);
            return Vector2.Min(outline.Width.Value / 1000 * scales, new(MaxWidth));
        }
    }

    public static RenderTexture Compose(Texture color, Texture lines)
    {
        var composite = Pass.Of("OutlineComposite");
        composite.Set("_Lines", lines);
        return Pass.Draw(color, color.Width, color.Height, composite);
    }

    static Material PassFor(string name, CameraBuffers scene, string forOneSample = "SAMPLES 1", string forFour = "SAMPLES 4")
    {
        var pass = Pass.Of(name, scene.Samples == 1 ? forOneSample : forFour);
        pass.Set("_DepthSamples", scene.DepthSamples);
        pass.Set("_MarkSamples", scene.MarkSamples);
        pass.Set("_FirstRow", scene.FirstRow);
        pass.Set("_Marks", scene.Marks);
        return pass;
    }
}
