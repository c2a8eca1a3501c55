using System.Globalization;

namespace Tovix.Platform;

public static class Text
{
    /// <summary>Parses a finite number in the invariant culture, ignoring surrounding spaces. Returns null for anything else.</summary>
    public static float? Number(ReadOnlySpan<char> text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : null;
}
