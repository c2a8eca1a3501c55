using System.Numerics;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization.Metadata;

namespace Tovix.Platform;

/// <summary>
/// Serializes public fields and settable properties under their exact names. Enums are read from names or numbers and written as numbers,
/// or as names when they are dictionary keys. Vectors are objects with "x", "y" and so on. Unknown members are ignored, and missing ones
/// keep their defaults.
/// </summary>
public static class Json
{
    static readonly JsonSerializerOptions compact = Options(false);
    static readonly JsonSerializerOptions indented = Options(true);
    static readonly JsonSerializerOptions all = new(compact) { IgnoreReadOnlyProperties = false };

    /// <summary>Logs an error that names <paramref name="source"/> and returns null when the JSON is invalid for the type.</summary>
    public static T? Read<T>(ReadOnlySpan<byte> utf8, string source = "The JSON text") where T : class
    {
        if (utf8.StartsWith("\uFEFF"u8)) utf8 = utf8[3..];
        try
        {
            if (JsonSerializer.Deserialize<T>(utf8, compact) is { } value) return value;
            Log.Error($"{source} is empty");
        }
        catch (Exception e) when (IsParseError(e))
        {
            Log.Error($"{source} is not what was expected: {Summarize(e)}");
        }
        return null;
    }

    /// <summary>The overload for types that are known only at run time.</summary>
    internal static object? Read(string text, Type type, string source)
    {
        try { return JsonSerializer.Deserialize(text, type, compact); }
        catch (Exception e) when (IsParseError(e)) { Log.Error($"{source} is not what was expected: {Summarize(e)}"); }
        return null;
    }

    /// <summary>Shortens the message to one line, because it may quote any amount of the input.</summary>
    static string Summarize(Exception e)
    {
        var line = e.Message.ReplaceLineEndings(" ");
        return line.Length > 300 ? $"{line[..300]}…" : line;
    }

    static bool IsParseError(Exception e) => e is JsonException or NotSupportedException or InvalidOperationException or ArgumentException;

    /// <inheritdoc cref="Read{T}(ReadOnlySpan{byte}, string)"/>
    public static T? Read<T>(string text, string source = "The JSON text") where T : class =>
        Read<T>(System.Text.Encoding.UTF8.GetBytes(text), source);

    /// <summary>Throws when the JSON is invalid for the type.</summary>
    public static T? Parse<T>(string text) => JsonSerializer.Deserialize<T>(text, compact);

    public static string Write<T>(T value, bool indent = false) => JsonSerializer.Serialize(value, indent ? indented : compact);

    /// <summary>Includes the properties that have no setter, as those of anonymous objects.</summary>
    public static string WriteAll(object value) => JsonSerializer.Serialize(value, all);

    internal static JsonNode? ToNode(object value) => JsonSerializer.SerializeToNode(value, value.GetType(), compact);

    /// <summary>Throws when the node is invalid for the type.</summary>
    internal static object? FromNode(JsonNode node, Type type) => node.Deserialize(type, compact);

    static JsonSerializerOptions Options(bool indent) => new()
    {
        IncludeFields = true,
        IgnoreReadOnlyProperties = true,
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        WriteIndented = indent,
        TypeInfoResolver = JsonTypeInfoResolver.Combine(PackageJson.Default, new DefaultJsonTypeInfoResolver()),
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,   // Keeps non-ASCII names readable. The output is never embedded in HTML.
        Converters =
        {
            new EnumConverterFactory(),
            new FloatConverter(), new DoubleConverter(),
            new VectorConverter<Vector2>(2, static p => new(p[0], p[1]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Vector3>(3, static p => new(p[0], p[1], p[2]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Vector4>(4, static p => new(p[0], p[1], p[2], p[3]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Quaternion>(4, static p => new(p[0], p[1], p[2], p[3]),
                static (q, p) => new Vector4(q.X, q.Y, q.Z, q.W).CopyTo(p)),
        },
    };
}
