using System.Text.Json.Nodes;
using Tovix.Platform;

namespace Tovix3.Tools;

/// <summary>A button of the filter menu. A filter's key has the form "category/name".</summary>
public sealed record FilterTile(string title, string key);

/// <summary>The catalogue of preset filters for cameras.</summary>
public static class FilterTools
{
    const string PresetFolder = "tovix3/filter/Post/";
    const string catalogue = PresetFolder + "filters";

    static readonly Lazy<JsonObject> config = new(static () => Parse(Resources.Load<string>(catalogue)));

    public static List<FilterTile> GetFilterTitle() =>
    [
        new("千禧", "00s"), new("卡通", "Toon"), new("复古", "Retro"), new("电影", "Film"), new("胶片", "cinefilm"), new("质感", "sense"),
        new("黑白", "Black_white"),
    ];

    /// <summary>Returns the filters of a category, or null if the category is unknown.</summary>
    public static List<FilterTile>? GetFilterNameList(FilterTile category) => GetFilterNameList(config.Value, category);

    internal static List<FilterTile>? GetFilterNameList(JsonObject config, FilterTile category) => config[category.key] is JsonArray filters
        ? [.. filters.Select(filter => new FilterTile((string)filter!["displayName"]!, $"{category.key}/{(string)filter["key"]!}"))]
        : null;

    /// <summary>Returns a copy of a filter's effects, or an empty profile if there is no such filter.</summary>
    public static VolumeProfile LoadPreset(string key)
    {
        var preset = Resources.Load<VolumeProfile>(PresetFolder + key);
        if (preset == null && key != "") Log.Warn($"There is no filter \"{key}\"");
        return preset?.Copy() ?? new();
    }

    /// <summary>
    /// The key of the filter that a profile started from, or an empty string. Cameras do not keep the key, but every filter has a
    /// lookup table that is named after it.
    /// </summary>
    public static string FindKey(VolumeProfile profile) => GetFilterTitle()
        .SelectMany(static category => GetFilterNameList(category) ?? [])
        .FirstOrDefault(filter => filter.key.Replace('/', '_') == profile.Find<ColorLookup>()?.Texture.Value?.Name)?.key ?? "";

    static JsonObject Parse(string? text)
    {
        if (text != null && JsonNode.Parse(text) is JsonObject list) return list;
        Log.Error($"{catalogue} is missing or holds no filters");
        return [];
    }
}
