using System.Numerics;

namespace Tovix.Content;

/// <summary>How a filter changes colours. All in display values; the defaults change nothing.</summary>
sealed class Grading
{
    static readonly Vector3 brightness = new(0.2126f, 0.7152f, 0.0722f);

    /// <summary>What each channel gives to the grey that colours fade to.</summary>
    public float[] Grey = [brightness.X, brightness.Y, brightness.Z];
    public float Gamma = 1, Contrast, Black, White = 1, Saturation = 1;
    /// <summary>Added to dark and to bright parts.</summary>
    public float[] Shadows = [0, 0, 0], Lights = [0, 0, 0];
    /// <summary>How far the colours of skin are spared, 0 to 1.</summary>
    public float Skin;
    /// <summary>Tones of flat colour, as painted; 0 for smooth ones.</summary>
    public int Steps;

    public Vector3 Apply(Vector3 color)
    {
        var grey = Vector3.Dot(color, new(Grey));
        var spared = Skin * SkinLikeness(color);
        var x = new Vector3(grey) + (color - new Vector3(grey)) * (Saturation + (1 - Saturation) * 0.7f * spared);
        if (Steps > 0) x *= Flatten(grey);

        x = Vector3.Clamp(x, Vector3.Zero, Vector3.One);
        x = new(MathF.Pow(x.X, Gamma), MathF.Pow(x.Y, Gamma), MathF.Pow(x.Z, Gamma));
        x += Contrast * (x * x * (new Vector3(3) - 2 * x) - x);
        x = new Vector3(Black) + (White - Black) * x;

        var light = Math.Clamp(Vector3.Dot(x, brightness), 0, 1);
        x += (new Vector3(Shadows) * ((1 - light) * (1 - light)) + new Vector3(Lights) * (light * light)) * (1 - 0.6f * spared);
        return Vector3.Clamp(x, Vector3.Zero, Vector3.One);
    }

    /// <summary>1 for clear colours between red and yellow.</summary>
    static float SkinLikeness(Vector3 c)
    {
        var range = c.X - c.Z;
        if (c.X < c.Y || c.Y < c.Z || range <= 0) return 0;
        var hue = (c.Y - c.Z) / range;
        return Smooth(0.05f, 0.18f, range) * Smooth(0.08f, 0.3f, hue) * (1 - Smooth(0.65f, 0.9f, hue));
    }

    /// <summary>Brings a brightness near its step, with a little of the old shading left.</summary>
    float Flatten(float grey)
    {
        var place = grey * Steps;
        var whole = MathF.Floor(place);
        var step = (whole + Smooth(0.35f, 0.65f, place - whole)) / Steps;
        return Math.Clamp((0.8f * step + 0.2f * grey) / MathF.Max(grey, 0.02f), 0.55f, 1.5f);
    }

    static float Smooth(float from, float to, float x)
    {
        var t = Math.Clamp((x - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }
}
