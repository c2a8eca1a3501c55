using System.Globalization;

namespace Tovix.Platform;

public static class Text
{
    /// <summary>A finite number in the invariant culture, spaces around it allowed; null for anything else.</summary>
    public static float? Number(ReadOnlySpan<char> text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : null;
}
