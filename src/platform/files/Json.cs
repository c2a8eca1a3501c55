using System.Numerics;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tovix.Platform;

/// <summary>
/// Plain objects as JSON: public fields and settable properties by their exact names, enumerations by name or number
/// (as map keys too; written as numbers, keys as names), vectors as {"x", "y", …}. Unknown members are ignored, missing ones keep their defaults.
/// </summary>
public static class Json
{
    static readonly JsonSerializerOptions flat = Options(false), indented = Options(true);

    /// <summary>Null, with a log line that names <paramref name="source"/>, when the text does not fit.</summary>
    public static T? Read<T>(ReadOnlySpan<byte> utf8, string source = "The JSON text") where T : class
    {
        if (utf8.StartsWith("\uFEFF"u8)) utf8 = utf8[3..];
        try
        {
            if (JsonSerializer.Deserialize<T>(utf8, flat) is { } value) return value;
            Log.Error($"{source} is empty");
        }
        catch (Exception e) when (IsMisfit(e))
        {
            Log.Error($"{source} is not what was expected: {Reason(e)}");
        }
        return null;
    }

    /// <summary>For types known only at run time.</summary>
    internal static object? Read(string text, Type type, string source)
    {
        try { return JsonSerializer.Deserialize(text, type, flat); }
        catch (Exception e) when (IsMisfit(e)) { Log.Error($"{source} is not what was expected: {Reason(e)}"); }
        return null;
    }

    /// <summary>One line, however much of the text the message quotes.</summary>
    static string Reason(Exception e)
    {
        var line = e.Message.ReplaceLineEndings(" ");
        return line.Length > 300 ? $"{line[..300]}…" : line;
    }

    static bool IsMisfit(Exception e) => e is JsonException or NotSupportedException or InvalidOperationException or ArgumentException;

    /// <inheritdoc cref="Read{T}(ReadOnlySpan{byte}, string)"/>
    public static T? Read<T>(string text, string source = "The JSON text") where T : class =>
        Read<T>(System.Text.Encoding.UTF8.GetBytes(text), source);

    public static string Write<T>(T value, bool indent = false) => JsonSerializer.Serialize(value, indent ? indented : flat);

    internal static JsonNode? ToNode(object value) => JsonSerializer.SerializeToNode(value, value.GetType(), flat);

    /// <summary>Throws when it does not fit.</summary>
    internal static object? FromNode(JsonNode node, Type type) => node.Deserialize(type, flat);

    static JsonSerializerOptions Options(bool indent) => new()
    {
        IncludeFields = true,
        IgnoreReadOnlyProperties = true,
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        WriteIndented = indent,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,   // names stay readable; no text of ours lands in a web page
        Converters =
        {
            new EnumConverters(),
            new FloatConverter(), new DoubleConverter(),
            new VectorConverter<Vector2>(2, static p => new(p[0], p[1]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Vector3>(3, static p => new(p[0], p[1], p[2]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Vector4>(4, static p => new(p[0], p[1], p[2], p[3]), static (v, p) => v.CopyTo(p)),
            new VectorConverter<Quaternion>(4, static p => new(p[0], p[1], p[2], p[3]), static (q, p) => new Vector4(q.X, q.Y, q.Z, q.W).CopyTo(p)),
        },
    };
}
