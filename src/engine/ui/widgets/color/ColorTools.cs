using System.Globalization;
using System.Numerics;

namespace RuruzAdi;

/// <summary>Reads colours from RRGGBB numbers.</summary>
public static class ColorTools
{
    /// <summary>Takes digits without a prefix. An empty text gives transparent black; so does an invalid one, which is logged.</summary>
    public static Vector4 ConvertHexToColor(string? text)
    {
        if (string.IsNullOrEmpty(text)) return Vector4.Zero;
        if (int.TryParse(text, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var rgb)) return IntToColor(rgb);
        LogTools.LogError($"\"{text}\" is no hexadecimal colour");
        return Vector4.Zero;
    }

    /// <summary>The result is opaque; the top byte is ignored.</summary>
    public static Vector4 IntToColor(int rgb) => new Vector4((byte)(rgb >> 16), (byte)(rgb >> 8), (byte)rgb, 255) / 255;
}
