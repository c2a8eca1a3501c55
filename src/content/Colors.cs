using System.Globalization;
using System.Numerics;

namespace Tovix.Content;

static class Colors
{
    /// <summary>Parses a colour such as "#c99a68" into display values.</summary>
    public static Vector4 Read(string text)
    {
        if (text is not ['#', _, _, _, _, _, _]) throw new FormatException($"\"{text}\" is not a colour like #c99a68");
        var rgb = int.Parse(text.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture);
        return new(new Vector3(rgb >> 16, rgb >> 8 & 255, rgb & 255) / 255, 1);
    }
}
