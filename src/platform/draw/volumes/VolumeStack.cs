namespace Tovix.Platform;

/// <summary>What the volumes come to together: defaults, overlaid by the overridden parameters of each active effect.</summary>
public sealed class VolumeStack
{
    readonly Dictionary<Type, VolumeEffect> results = [];
    long asOf = -1, version;

    /// <summary>The change number of the last time a result came out different.</summary>
    internal long Version { get { Refresh(); return Math.Max(version, Param.LastFix); } }

    /// <summary>The result for one effect; it runs when <see cref="VolumeEffect.Active"/> is set.</summary>
    public T Get<T>() where T : VolumeEffect, new()
    {
        if (!results.TryGetValue(typeof(T), out var result))
        {
            results[typeof(T)] = result = new T();
            asOf = -1;
        }
        Refresh();
        return (T)result;
    }

    void Refresh()
    {
        var latest = Math.Max(Param.LastWrite, Volume.LastChange);
        if (asOf == latest) return;
        asOf = latest;
        foreach (var (kind, result) in results)
            if (Overlay(kind, result)) result.Version = version = Changes.Next();
    }

    static bool Overlay(Type kind, VolumeEffect result)
    {
        var (wanted, altered) = (false, false);
        for (var i = 0; i < result.Params.Length; i++)
        {
            var source = (Param?)null;
            foreach (var volume in Volume.All)
                if (ActiveIn(volume, kind) is { } effect && effect.Params[i].Override) source = effect.Params[i];
            altered |= source == null ? result.Params[i].Reset() : result.Params[i].Take(source);
        }
        foreach (var volume in Volume.All) wanted |= ActiveIn(volume, kind) != null;
        return altered | result.Switch(wanted);
    }

    static VolumeEffect? ActiveIn(Volume volume, Type kind)
    {
        if (volume.Profile is not { } profile) return null;
        foreach (var effect in profile.Effects)
            if (effect.GetType() == kind && effect.Active) return effect;
        return null;
    }
}
