using System.Text.Json.Serialization;

namespace Tovix.Platform;

/// <summary>One object of the interface as it is seen now. Pixels of the window, from the lower left.</summary>
public sealed record UiItem(
    [property: JsonPropertyName("path")] string Path,
    [property: JsonPropertyName("kind")] string Kind,
    [property: JsonPropertyName("text")] string? Text,
    [property: JsonPropertyName("rect")] float[] Rect,
    [property: JsonPropertyName("color")] string? Color,
    [property: JsonPropertyName("on")] bool? On,
    [property: JsonPropertyName("value")] object? Value,
    [property: JsonPropertyName("enabled")] bool? Enabled,
    [property: JsonPropertyName("reach")] bool Reach);
