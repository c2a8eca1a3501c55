using Tovix.Platform;

namespace Tovix.App;

/// <summary>Keys as people write them: "W", "3", "Ctrl+Shift+Z".</summary>
static class KeyNames
{
    public static Key[] Read(string text) => text.Split('+').Select(One).ToArray();

    static Key One(string name) => name.Trim().ToLowerInvariant() switch
    {
        "ctrl" => Key.LeftCtrl,
        "shift" => Key.LeftShift,
        "alt" => Key.LeftAlt,
        [>= '0' and <= '9'] digit => Key.D0 + (digit[0] - '0'),
        var other => Enum.TryParse<Key>(other, ignoreCase: true, out var key) && key != Key.None && !char.IsAsciiDigit(other[0]) ? key
            : throw new LineException($"no key is named \"{name}\"; keys are written like \"W\", \"Enter\" or \"Ctrl+Z\""),
    };

    /// <summary>The key that types this character; none for characters that need more than one.</summary>
    public static Key For(char c) => c switch
    {
        >= 'a' and <= 'z' => Key.A + (c - 'a'),
        >= 'A' and <= 'Z' => Key.A + (c - 'A'),
        >= '0' and <= '9' => Key.D0 + (c - '0'),
        ' ' => Key.Space,
        '-' => Key.Minus,
        '.' => Key.Period,
        ',' => Key.Comma,
        _ => Key.None,
    };
}
