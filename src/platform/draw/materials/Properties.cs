using System.Numerics;

namespace Tovix.Platform;

/// <summary>Named values for a shader: numbers, vectors, colours, matrices, textures. A name that the shader lacks does no harm.</summary>
public sealed class Properties
{
    internal struct Entry
    {
        public int Id;
        public Vector4 Number;
        public object? Thing;   // a Texture or a boxed matrix
    }

    static readonly Dictionary<string, int> ids = [];
    static readonly List<string> names = [];
    Entry[] entries = [];
    int count;
    long version = Changes.Next();

    /// <summary>The change number of the last write, those into the textures included.</summary>
    public long Version
    {
        get
        {
            var newest = version;
            foreach (ref readonly var entry in Entries)
                if (entry.Thing is Texture texture) newest = Math.Max(newest, texture.Version);
            return newest;
        }
    }

    public bool IsEmpty => count == 0;
    internal ReadOnlySpan<Entry> Entries => entries.AsSpan(0, count);

    /// <summary>One number for each name, for the whole run of the program.</summary>
    internal static int Id(string name)
    {
        if (ids.TryGetValue(name, out var id)) return id;
        names.Add(name);
        return ids[name] = names.Count;
    }

    internal static string NameOf(int id) => names[id - 1];

    public void Set(string name, float value) => Put(name, new(value), null);
    public void Set(string name, int value) => Put(name, new(value), null);
    public void Set(string name, bool value) => Put(name, new(value ? 1 : 0), null);
    public void Set(string name, Vector2 value) => Put(name, new(value, 0, 0), null);
    public void Set(string name, Vector3 value) => Put(name, new(value, 1), null);
    public void Set(string name, Vector4 value) => Put(name, value, null);
    public void Set(string name, Matrix4x4 value)
    {
        if (Find(Id(name)) is { Thing: Matrix4x4 old } && old == value) return;
        Put(name, default, value);
    }
    /// <summary>Null takes the texture away again.</summary>
    public void Set(string name, Texture? value)
    {
        if (value == null) Remove(name);
        else Put(name, default, value);
    }

    public bool Has(string name) => Find(Id(name)) != null;

    public void Remove(string name)
    {
        var id = Id(name);
        for (var i = 0; i < count; i++)
        {
            if (entries[i].Id != id) continue;
            entries[i] = entries[--count];
            entries[count] = default;
            version = Changes.Next();
            return;
        }
    }

    public void Clear()
    {
        if (count == 0) return;
        Array.Clear(entries, 0, count);
        count = 0;
        version = Changes.Next();
    }

    public Properties Copy() => new() { entries = entries[..count], count = count };

    /// <summary>Takes over the other's values without a new array when there is room.</summary>
    internal void Become(Properties other)
    {
        if (entries.Length < other.count) entries = new Entry[other.entries.Length];
        else Array.Clear(entries, 0, count);
        other.Entries.CopyTo(entries);
        count = other.count;
        version = Changes.Next();
    }

    void Put(string name, Vector4 number, object? thing)
    {
        var id = Id(name);
        for (var i = 0; i < count; i++)
        {
            ref var entry = ref entries[i];
            if (entry.Id != id) continue;
            if (entry.Number == number && ReferenceEquals(entry.Thing, thing)) return;
            (entry.Number, entry.Thing) = (number, thing);
            version = Changes.Next();
            return;
        }
        if (count == entries.Length) Array.Resize(ref entries, Math.Max(8, count * 2));
        entries[count++] = new() { Id = id, Number = number, Thing = thing };
        version = Changes.Next();
    }

    internal Entry? Find(int id)
    {
        foreach (ref readonly var entry in Entries)
            if (entry.Id == id) return entry;
        return null;
    }

    /// <summary>Numbers convert between kinds; anything else that does not fit reads as nothing.</summary>
    internal static T? Read<T>(in Entry entry)
    {
        var n = entry.Number;
        if (typeof(T) == typeof(float)) return (T)(object)n.X;
        if (typeof(T) == typeof(int)) return (T)(object)(int)MathF.Round(n.X);
        if (typeof(T) == typeof(bool)) return (T)(object)(n.X != 0);
        if (typeof(T) == typeof(Vector2)) return (T)(object)new Vector2(n.X, n.Y);
        if (typeof(T) == typeof(Vector3)) return (T)(object)new Vector3(n.X, n.Y, n.Z);
        if (typeof(T) == typeof(Vector4)) return (T)(object)n;
        return entry.Thing is T thing ? thing : default;
    }
}
