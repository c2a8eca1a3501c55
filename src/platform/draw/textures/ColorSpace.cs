/*
 * Applies the sRGB curve to each channel on its own, the vector overloads going through the two
 * scalar methods, which must stay inverses of each other.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Converts between sRGB, extended above 1 for HDR, and linear colour.</summary>
public static class ColorSpace
{
    public static Vector3 ToLinear(Vector3 display) => new(ToLinear(display.X), ToLinear(display.Y), ToLinear(display.Z));
    /// <summary>Drops the alpha.</summary>
    public static Vector3 ToLinear(Vector4 display) => ToLinear(new Vector3(display.X, display.Y, display.Z));
    public static Vector3 ToDisplay(Vector3 light) => new(ToDisplay(light.X), ToDisplay(light.Y), ToDisplay(light.Z));

    /// <summary>
    /// Negative input gives 0, but nothing caps the top: 0.5 becomes about 0.214 and 2 about 4.95.
    /// </summary>
    public static float ToLinear(float display) =>
        display <= 0.04045f ? MathF.Max(0, display) / 12.92f : MathF.Pow((display + 0.055f) / 1.055f, 2.4f);

    /// <summary>
    /// The limit is 0.04045 / 12.92, so both directions change from line to power at the same
    /// colour.
    /// </summary>
    public static float ToDisplay(float light) =>
        light <= 0.0031308f ? MathF.Max(0, light) * 12.92f : 1.055f * MathF.Pow(light, 1 / 2.4f) - 0.055f;
}
