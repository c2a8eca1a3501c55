using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>One driver line, read strictly: a misspelt option must not pass for a missing one.</summary>
sealed class Line(string verb, string example, JsonElement json)
{
    public JsonElement Value => json.GetProperty(verb);

    public LineException Wrong() => new($"\"{verb}\" is written like {example}");

    public int Whole(JsonElement e, int min, int max) =>
        e.ValueKind == JsonValueKind.Number && e.TryGetInt32(out var n) && n >= min && n <= max ? n : throw Wrong();

    public float Number(JsonElement e) =>
        e.ValueKind == JsonValueKind.Number && e.TryGetSingle(out var n) && float.IsFinite(n) ? n : throw Wrong();

    public string Text()
    {
        if (Value.ValueKind != JsonValueKind.String) throw Wrong();
        try { return Value.GetString() is { Length: > 0 } text ? text : throw Wrong(); }
        catch (InvalidOperationException) { throw new LineException($"the text of \"{verb}\" is not valid Unicode"); }
    }

    public float[] Numbers(JsonElement e, int count) =>
        e.ValueKind == JsonValueKind.Array && e.GetArrayLength() == count ? e.EnumerateArray().Select(Number).ToArray() : throw Wrong();

    public Vector2 Point(JsonElement e) => Numbers(e, 2) is [var x, var y] ? new(x, y) : throw Wrong();

    /// <summary>Nobody can press outside the window.</summary>
    public static Vector2 Inside(Vector2 point)
    {
        var size = Screen.Size;
        return point.X >= 0 && point.Y >= 0 && point.X < size.X && point.Y < size.Y ? point
            : throw new LineException($"[{point.X}, {point.Y}] lies outside the window of {size.X} x {size.Y} pixels");
    }

    public int Button => !json.TryGetProperty("button", out var e) ? 0 : e.ValueKind == JsonValueKind.String ? e.GetString() switch
    {
        "left" => 0,
        "right" => 1,
        "middle" => 2,
        _ => throw new LineException("\"button\" is \"left\", \"right\" or \"middle\""),
    } : throw new LineException("\"button\" is \"left\", \"right\" or \"middle\"");

    public float Hold => !json.TryGetProperty("hold", out var e) ? 0
        : e.ValueKind == JsonValueKind.Number && e.TryGetSingle(out var s) && s is >= 0 and <= 60 ? s : throw new LineException("\"hold\" is a number of seconds, up to 60");

    public Key[] With => !json.TryGetProperty("with", out var e) ? []
        : e.ValueKind == JsonValueKind.String ? KeyNames.Read(e.GetString()!) : throw new LineException("\"with\" names a key, like \"Shift\"");
}
