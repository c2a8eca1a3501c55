using System.Numerics;
using System.Text.Json;

namespace Tovix.Content;

/// <summary>The weights, from 0 to 1, of a figure's female and stylised variants.</summary>
readonly record struct Blend(float Woman, float Toon);

/// <summary>
/// An object in figure.json. Its numbers describe the male figure, and optional "woman" and "toon" members override them. Reading a number
/// returns the blend of the three for this figure.
/// </summary>
readonly struct RecipeNode(JsonElement element, Blend blend)
{
    public bool Has(string key) => element.TryGetProperty(key, out _) || Override("woman", key) != null || Override("toon", key) != null;

    public string? Text(string key) => element.TryGetProperty(key, out var value) ? value.GetString() : null;

    public RecipeNode Get(string key) => new(element.GetProperty(key), blend);

    public IEnumerable<RecipeNode> List(string key)
    {
        if (!element.TryGetProperty(key, out var items)) yield break;
        foreach (var item in items.EnumerateArray()) yield return new(item, blend);
    }

    /// <summary>Reads an element that is itself a list of numbers.</summary>
    public float[] Numbers() => Flatten(element);

    /// <summary>Reads a number or nested lists of numbers as one flat array.</summary>
    public float[]? Numbers(string key)
    {
        var male = element.TryGetProperty(key, out var value) ? Flatten(value) : null;
        return Mix(Mix(male, Override("woman", key), blend.Woman, key), blend.Toon > 0 ? Override("toon", key) : null, blend.Toon, key);
    }

    public float Number(string key, float fallback = 0) => Numbers(key) is [var first, ..] ? first : fallback;

    public Vector3 Point(string key) => Numbers(key) is [var x, var y, var z] ? new(x, y, z) : default;

    /// <summary>Reads a list of spheres: centre in XYZ, radius in W.</summary>
    public Vector4[] Spheres(string key) => [.. (Numbers(key) ?? []).Chunk(4).Select(b => new Vector4(b[0], b[1], b[2], b[3]))];

    public Vector3 Color(string key) =>
        Colors.Read(Text(key) ?? throw new FormatException($"{element} lacks the colour {key}")).AsVector3();

    float[]? Override(string variant, string key) =>
        element.ValueKind == JsonValueKind.Object && element.TryGetProperty(variant, out var values)
            && values.TryGetProperty(key, out var value) ? Flatten(value) : null;

    static float[]? Mix(float[]? from, float[]? to, float share, string key)
    {
        if (from == null || to == null) return from ?? to;
        if (from.Length != to.Length) throw new FormatException($"{key}: {from.Length} numbers against {to.Length}");
        return [.. from.Select((x, i) => x + (to[i] - x) * share)];
    }

    static float[] Flatten(JsonElement value) =>
        value.ValueKind == JsonValueKind.Array ? [.. value.EnumerateArray().SelectMany(Flatten)] : [value.GetSingle()];
}
