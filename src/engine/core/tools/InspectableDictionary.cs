namespace Tovix3.DataTypes;

/// <summary>A dictionary that is stored as an ordered list of pairs, so that files and templates can hold it.</summary>
public sealed class InspectableDictionary<TKey, TValue> : OrderedDictionary<TKey, TValue>, ICollection<KeyValuePair<TKey, TValue>>
    where TKey : notnull
{
    public record struct KVP(TKey Key, TValue Value);

    public InspectableDictionary() { }

    /// <summary>Of a repeated key, the last value counts.</summary>
    public InspectableDictionary(IEnumerable<KeyValuePair<TKey, TValue>> map)
    {
        foreach (var (key, value) in map) this[key] = value;
    }

    /// <summary>The stored form. Pairs with a null key or value, and later duplicates of a key, are dropped when it is set.</summary>
    public List<KVP> items
    {
        get => [.. this.Select(static pair => new KVP(pair.Key, pair.Value))];
        set
        {
            Clear();
            foreach (var (key, item) in value)
                if (key is not null && item is not null) TryAdd(key, item);
        }
    }

    /// <summary>Removes the pair's key, whatever its value.</summary>
    public bool Remove(KeyValuePair<TKey, TValue> pair) => Remove(pair.Key);

    public static implicit operator InspectableDictionary<TKey, TValue>(Dictionary<TKey, TValue> map) => new(map);
    public static implicit operator Dictionary<TKey, TValue>(InspectableDictionary<TKey, TValue> inspectable) => new(inspectable);
}
