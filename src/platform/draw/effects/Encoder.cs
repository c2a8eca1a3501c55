using System.Numerics;

namespace Tovix.Platform;

/// <summary>From light to display values, with the effects that need no other pixel. Compiled for what is on.</summary>
static class Encoder
{
    [Flags] enum Words { None = 0, Overlay = 1, Stretch = 2, AnimeLight = 4, Glow = 8, Vignette = 16, Grade = 32, Grain = 64 }

    static readonly Dictionary<Words, Material> passes = [];

    public static void Run(Texture light, Texture? glow, Texture? overlay, RenderTexture to, bool effects)
    {
        var words = (overlay == null ? 0 : Words.Overlay) | (light.Width == to.Width && light.Height == to.Height ? 0 : Words.Stretch);
        var volumes = Drawing.Volumes;
        var grade = effects ? Grade.Table : null;
        if (effects)
        {
            if (volumes.Get<AnimeLight>().Intensity.Value > 0) words |= Words.AnimeLight;
            if (glow != null) words |= Words.Glow;
            if (volumes.Get<Vignette>().Intensity.Value > 0) words |= Words.Vignette;
            if (grade != null) words |= Words.Grade;
            if (volumes.Get<FilmGrain>().Intensity.Value > 0) words |= Words.Grain;
        }
        if (!passes.TryGetValue(words, out var pass))
            passes[words] = pass = Pass.Of("Encode", words == 0 ? "" : words.ToString().ToUpperInvariant());

        pass.Set("_Overlay", overlay);
        if ((words & Words.Glow) != 0) PutGlow(pass, glow, volumes.Get<Bloom>());
        if ((words & Words.AnimeLight) != 0) PutLight(pass, volumes.Get<AnimeLight>());
        if ((words & Words.Vignette) != 0) PutVignette(pass, volumes.Get<Vignette>(), (float)to.Width / to.Height);
        if ((words & Words.Grain) != 0) pass.Set("_Grain", volumes.Get<FilmGrain>().Intensity.Value);
        pass.Set("_Grade", grade);
        Blitter.Run(light, to, pass);
    }

    static void PutGlow(Material pass, Texture? glow, Bloom effect)
    {
        pass.Set("_Glow", glow);
        pass.Set("_GlowTint", new Vector4(ColorSpace.ToLight(effect.Tint.Value) * (2 * effect.Intensity.Value), 0));
    }

    static void PutLight(Material pass, AnimeLight effect)
    {
        const float least = 1e-4f;
        var intensity = effect.Intensity.Value;
        pass.Set("_TopLight", new Vector4(ColorSpace.ToLight(effect.TopTint.Value), intensity * effect.TopIntensity.Value));
        pass.Set("_Heights", new Vector4(1 - Math.Max(effect.TopHeight.Value, least), Math.Max(effect.BottomHeight.Value, least), intensity * effect.BottomIntensity.Value, effect.TopDesaturate.Value));
    }

    static void PutVignette(Material pass, Vignette effect, float aspect)
    {
        var circle = effect.Rounded.Value ? new Vector2(aspect, 1) * MathF.Sqrt(2 / (aspect * aspect + 1)) : Vector2.One;
        pass.Set("_VignetteColor", new Vector4(Vector3.SquareRoot(ColorSpace.ToLight(effect.Color.Value)), 2 / (0.3f + 0.7f * effect.Smoothness.Value)));
        pass.Set("_VignettePlace", new Vector4(effect.Center.Value, 2 * circle.X, 2 * circle.Y));
        pass.Set("_VignetteReach", MathF.Sqrt(effect.Intensity.Value / 2) / 0.75f);
    }
}
