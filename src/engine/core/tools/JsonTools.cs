using System.Text.Json.Nodes;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>JSON for request bodies and configuration tables.</summary>
public static class JsonTools
{
    public static string ClassToJson(object value) => Json.Write(value);

    /// <summary>Null, with a log line, when the text does not fit.</summary>
    public static T? JsonToClass<T>(string text) where T : class => Json.Read<T>(text);

    /// <summary>For callers who look at the values themselves; throws on malformed text.</summary>
    public static JsonNode? JsonToClass(string text) => JsonNode.Parse(text);
}
