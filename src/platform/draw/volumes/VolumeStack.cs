namespace Tovix.Platform;

/// <summary>Blends all enabled volumes: starts from the defaults and applies the overridden parameters of each active effect.</summary>
public sealed class VolumeStack
{
    readonly Dictionary<Type, VolumeEffect> results = [];
    long cachedVersion = -1;
    long version;

    /// <summary>The version of the last change to any blended result.</summary>
    internal long Version
    {
        get
        {
            Refresh();
            return Math.Max(version, Param.LastFix);
        }
    }

    /// <summary>Returns the blended result for one effect type. The effect runs if <see cref="VolumeEffect.Active"/> is set.</summary>
    public T Get<T>() where T : VolumeEffect, new()
    {
        if (!results.TryGetValue(typeof(T), out var result))
        {
            results[typeof(T)] = result = new T();
            cachedVersion = -1;
        }
        Refresh();
        return (T)result;
    }

    void Refresh()
    {
        var latest = Math.Max(Param.LastWrite, Volume.LastChange);
        if (cachedVersion == latest) return;
        cachedVersion = latest;
        foreach (var (kind, result) in results)
            if (Blend(kind, result)) result.Version = version = Changes.Next();
    }

    static bool Blend(Type kind, VolumeEffect result)
    {
        var active = false;
        var changed = false;
        for (var i = 0; i < result.Params.Length; i++)
        {
            var source = (Param?)null;
            foreach (var volume in Volume.All)
                if (ActiveIn(volume, kind) is { } effect && effect.Params[i].Override) source = effect.Params[i];
            changed |= source == null ? result.Params[i].Reset() : result.Params[i].SetResult(source);
        }
        foreach (var volume in Volume.All) active |= ActiveIn(volume, kind) != null;
        return changed | result.SetResultActive(active);
    }

    static VolumeEffect? ActiveIn(Volume volume, Type kind)
    {
        if (volume.Profile is not { } profile) return null;
        foreach (var effect in profile.Effects)
            if (effect.GetType() == kind && effect.Active) return effect;
        return null;
    }
}
