using System.Text.Json.Nodes;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>JSON for request bodies and configuration tables.</summary>
public static class JsonTools
{
    public static string ClassToJson(object value) => Json.WriteAll(value);

    /// <summary>Throws on text that does not match the type.</summary>
    public static T? JsonToClass<T>(string text) => Json.Parse<T>(text);

    /// <summary>Parses to an untyped tree; throws on malformed text.</summary>
    public static JsonNode? JsonToClass(string text) => JsonNode.Parse(text);
}
