/*
 * Converts a colour for the picker and ignores alpha.
 */
using System.Numerics;

namespace ColorUiTools;

/// <summary>Converts RGB to hue, saturation and value, each from 0 to 1.</summary>
public static class Hsv
{
    public static Vector3 Of(Vector4 color)
    {
        var r = color.X;
        var g = color.Y;
        var b = color.Z;
        var low = MathF.Min(r, MathF.Min(g, b));
        var high = MathF.Max(r, MathF.Max(g, b));
        var range = high - low;
        if (range <= 0) return new(0, 0, high);
        // Adding 6 avoids a negative hue: (1, 0, 0.5) gives -0.5 + 6 = 5.5, a hue of 0.917.
        var sixth = high == r ? (g - b) / range + (g < b ? 6 : 0) : high == g ? (b - r) / range + 2 : (r - g) / range + 4;
        return new(sixth / 6, range / high, high);
    }
}
