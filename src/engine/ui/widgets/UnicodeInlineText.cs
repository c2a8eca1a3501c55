using System.Globalization;
using System.Text.RegularExpressions;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A label that displays escapes such as \u4E2D as their characters. Its Text keeps the escapes.</summary>
public sealed partial class UnicodeInlineText : Label
{
    [GeneratedRegex(@"\\u(?<Value>[a-zA-Z0-9]+)")] private static partial Regex Escape { get; }

    public override string Shown(string text) => text.Contains('\\') ? Escape.Replace(text, Decode) : text;

    // Only the last four digits are used. An escape that is not hexadecimal is left unchanged.
    static string Decode(Match match)
    {
        var value = match.Groups["Value"].ValueSpan;
        foreach (var c in value)
            if (!char.IsAsciiHexDigit(c)) return match.Value;
        return ((char)int.Parse(value[Math.Max(0, value.Length - 4)..], NumberStyles.HexNumber, CultureInfo.InvariantCulture)).ToString();
    }
}
