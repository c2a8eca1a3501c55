using System.Text;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>A set of effects with their parameters, at most one of each type.</summary>
public sealed class VolumeProfile
{
    static readonly Dictionary<string, Func<VolumeEffect>> factories = [];

    static VolumeProfile()
    {
        Register<ToonOutline>();
        Register<AnimeLight>();
        Register<DepthOfField>();
        Register<MotionBlur>();
        Register<LensDistortion>();
        Register<ChromaticAberration>();
        Register<Bloom>();
        Register<Vignette>();
        Register<WhiteBalance>();
        Register<ColorAdjustments>();
        Register<LiftGammaGain>();
        Register<ShadowsMidtonesHighlights>();
        Register<Tonemapping>();
        Register<ColorLookup>();
        Register<FilmGrain>();
        Register<EnvironmentLook>();
        Register<ShadowLook>();
        Register<CharacterLook>();
    }

    readonly List<VolumeEffect> effects = [];

    public string Name { get; set; } = "";
    public IReadOnlyList<VolumeEffect> Effects => effects;

    /// <summary>Registers an effect type under its class name, so that profile files can use it.</summary>
    public static void Register<T>() where T : VolumeEffect, new() => factories[typeof(T).Name] = static () => new T();

    public T? Find<T>() where T : VolumeEffect
    {
        foreach (var effect in effects)
            if (effect is T found) return found;
        return null;
    }

    /// <summary>Returns the effect, adding it if it is missing (inactive, with nothing overridden).</summary>
    public T Get<T>() where T : VolumeEffect, new() => Find<T>() ?? (T)Add(new T());

    /// <inheritdoc cref="Get{T}()"/>
    public VolumeEffect Get(Type kind) => effects.Find(e => e.GetType() == kind) ?? Add((VolumeEffect)Activator.CreateInstance(kind)!);

    /// <summary>Returns a deep copy. Profiles loaded from files are shared, so copy them before editing.</summary>
    public VolumeProfile Copy()
    {
        var copy = new VolumeProfile { Name = Name };
        foreach (var effect in effects)
        {
            var effectCopy = copy.Get(effect.GetType());
            effectCopy.Active = effect.Active;
            for (var i = 0; i < effectCopy.Params.Length; i++) effectCopy.Params[i].CopyFrom(effect.Params[i]);
        }
        return copy;
    }

    /// <summary>
    /// Serializes the active effects and their overridden parameters for <see cref="Read"/>. Equal profiles give equal text.
    /// </summary>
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
    /// Parses a profile from JSON of the form { effect: { parameter: value } }. Listed effects are active and listed parameters
    /// overridden. Unknown names and invalid values are logged and skipped. Returns null if the text is not a profile.
    /// </summary>
    public static VolumeProfile? Read(string name, string json, Func<string, Texture?> textures)
    {
        try
        {
            using var document = JsonDocument.Parse(json);
            var profile = new VolumeProfile { Name = name };
            foreach (var entry in document.RootElement.EnumerateObject())
                if (factories.TryGetValue(entry.Name, out var make)) profile.effects.Add(Fill(name, make(), entry.Value, textures));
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
            var param = effect.FindParam(entry.Name);
            if (param?.Read(entry.Value, textures) == true) param.Override = true;
            else Log.Warn($"Effect profile {profile}: {effect.GetType().Name} takes no {entry.Name} = {entry.Value}");
        }
        return effect;
    }
}
