using System.Runtime.CompilerServices;

namespace Zarn;

/// <summary>The snap areas of each object, made on first request. They do not follow later changes of its mesh or sprite.</summary>
public sealed class Object2ObjectSnapDataDb : Singleton<Object2ObjectSnapDataDb>
{
    readonly ConditionalWeakTable<SceneObject, Object2ObjectSnapData> cache = [];

    public Object2ObjectSnapData? GetObject2ObjectSnapData(SceneObject item)
    {
        if (cache.TryGetValue(item, out var data)) return data;
        data = new();
        if (!data.Initialize(item)) return null;
        cache.Add(item, data);
        return data;
    }
}
