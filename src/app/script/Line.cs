using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>Typed access to one script line. Invalid values throw instead of falling back to a default.</summary>
sealed class Line(string verb, string example, JsonElement json)
{
    static readonly string[] buttons = ["left", "right", "middle"];

    public JsonElement Value => json.GetProperty(verb);

    public LineException Error() => new($"\"{verb}\" is written like {example}");

    public int Integer(JsonElement e, int min, int max) =>
        e.ValueKind == JsonValueKind.Number && e.TryGetInt32(out var n) && n >= min && n <= max ? n : throw Error();

    public float Number(JsonElement e) =>
        e.ValueKind == JsonValueKind.Number && e.TryGetSingle(out var n) && float.IsFinite(n) ? n : throw Error();

    public string Text()
    {
        if (Value.ValueKind != JsonValueKind.String) throw Error();
        try { return Value.GetString() is { Length: > 0 } text ? text : throw Error(); }
        catch (InvalidOperationException) { throw new LineException($"the text of \"{verb}\" is not valid Unicode"); }
    }

    public float[] Numbers(JsonElement e, int count) =>
        e.ValueKind == JsonValueKind.Array && e.GetArrayLength() == count ? e.EnumerateArray().Select(Number).ToArray() : throw Error();

    public Vector2 Point(JsonElement e) => Numbers(e, 2) is [var x, var y] ? new(x, y) : throw Error();

    /// <summary>Returns the point, or throws if it is outside the window.</summary>
    public static Vector2 RequireInsideWindow(Vector2 point)
    {
        var size = Screen.Size;
        return point.X >= 0 && point.Y >= 0 && point.X < size.X && point.Y < size.Y ? point
            : throw new LineException($"[{point.X}, {point.Y}] lies outside the window of {size.X} x {size.Y} pixels");
    }

    public int Button => !json.TryGetProperty("button", out var e) ? 0
        : e.ValueKind == JsonValueKind.String && Array.IndexOf(buttons, e.GetString()) is >= 0 and var button ? button
            : throw new LineException("\"button\" is \"left\", \"right\" or \"middle\"");

    public float Hold => !json.TryGetProperty("hold", out var e) ? 0
        : e.ValueKind == JsonValueKind.Number && e.TryGetSingle(out var s) && s is >= 0 and <= 60 ? s
            : throw new LineException("\"hold\" is a number of seconds, up to 60");

    public Key[] With => !json.TryGetProperty("with", out var e) ? []
        : e.ValueKind == JsonValueKind.String ? KeyNames.Read(e.GetString()!)
            : throw new LineException("\"with\" names a key, like \"Shift\"");
}
