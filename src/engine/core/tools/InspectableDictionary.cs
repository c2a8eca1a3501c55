using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Tovix3.DataTypes;

/// <summary>
/// A dictionary stored as an ordered list of pairs, so that files and templates can hold it.
/// Pairs with a null key or value, and later duplicates of a key, are dropped on first use.
/// </summary>
public sealed class InspectableDictionary<TKey, TValue> : IEnumerable<KeyValuePair<TKey, TValue>> where TKey : notnull
{
    public sealed class KVP(TKey key, TValue value)
    {
        public TKey Key { get; set; } = key;
        public TValue Value { get; set; } = value;

        public void Deconstruct(out TKey key, out TValue value)
        {
            key = Key;
            value = Value;
        }
    }

    /// <summary>The serialized form.</summary>
    public List<KVP> items = [];
    Dictionary<TKey, KVP>? lookup;

    public InspectableDictionary() { }

    public InspectableDictionary(IEnumerable<KeyValuePair<TKey, TValue>> map)
    {
        foreach (var (key, value) in map) this[key] = value;
    }

    public int Count => Lookup.Count;
    public IEnumerable<TKey> Keys => Lookup.Keys;
    public IEnumerable<TValue> Values => items.Select(static p => p.Value);

    public TValue this[TKey key]
    {
        get => Lookup[key].Value;
        set
        {
            if (Lookup.TryGetValue(key, out var pair)) pair.Value = value;
            else Add(key, value);
        }
    }

    /// <summary>The pair at that position in the list.</summary>
    public KVP At(int position)
    {
        _ = Lookup;
        return items[position];
    }

    public void Add(TKey key, TValue value)
    {
        var pair = new KVP(key, value);
        Lookup.Add(key, pair);
        items.Add(pair);
    }

    public bool Remove(TKey key) => Lookup.Remove(key, out var pair) && items.Remove(pair);

    public void Clear()
    {
        items.Clear();
        lookup = null;
    }

    public bool ContainsKey(TKey key) => Lookup.ContainsKey(key);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value)
    {
        var found = Lookup.TryGetValue(key, out var pair);
        value = found ? pair!.Value : default;
        return found;
    }

    public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator()
    {
        _ = Lookup;
        foreach (var (key, value) in items) yield return new(key, value);
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    // Built lazily, because the list may be filled by deserialization.
    Dictionary<TKey, KVP> Lookup
    {
        get
        {
            if (lookup != null) return lookup;
            var built = new Dictionary<TKey, KVP>();
            items.RemoveAll(p => p.Key is null || p.Value is null || !built.TryAdd(p.Key, p));
            return lookup = built;
        }
    }
}
