/*
 * Picks the shader variant of the final pass from the enabled effects and draws the picture
 * through it. Run collects keywords from its arguments, the volume settings and the target's size,
 * takes the matching material from a cache or creates it, and sets the uniforms that those
 * keywords call for before it blits. HasEffects uses the same EffectKeywords, which lets
 * EffectChain tell whether the volumes ask for any per-pixel effect. Both read Grade.Table, which
 * may first have to draw the lookup table.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The final pass: converts linear colour to sRGB and applies the per-pixel effects. There is one shader variant for each combination
/// of enabled effects.
/// </summary>
static class Encoder
{
    /// <summary>
    /// Run uppercases these names and passes them on as shader keywords, so Grain with LargeGrain
    /// becomes "GRAIN, LARGEGRAIN". Renaming a member therefore changes the keyword, and each
    /// member needs a bit of its own.
    /// </summary>
    [Flags]
    enum Keywords
    {
        None = 0,
        Overlay = 1,
        Stretch = 2,
        AnimeLight = 4,
        Glow = 8,
        Vignette = 16,
        Grade = 32,
        Grain = 64,
        Draft = 128,
        Lines = 256,
        LargeGrain = 512,
    }

    /// <summary>The usual window's. In more rows the grains are larger, or an exported picture would be smoother than the view.</summary>
    const float RowsWithFineGrain = 800;

    static readonly Dictionary<Keywords, Material> passes = [];

    /// <summary>Whether any effect that needs no blur is switched on.</summary>
    public static bool HasEffects => EffectKeywords() != Keywords.None;

    /// <summary>Draws a part of the target, which is given in whole pixels.</summary>
    public static void Run(Texture color, Texture? lines, Texture? glow, Texture? overlay, RenderTexture to, Rect area, bool effects,
        bool draft)
    {
        // Without effects only those of the volumes are dropped; an overlay, glow or lines passed
        // in are still drawn.
        var keywords = effects ? EffectKeywords() : Keywords.None;
        if (overlay != null) keywords |= Keywords.Overlay;
        if (glow != null) keywords |= Keywords.Glow;
        if (lines != null) keywords |= Keywords.Lines;
        if (color.Width != to.Width || color.Height != to.Height) keywords |= Keywords.Stretch;
        if (draft) keywords |= Keywords.Draft;
        // 1600 rows give 2; at 800 rows or fewer the ratio is at most 1 and the plain grain
        // variant is kept.
        var grainPixels = to.Height / RowsWithFineGrain;
        if ((keywords & Keywords.Grain) != 0 && grainPixels > 1) keywords |= Keywords.LargeGrain;
        var volumes = Drawing.Volumes;
        if (!passes.TryGetValue(keywords, out var pass))
            passes[keywords] = pass = Pass.Of("Encode", keywords == 0 ? "" : keywords.ToString().ToUpperInvariant());

        pass.Set("_Overlay", overlay);
        if (lines != null) pass.Set("_Lines", lines);
        if ((keywords & Keywords.Glow) != 0) SetBloom(pass, glow, volumes.Get<Bloom>());
        if ((keywords & Keywords.AnimeLight) != 0) SetAnimeLight(pass, volumes.Get<AnimeLight>());
        if ((keywords & Keywords.Vignette) != 0) SetVignette(pass, volumes.Get<Vignette>(), (float)to.Width / to.Height);
        if ((keywords & Keywords.Grain) != 0) pass.Set("_Grain", volumes.Get<FilmGrain>().Intensity.Value);
        if ((keywords & Keywords.LargeGrain) != 0) pass.Set("_GrainPixels", grainPixels);
        if ((keywords & Keywords.Grade) != 0) pass.Set("_Grade", Grade.Table);
        Blitter.Run(color, to, pass, area);
    }

    static Keywords EffectKeywords()
    {
        var volumes = Drawing.Volumes;
        var keywords = Keywords.None;
        if (volumes.Get<AnimeLight>().Intensity.Value > 0) keywords |= Keywords.AnimeLight;
        if (volumes.Get<Vignette>().Intensity.Value > 0) keywords |= Keywords.Vignette;
        if (Grade.Table != null) keywords |= Keywords.Grade;
        if (volumes.Get<FilmGrain>().Intensity.Value > 0) keywords |= Keywords.Grain;
        return keywords;
    }

    static void SetBloom(Material pass, Texture? glow, Bloom effect)
    {
        pass.Set("_Glow", glow);
        // Because of the factor 2, an intensity of 0.5 leaves the linear tint as it is.
        pass.Set("_GlowTint", new Vector4(ColorSpace.ToLinear(effect.Tint.Value) * (2 * effect.Intensity.Value), 0));
    }

    static void SetAnimeLight(Material pass, AnimeLight effect)
    {
        const float MinHeight = 1e-4f;
        var intensity = effect.Intensity.Value;
        pass.Set("_TopLight", new Vector4(ColorSpace.ToLinear(effect.TopTint.Value), intensity * effect.TopIntensity.Value));
        // The minimum keeps X below 1 and Y above 0 even when a height is 0. A top height of 0.25
        // gives X = 0.75.
        pass.Set("_Heights", new Vector4(1 - Math.Max(effect.TopHeight.Value, MinHeight), Math.Max(effect.BottomHeight.Value, MinHeight),
            intensity * effect.BottomIntensity.Value, effect.TopDesaturate.Value));
    }

    static void SetVignette(Material pass, Vignette effect, float aspect)
    {
        // The root keeps the vector as long as (1, 1), so rounding changes the shape but not the
        // distance to the corners of a centred vignette. An aspect of 2 gives about (1.26, 0.63),
        // and 1.6 + 0.4 = 2.
        var circle = effect.Rounded.Value ? new Vector2(aspect, 1) * MathF.Sqrt(2 / (aspect * aspect + 1)) : Vector2.One;
        pass.Set("_VignetteColor",
            new Vector4(Vector3.SquareRoot(ColorSpace.ToLinear(effect.Color.Value)), 2 / (0.3f + 0.7f * effect.Smoothness.Value)));
        pass.Set("_VignetteTransform", new Vector4(effect.Center.Value, 2 * circle.X, 2 * circle.Y));
        pass.Set("_VignetteScale", MathF.Sqrt(effect.Intensity.Value / 2) / 0.75f);
    }
}
