/*
 * Turns the settings of six volume effects into a colour table for the final pass in Encoder.
 * Reading Table does all the work: it returns null when nothing grades, the stored table when the
 * newest version is the one baked last, and otherwise hands the settings to the shader and draws
 * the table again. The version is remembered between reads, so repeated reads in one frame need
 * not bake again.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Bakes all colour grading effects into one lookup table, which is rebuilt when one of them changes. All cameras share it.
/// </summary>
static class Grade
{
    const int Levels = 48;   // per channel; must match Grade.glsl and Encode.glsl

    static RenderTexture? table;
    static long cachedVersion = -1;

    /// <summary>The lookup table, or null while no grading effect is active.</summary>
    public static Texture? Table
    {
        get
        {
            var volumes = Drawing.Volumes;
            var balance = volumes.Get<WhiteBalance>();
            var adjust = volumes.Get<ColorAdjustments>();
            var wheels = volumes.Get<LiftGammaGain>();
            var bands = volumes.Get<ShadowsMidtonesHighlights>();
            var curve = volumes.Get<Tonemapping>();
            var lookup = volumes.Get<ColorLookup>();
            var lookupTexture = lookup.Texture.Value;
            // Tone mapping counts by its mode and the lookup by its texture, not by Active.
            if (!(balance.Active || adjust.Active || wheels.Active || bands.Active || curve.Mode.Value != TonemappingMode.None
                || lookupTexture != null)) return null;

            // The largest version stands for all inputs, so a change has to raise it to cause a
            // new bake. The texture has a version of its own, separate from the effect that refers
            // to it.
            var newest = lookupTexture?.Version ?? 0;
            foreach (var effect in (ReadOnlySpan<VolumeEffect>)[balance, adjust, wheels, bands, curve, lookup])
                newest = Math.Max(newest, effect.Version);
            if (cachedVersion == newest && table is { Released: false }) return table;
            cachedVersion = newest;

            var pass = Pass.Of("Grade");
            SetUniforms(pass, balance, adjust);
            SetUniforms(pass, wheels, bands);
            pass.Set("_Curve", (int)curve.Mode.Value);
            pass.Set("_Lookup", lookupTexture);
            // The tiles are square, so the strip's height is also its number of levels: 1024 x 32
            // gives 32. Without a lookup it is 0.
            pass.Set("_Levels", (float)(lookupTexture?.Height ?? 0));
            table ??= RenderTexture.Take(Levels * Levels, Levels, Format.Half, "grade");
            Blitter.Run(Texture.Black, table, pass);
            return table;
        }
    }

    static void SetUniforms(Material pass, WhiteBalance balance, ColorAdjustments adjust)
    {
        var gains = new Vector3(float.Exp2(balance.Temperature.Value / 200), float.Exp2(-balance.Tint.Value / 200),
            float.Exp2(-balance.Temperature.Value / 200));
        // Dividing by the luminance of the gains keeps white equally bright. Temperature 100 gives
        // gains of 1.41, 1 and 0.71, which become about 1.33, 0.94 and 0.66.
        pass.Set("_Gains", gains / Vector3.Dot(gains, new(0.2126f, 0.7152f, 0.0722f)));
        // Exposure 1 gives a factor of 2, contrast -100 gives 0.5, and saturation -100 gives 0.
        pass.Set("_Adjust",
            new Vector4(float.Exp2(adjust.Exposure.Value), float.Exp2(adjust.Contrast.Value / 100), 1 + adjust.Saturation.Value / 100, 0));
        pass.Set("_Filter", ColorSpace.ToLinear(adjust.Filter.Value));
        var (sin, cos) = MathF.SinCos(adjust.HueShift.Value * Maths.Radians);
        pass.Set("_Hue", new Vector2(cos, sin));
    }

    static void SetUniforms(Material pass, LiftGammaGain wheels, ShadowsMidtonesHighlights bands)
    {
        pass.Set("_Lift", Amount(wheels.Lift));
        pass.Set("_Gamma", Amount(wheels.Gamma));
        pass.Set("_Gain", Amount(wheels.Gain));
        pass.Set("_Shadows", Amount(bands.Shadows));
        pass.Set("_Midtones", Amount(bands.Midtones));
        pass.Set("_Highlights", Amount(bands.Highlights));
    }

    // Each channel's deviation from the mean of the three, plus the brightness offset in W.
    static Vector3 Amount(Param<Vector4> wheel)
    {
        // For (1.2, 0.9, 0.9, 0.1) the mean is 1, so 0.9 is subtracted and (0.3, 0, 0) remains.
        // The default (1, 1, 1, 0) gives zero.
        var v = wheel.Value;
        return new Vector3(v.X, v.Y, v.Z) - new Vector3((v.X + v.Y + v.Z) / 3 - v.W);
    }
}
