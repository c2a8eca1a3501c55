/*
 * Wraps a dictionary and turns it into a key list and a value list for storage, paired by index.
 * Reading Stored fills the lists and hands them out; setting it rebuilds the dictionary from them.
 */
namespace Zarn;

/// <summary>A dictionary for template members. It is stored and copied as two parallel lists.</summary>
public class SerializableDictionary<TKey, TValue> where TKey : notnull
{
    List<TKey> serializedKeys = [];
    List<TValue> serializedValues = [];

    /// <summary>
    /// Replaced by a new instance when dead keys are removed or stored data is loaded, so don't
    /// hold on to a reference.
    /// </summary>
    public Dictionary<TKey, TValue> Dictionary { get; private set; } = [];

    [Template]
    internal (List<TKey> Keys, List<TValue> Values) Stored
    {
        get
        {
            OnBeforeSerialize();
            var stored = (serializedKeys, serializedValues);
            // The filled lists now belong to the caller, so fresh ones take their place here.
            // Reading this property also removes dead keys from the live dictionary.
            serializedKeys = [];
            serializedValues = [];
            return stored;
        }
        set
        {
            (serializedKeys, serializedValues) = value;
            OnAfterDeserialize();
        }
    }

    public TValue this[TKey key] { get => Dictionary[key]; set => Dictionary[key] = value; }

    public void Add(TKey key, TValue value) => Dictionary.Add(key, value);
    public bool ContainsKey(TKey key) => Dictionary.ContainsKey(key);
    public void Clear() => Dictionary.Clear();

    public void Copy(SerializableDictionary<TKey, TValue> other)
    {
        // Copying from itself would otherwise clear the data before reading it.
        if (other == this) return;
        Clear();
        foreach (var (key, value) in other.Dictionary) Add(key, value);
    }

    /// <summary>Drops the pairs whose key is a destroyed object or component.</summary>
    public void RemoveNullKeys() => Dictionary = Dictionary.Where(pair => IsAlive(pair.Key)).ToDictionary();

    public virtual void OnBeforeSerialize()
    {
        RemoveNullKeys();
        serializedKeys = [.. Dictionary.Keys];
        serializedValues = [.. Dictionary.Values];
    }

    public virtual void OnAfterDeserialize()
    {
        // Zip stops at the shorter list, so surplus keys or values are dropped. A duplicate key
        // throws.
        Dictionary = serializedKeys.Zip(serializedValues).ToDictionary();
        serializedKeys = [];
        serializedValues = [];
    }

    static bool IsAlive(TKey key) => key switch
    {
        SceneObject item => item.Alive(),
        Component component => component.Alive(),
        _ => true,
    };
}
