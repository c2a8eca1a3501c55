using System.Numerics;

namespace Tovix.Platform;

/// <summary>Between display values (sRGB, carried on above 1) and linear light.</summary>
public static class ColorSpace
{
    public static Vector3 ToLight(Vector3 display) => new(ToLight(display.X), ToLight(display.Y), ToLight(display.Z));
    /// <summary>Without its alpha.</summary>
    public static Vector3 ToLight(Vector4 display) => ToLight(new Vector3(display.X, display.Y, display.Z));
    public static Vector3 ToDisplay(Vector3 light) => new(ToDisplay(light.X), ToDisplay(light.Y), ToDisplay(light.Z));

    public static float ToLight(float display) =>
        display <= 0.04045f ? MathF.Max(0, display) / 12.92f : MathF.Pow((display + 0.055f) / 1.055f, 2.4f);

    public static float ToDisplay(float light) =>
        light <= 0.0031308f ? MathF.Max(0, light) * 12.92f : 1.055f * MathF.Pow(light, 1 / 2.4f) - 0.055f;
}
