using System.Text;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>Effects with their parameters, at most one of a kind.</summary>
public sealed class VolumeProfile
{
    static readonly Dictionary<string, Func<VolumeEffect>> kinds = [];

    static VolumeProfile()
    {
        Know<ToonOutline>();
        Know<AnimeLight>();
        Know<DepthOfField>();
        Know<MotionBlur>();
        Know<LensDistortion>();
        Know<ChromaticAberration>();
        Know<Bloom>();
        Know<Vignette>();
        Know<WhiteBalance>();
        Know<ColorAdjustments>();
        Know<LiftGammaGain>();
        Know<ShadowsMidtonesHighlights>();
        Know<Tonemapping>();
        Know<ColorLookup>();
        Know<FilmGrain>();
        Know<EnvironmentLook>();
        Know<ShadowLook>();
        Know<CharacterLook>();
    }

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
    public T Get<T>() where T : VolumeEffect, new() => Find<T>() ?? (T)Add(new T());

    /// <inheritdoc cref="Get{T}()"/>
    public VolumeEffect Get(Type kind) => effects.Find(e => e.GetType() == kind) ?? Add((VolumeEffect)Activator.CreateInstance(kind)!);

    /// <summary>For somebody who goes on from here: profiles from files are shared.</summary>
    public VolumeProfile Copy()
    {
        var copy = new VolumeProfile { Name = Name };
        foreach (var effect in effects)
        {
            var twin = copy.Get(effect.GetType());
            twin.Active = effect.Active;
            for (var i = 0; i < twin.Params.Length; i++) twin.Params[i].Become(effect.Params[i]);
        }
        return copy;
    }

    /// <summary>As a file for <see cref="Read"/>, which knows only active effects and overridden parameters. Equal profiles give equal texts.</summary>
    public string Write()
    {
        using var bytes = new MemoryStream();
        using (var json = new Utf8JsonWriter(bytes))
        {
            json.WriteStartObject();
            foreach (var effect in effects.OrderBy(static e => e.GetType().Name, StringComparer.Ordinal))
            {
                if (!effect.Active) continue;
                json.WriteStartObject(effect.GetType().Name);
                effect.Write(json);
                json.WriteEndObject();
            }
            json.WriteEndObject();
        }
        return Encoding.UTF8.GetString(bytes.ToArray());
    }

    VolumeEffect Add(VolumeEffect effect)
    {
        effects.Add(effect);
        return effect;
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
