using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Named shader values: numbers, vectors, colours, matrices and textures. Names that a shader does not declare are ignored.
/// </summary>
public sealed class Properties
{
    internal struct Entry
    {
        public int Id;
        public Vector4 Number;
        public object? Reference;   // a Texture or a boxed matrix
    }

    static readonly Dictionary<string, int> ids = [];
    static readonly List<string> names = [];
    Entry[] entries = [];
    int count;
    long version = Changes.Next();

    /// <summary>The version of the last change, including changes to the contents of the textures.</summary>
    public long Version
    {
        get
        {
            var newest = version;
            foreach (ref readonly var entry in Entries)
                if (entry.Reference is Texture texture) newest = Math.Max(newest, texture.Version);
            return newest;
        }
    }

    public bool IsEmpty => count == 0;
    internal ReadOnlySpan<Entry> Entries => entries.AsSpan(0, count);

    /// <summary>Interns a property name. The id is stable for the lifetime of the process.</summary>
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
        if (Find(Id(name)) is { Reference: Matrix4x4 old } && old == value) return;
        Put(name, default, value);
    }

    /// <summary>Setting null removes the property.</summary>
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

    /// <summary>Replaces all values with those of another set, reusing the array if it is large enough.</summary>
    internal void CopyFrom(Properties other)
    {
        if (entries.Length < other.count) entries = new Entry[other.entries.Length];
        else Array.Clear(entries, 0, count);
        other.Entries.CopyTo(entries);
        count = other.count;
        version = Changes.Next();
    }

    /// <summary>Whether an older copy has the same values, and none of its textures has been redrawn since.</summary>
    internal bool IsLike(Properties older)
    {
        if (count != older.count) return false;
        for (var i = 0; i < count; i++)
        {
            ref readonly var entry = ref entries[i];
            ref readonly var before = ref older.entries[i];
            if (entry.Id != before.Id || entry.Number != before.Number || !Equals(entry.Reference, before.Reference)
                || entry.Reference is Texture texture && texture.Version > older.version) return false;
        }
        return true;
    }

    void Put(string name, Vector4 number, object? reference)
    {
        var id = Id(name);
        for (var i = 0; i < count; i++)
        {
            ref var entry = ref entries[i];
            if (entry.Id != id) continue;
            if (entry.Number == number && ReferenceEquals(entry.Reference, reference)) return;
            entry.Number = number;
            entry.Reference = reference;
            version = Changes.Next();
            return;
        }
        if (count == entries.Length) Array.Resize(ref entries, Math.Max(8, count * 2));
        entries[count++] = new() { Id = id, Number = number, Reference = reference };
        version = Changes.Next();
    }

    internal Entry? Find(int id)
    {
        foreach (ref readonly var entry in Entries)
            if (entry.Id == id) return entry;
        return null;
    }

    /// <summary>Converts between numeric types; any other type mismatch gives the default value.</summary>
    internal static T? Read<T>(in Entry entry)
    {
        var n = entry.Number;
        if (typeof(T) == typeof(float)) return (T)(object)n.X;
        if (typeof(T) == typeof(int)) return (T)(object)(int)MathF.Round(n.X);
        if (typeof(T) == typeof(bool)) return (T)(object)(n.X != 0);
        if (typeof(T) == typeof(Vector2)) return (T)(object)new Vector2(n.X, n.Y);
        if (typeof(T) == typeof(Vector3)) return (T)(object)new Vector3(n.X, n.Y, n.Z);
        if (typeof(T) == typeof(Vector4)) return (T)(object)n;
        return entry.Reference is T reference ? reference : default;
    }
}
