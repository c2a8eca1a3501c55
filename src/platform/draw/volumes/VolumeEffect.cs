using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>A group of parameters with a switch. Subclasses declare them as public fields of type <see cref="Param{T}"/>.</summary>
public abstract class VolumeEffect
{
    static readonly ConcurrentDictionary<Type, FieldInfo[]> fields = new();
    bool active;
    Param[]? parameters;

    /// <summary>In a profile: lays its overridden parameters over the result. In the result: some volume has it active.</summary>
    public bool Active
    {
        get => active;
        set => Param.Write(ref active, value);
    }

    /// <summary>Of a result: the change number of the last time it came out different.</summary>
    internal long Version { get; set; }

    internal Param[] Params => parameters ??= Array.ConvertAll(FieldsOf(GetType()), f => (Param)f.GetValue(this)!);

    /// <summary>If the other effect, of the same type, is active: activates this one and copies the overridden parameters.</summary>
    public void MergeFrom(VolumeEffect other)
    {
        if (!other.Active) return;
        Active = true;
        for (var i = 0; i < Params.Length; i++)
            if (other.Params[i].Override) Params[i].Become(other.Params[i]);
    }

    internal Param? Named(string name)
    {
        var at = Array.FindIndex(FieldsOf(GetType()), f => f.Name == name);
        return at < 0 ? null : Params[at];
    }

    internal void Write(Utf8JsonWriter json)
    {
        var names = FieldsOf(GetType());
        for (var i = 0; i < Params.Length; i++)
            if (Params[i].Override) Params[i].Write(names[i].Name, json);
    }

    /// <summary>True when that altered it. Does not count as a write of the program's.</summary>
    internal bool Switch(bool on)
    {
        if (active == on) return false;
        active = on;
        return true;
    }

    static FieldInfo[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
        [.. type.GetFields().Where(f => f.FieldType.IsSubclassOf(typeof(Param))).OrderBy(f => f.MetadataToken)]);
}
