using System.Text.Json;

namespace Tovix.Content;

/// <summary>A look for a camera: effects, and how its look-up picture bends the colours.</summary>
sealed class Filter
{
    static readonly JsonSerializerOptions options = new()
    {
        IncludeFields = true,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = System.Text.Json.Serialization.JsonUnmappedMemberHandling.Disallow,
    };

    public string Category = "", Key = "", DisplayName = "";
    /// <summary>Effect → parameter → value; colours as "#ffd9f2".</summary>
    public Dictionary<string, Dictionary<string, JsonElement>> Effects = [];
    public Grading Lookup = new();

    public static Filter[] ReadAll() => JsonSerializer.Deserialize<Filter[]>(Output.Data("filters.json"), options)!;
}
