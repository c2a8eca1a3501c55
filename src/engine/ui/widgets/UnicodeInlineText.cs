using System.Globalization;
using System.Text.RegularExpressions;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows escapes such as \u4E2D as the characters that they name; its text keeps them.</summary>
public sealed partial class UnicodeInlineText : Label
{
    [GeneratedRegex(@"\\u(?<Value>[a-zA-Z0-9]+)")] private static partial Regex Escape { get; }

    public override string Shown(string text) => text.Contains('\\') ? Escape.Replace(text, Decode) : text;

    // The last four digits count. What is no hexadecimal number stays as it was written.
    static string Decode(Match match)
    {
        var value = match.Groups["Value"].ValueSpan;
        foreach (var c in value)
            if (!char.IsAsciiHexDigit(c)) return match.Value;
        return ((char)int.Parse(value[Math.Max(0, value.Length - 4)..], NumberStyles.HexNumber, CultureInfo.InvariantCulture)).ToString();
    }
}
