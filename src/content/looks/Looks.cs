using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Generates the camera filters: their volume profiles, their lookup textures and the list for the menus.</summary>
static class Looks
{
    const int Levels = 32;   // The lookup table's size per channel.

    public static void Make(Output output)
    {
        var filters = Filter.ReadAll();
        output.BuiltIn.AddProfile("DefaultVolumeProfile",
            new Dictionary<string, Dictionary<string, object>> { ["Tonemapping"] = new() { ["Mode"] = "Neutral" } });
        output.BuiltIn.AddData("tovix3/filter/Post/filters", filters.GroupBy(f => f.Category).ToDictionary(
            category => category.Key,
            category => category.Select(f => new Dictionary<string, string> { ["displayName"] = f.DisplayName, ["key"] = f.Key })
                .ToArray()));
        foreach (var filter in filters)
        {
            output.BuiltIn.AddTexture($"tovix3/filter/{filter.Category}_{filter.Key}", new Texture(Strip(filter.Lookup), mips: false),
                mips: false);
            output.BuiltIn.AddProfile($"tovix3/filter/Post/{filter.Category}/{filter.Key}", filter.Effects.ToDictionary(
                effect => effect.Key, effect => effect.Value.ToDictionary(param => param.Key, param => Value(param.Value))));
        }
    }

    /// <summary>
    /// Lays out the lookup table as a row of tiles, one per blue level. In each tile, red increases rightwards and green upwards.
    /// </summary>
    static Pixels Strip(Grading grading)
    {
        var strip = new Pixels(Levels * Levels, Levels);
        for (var green = 0; green < Levels; green++)
            for (var x = 0; x < strip.Width; x++)
                strip[x, green] = new(grading.Apply(new Vector3(x % Levels, green, x / Levels) / (Levels - 1)), 1);
        return strip;
    }

    static object Value(JsonElement value)
    {
        if (value.ValueKind != JsonValueKind.String || value.GetString() is not ['#', ..] and not null) return value;
        var color = Colors.Read(value.GetString()!);
        return new[] { color.X, color.Y, color.Z };
    }
}
