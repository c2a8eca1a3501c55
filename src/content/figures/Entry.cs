using System.Numerics;
using System.Text.Json;

namespace Tovix.Content;

/// <summary>How much of a figure is woman (0 to 1), and how much is stylised.</summary>
readonly record struct Blend(float Woman, float Toon);

/// <summary>
/// An object of figure.json. Its numbers describe a man; "woman" and "toon" in it may hold others of the same names,
/// and what is read here is the figure's own blend of the three.
/// </summary>
readonly struct Entry(JsonElement own, Blend blend)
{
    public bool Has(string key) => own.TryGetProperty(key, out _) || In("woman", key) != null || In("toon", key) != null;

    public string? Text(string key) => own.TryGetProperty(key, out var value) ? value.GetString() : null;

    public Entry Get(string key) => new(own.GetProperty(key), blend);

    public IEnumerable<Entry> List(string key)
    {
        if (!own.TryGetProperty(key, out var items)) yield break;
        foreach (var item in items.EnumerateArray()) yield return new(item, blend);
    }

    /// <summary>A list of numbers, or lists of them, as one list.</summary>
    public float[]? Numbers(string key)
    {
        var man = own.TryGetProperty(key, out var value) ? Flat(value) : null;
        return Mix(Mix(man, In("woman", key), blend.Woman, key), blend.Toon > 0 ? In("toon", key) : null, blend.Toon, key);
    }

    public float Number(string key, float otherwise = 0) => Numbers(key) is [var first, ..] ? first : otherwise;

    public Vector3 Point(string key) => Numbers(key) is [var x, var y, var z] ? new(x, y, z) : default;

    /// <summary>Points with a radius each.</summary>
    public Vector4[] Balls(string key) => [.. (Numbers(key) ?? []).Chunk(4).Select(b => new Vector4(b[0], b[1], b[2], b[3]))];

    public Vector3 Color(string key) => Colors.Read(Text(key) ?? throw new FormatException($"{own} lacks the colour {key}")).AsVector3();

    float[]? In(string other, string key) =>
        own.ValueKind == JsonValueKind.Object && own.TryGetProperty(other, out var values) && values.TryGetProperty(key, out var value) ? Flat(value) : null;

    static float[]? Mix(float[]? from, float[]? to, float share, string key)
    {
        if (from == null || to == null) return from ?? to;
        if (from.Length != to.Length) throw new FormatException($"{key}: {from.Length} numbers against {to.Length}");
        return [.. from.Select((x, i) => x + (to[i] - x) * share)];
    }

    static float[] Flat(JsonElement value) =>
        value.ValueKind == JsonValueKind.Array ? [.. value.EnumerateArray().SelectMany(Flat)] : [value.GetSingle()];
}
