using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A filter's colour grading, in display values. The defaults leave colours unchanged.</summary>
sealed class Grading
{
    static readonly Vector3 luminanceWeights = new(0.2126f, 0.7152f, 0.0722f);

    /// <summary>The channel weights of the grey used for desaturation.</summary>
    public float[] Grey = [luminanceWeights.X, luminanceWeights.Y, luminanceWeights.Z];
    public float Gamma = 1;
    public float Contrast;
    public float Black;
    public float White = 1;
    public float Saturation = 1;
    /// <summary>The colour added to dark areas. <see cref="Lights"/> is added to bright ones.</summary>
    public float[] Shadows = [0, 0, 0];
    public float[] Lights = [0, 0, 0];
    /// <summary>How strongly skin tones are protected from the grading, from 0 to 1.</summary>
    public float Skin;
    /// <summary>The colour added to bright skin tones.</summary>
    public float[] Fair = [0, 0, 0];
    /// <summary>The number of posterization levels, or 0 for none.</summary>
    public int Steps;

    public Vector3 Apply(Vector3 color)
    {
        var grey = Vector3.Dot(color, new(Grey));
        var protection = Skin * SkinLikeness(color);
        var x = new Vector3(grey) + (color - new Vector3(grey)) * (Saturation + (1 - Saturation) * 0.7f * protection);
        if (Steps > 0) x *= Posterize(grey);

        x = Vector3.Clamp(x, Vector3.Zero, Vector3.One);
        x = new(MathF.Pow(x.X, Gamma), MathF.Pow(x.Y, Gamma), MathF.Pow(x.Z, Gamma));
        x += Contrast * (x * x * (new Vector3(3) - 2 * x) - x);
        x = new Vector3(Black) + (White - Black) * x;

        var light = Math.Clamp(Vector3.Dot(x, luminanceWeights), 0, 1);
        x += (new Vector3(Shadows) * ((1 - light) * (1 - light)) + new Vector3(Lights) * (light * light)) * (1 - 0.6f * protection);
        x += new Vector3(Fair) * (light * SkinLikeness(color, yellowest: 0.45f));
        return Vector3.Clamp(x, Vector3.Zero, Vector3.One);
    }

    /// <summary>Returns 1 for saturated hues between red and yellow.</summary>
    static float SkinLikeness(Vector3 c, float yellowest = 0.65f)
    {
        var range = c.X - c.Z;
        if (c.X < c.Y || c.Y < c.Z || range <= 0) return 0;
        var hue = (c.Y - c.Z) / range;
        var isYellow = Maths.SmoothStep(yellowest, yellowest + 0.25f, hue);
        return Maths.SmoothStep(0.05f, 0.18f, range) * Maths.SmoothStep(0.08f, 0.3f, hue) * (1 - isYellow);
    }

    /// <summary>
    /// The factor that moves a luminance towards its posterization level. It keeps so much of the original shading that a pale shadow stays
    /// visible on ground of the same level.
    /// </summary>
    float Posterize(float grey)
    {
        var level = grey * Steps;
        var whole = MathF.Floor(level);
        var step = (whole + Maths.SmoothStep(0.1f, 0.9f, level - whole)) / Steps;
        return Math.Clamp((0.65f * step + 0.35f * grey) / MathF.Max(grey, 0.02f), 0.55f, 1.5f);
    }
}
