using System.Text.Json;

namespace Tovix.Platform;

/// <summary>Effects with their parameters, at most one of a kind.</summary>
public sealed class VolumeProfile
{
    static readonly Dictionary<string, Func<VolumeEffect>> kinds = [];
    readonly List<VolumeEffect> effects = [];

    public string Name { get; set; } = "";
    public IReadOnlyList<VolumeEffect> Effects => effects;

    /// <summary>Makes a kind of effect known to profile files, under its class name.</summary>
    public static void Know<T>() where T : VolumeEffect, new() => kinds[typeof(T).Name] = static () => new T();

    public T? Find<T>() where T : VolumeEffect
    {
        foreach (var effect in effects)
            if (effect is T found) return found;
        return null;
    }

    /// <summary>Adds a missing effect: inactive, nothing overridden.</summary>
    public T Get<T>() where T : VolumeEffect, new()
    {
        if (Find<T>() is { } found) return found;
        var added = new T();
        effects.Add(added);
        return added;
    }

    /// <summary>
    /// A file is JSON, effect → parameter → value; what it names is active and overridden. Null for what is no such file;
    /// names that nobody knows and values that do not fit are logged and left out.
    /// </summary>
    public static VolumeProfile? Read(string name, string json, Func<string, Texture?> textures)
    {
        try
        {
            using var document = JsonDocument.Parse(json);
            var profile = new VolumeProfile { Name = name };
            foreach (var entry in document.RootElement.EnumerateObject())
                if (kinds.TryGetValue(entry.Name, out var make)) profile.effects.Add(Fill(name, make(), entry.Value, textures));
                else Log.Warn($"Effect profile {name}: there is no effect \"{entry.Name}\"");
            return profile;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException)
        {
            Log.Error($"{name} is not an effect profile: {e.Message}");
            return null;
        }
    }

    static VolumeEffect Fill(string profile, VolumeEffect effect, JsonElement values, Func<string, Texture?> textures)
    {
        effect.Active = true;
        foreach (var entry in values.EnumerateObject())
        {
            var param = effect.Named(entry.Name);
            if (param?.Read(entry.Value, textures) == true) param.Override = true;
            else Log.Warn($"Effect profile {profile}: {effect.GetType().Name} takes no {entry.Name} = {entry.Value}");
        }
        return effect;
    }
}
