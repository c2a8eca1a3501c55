using System.Text.Json;

namespace Tovix.Content;

/// <summary>A camera filter: post-processing effects and the colour grading of its lookup table.</summary>
sealed class Filter
{
    static readonly JsonSerializerOptions options = new()
    {
        IncludeFields = true,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = System.Text.Json.Serialization.JsonUnmappedMemberHandling.Disallow,
    };

    public string Category = "";
    public string Key = "";
    public string DisplayName = "";
    /// <summary>Effect → parameter → value. Colours are written as "#ffd9f2".</summary>
    public Dictionary<string, Dictionary<string, JsonElement>> Effects = [];
    public Grading Lookup = new();

    public static Filter[] ReadAll() => JsonSerializer.Deserialize<Filter[]>(Output.Data("filters.json"), options)!;
}
