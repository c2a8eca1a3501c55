using System.Numerics;

namespace Tovix.Platform;

/// <summary>The effects that need only the colour, as a table that is worked out when one of them changes. The same for all cameras.</summary>
static class Grade
{
    const int Levels = 48;   // a channel; Grade.glsl and Encode.glsl know it too

    static RenderTexture? table;
    static long asOf = -1;

    /// <summary>Null while none of them is on.</summary>
    public static Texture? Table
    {
        get
        {
            var volumes = Drawing.Volumes;
            var (balance, adjust, wheels, bands) = (volumes.Get<WhiteBalance>(), volumes.Get<ColorAdjustments>(), volumes.Get<LiftGammaGain>(), volumes.Get<ShadowsMidtonesHighlights>());
            var (curve, lookup) = (volumes.Get<Tonemapping>(), volumes.Get<ColorLookup>());
            var picture = lookup.Texture.Value;
            if (!(balance.Active || adjust.Active || wheels.Active || bands.Active || curve.Mode.Value != TonemappingMode.None || picture != null)) return null;

            var newest = picture?.Version ?? 0;
            foreach (var effect in (ReadOnlySpan<VolumeEffect>)[balance, adjust, wheels, bands, curve, lookup]) newest = Math.Max(newest, effect.Version);
            if (asOf == newest && table is { Released: false }) return table;
            asOf = newest;

            var pass = Pass.Of("Grade");
            Fill(pass, balance, adjust);
            Fill(pass, wheels, bands);
            pass.Set("_Curve", (int)curve.Mode.Value);
            pass.Set("_Lookup", picture);
            pass.Set("_Levels", (float)(picture?.Height ?? 0));
            table ??= RenderTexture.Take(Levels * Levels, Levels, Format.Half, "grade");
            Blitter.Run(Texture.Black, table, pass);
            return table;
        }
    }

    static void Fill(Material pass, WhiteBalance balance, ColorAdjustments adjust)
    {
        var gains = new Vector3(float.Exp2(balance.Temperature.Value / 200), float.Exp2(-balance.Tint.Value / 200), float.Exp2(-balance.Temperature.Value / 200));
        pass.Set("_Gains", gains / Vector3.Dot(gains, new(0.2126f, 0.7152f, 0.0722f)));
        pass.Set("_Adjust", new Vector4(float.Exp2(adjust.Exposure.Value), float.Exp2(adjust.Contrast.Value / 100), 1 + adjust.Saturation.Value / 100, 0));
        pass.Set("_Filter", ColorSpace.ToLight(adjust.Filter.Value));
        var (sin, cos) = MathF.SinCos(adjust.HueShift.Value * Maths.Radians);
        pass.Set("_Hue", new Vector2(cos, sin));
    }

    static void Fill(Material pass, LiftGammaGain wheels, ShadowsMidtonesHighlights bands)
    {
        pass.Set("_Lift", Amount(wheels.Lift));
        pass.Set("_Gamma", Amount(wheels.Gamma));
        pass.Set("_Gain", Amount(wheels.Gain));
        pass.Set("_Shadows", Amount(bands.Shadows));
        pass.Set("_Midtones", Amount(bands.Midtones));
        pass.Set("_Highlights", Amount(bands.Highlights));
    }

    // How each channel differs from the mean, and all of them together.
    static Vector3 Amount(Param<Vector4> wheel)
    {
        var v = wheel.Value;
        return new Vector3(v.X, v.Y, v.Z) - new Vector3((v.X + v.Y + v.Z) / 3 - v.W);
    }
}
