using Tovix.Platform;

namespace Tovix.App;

/// <summary>Parses key combinations such as "W", "3" or "Ctrl+Shift+Z".</summary>
static class KeyNames
{
    public static Key[] Read(string text) => text.Split('+').Select(ParseKey).ToArray();

    static Key ParseKey(string name) => name.Trim().ToLowerInvariant() switch
    {
        "ctrl" => Key.LeftCtrl,
        "shift" => Key.LeftShift,
        "alt" => Key.LeftAlt,
        [>= '0' and <= '9'] digit => (Key)digit[0],
        var other when Enum.TryParse<Key>(other, ignoreCase: true, out var key) && key != Key.None && !char.IsAsciiDigit(other[0]) => key,
        _ => throw new LineException($"no key is named \"{name}\"; keys are written like \"W\", \"Enter\" or \"Ctrl+Z\""),
    };

    /// <summary>The key that types the character, or <see cref="Key.None"/> if no single key does.</summary>
    public static Key For(char c) => c is >= ' ' and <= '~' && Enum.IsDefined((Key)char.ToLowerInvariant(c))
        ? (Key)char.ToLowerInvariant(c)
        : Key.None;
}
