using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Tovix3.DataTypes;

/// <summary>
/// A dictionary stored as an ordered list of pairs, so that files and templates can hold it.
/// Pairs with a null key or value, and later duplicates of a key, are dropped on first use.
/// </summary>
public sealed class InspectableDictionary<TKey, TValue> : IDictionary<TKey, TValue> where TKey : notnull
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

    public static implicit operator InspectableDictionary<TKey, TValue>(Dictionary<TKey, TValue> map) => new(map);
    public static implicit operator Dictionary<TKey, TValue>(InspectableDictionary<TKey, TValue> inspectable) => new(inspectable);

    public int Count => Lookup.Count;
    public ICollection<TKey> Keys => Lookup.Keys;
    public ICollection<TValue> Values => [.. Lookup.Values.Select(static pair => pair.Value)];
    public bool IsReadOnly => false;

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

    public void Add(KeyValuePair<TKey, TValue> pair) => Add(pair.Key, pair.Value);

    /// <summary>Removes the pair's key, whatever its value.</summary>
    public bool Remove(KeyValuePair<TKey, TValue> pair) => Remove(pair.Key);

    public bool Contains(KeyValuePair<TKey, TValue> pair) => TryGetValue(pair.Key, out var value) && Equals(value, pair.Value);

    public void CopyTo(KeyValuePair<TKey, TValue>[] array, int start)
    {
        foreach (var pair in this) array[start++] = pair;
    }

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
    Dictionary<TKey, KVP> Lookup => lookup ??= InspectorToDictionary();

    Dictionary<TKey, KVP> InspectorToDictionary()
    {
        var built = new Dictionary<TKey, KVP>();
        items.RemoveAll(p => p.Key is null || p.Value is null || !built.TryAdd(p.Key, p));
        return built;
    }
}
