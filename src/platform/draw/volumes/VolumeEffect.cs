using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>
/// A group of effect parameters with an active flag. Subclasses declare them as public fields of type <see cref="Param{T}"/>.
/// </summary>
public abstract class VolumeEffect
{
    static readonly ConcurrentDictionary<Type, FieldInfo[]> fields = new();
    bool active;
    Param[]? parameters;

    /// <summary>
    /// In a profile: whether its overridden parameters apply. In a blended result: whether any volume has the effect active.
    /// </summary>
    public bool Active
    {
        get => active;
        set => Param.Write(ref active, value);
    }

    /// <summary>For a blended result: the version of its last change.</summary>
    internal long Version { get; set; }

    internal Param[] Params => parameters ??= Array.ConvertAll(FieldsOf(GetType()), f => (Param)f.GetValue(this)!);

    /// <summary>If the other effect, of the same type, is active: activates this one and copies the overridden parameters.</summary>
    public void MergeFrom(VolumeEffect other)
    {
        if (!other.Active) return;
        Active = true;
        for (var i = 0; i < Params.Length; i++)
            if (other.Params[i].Override) Params[i].CopyFrom(other.Params[i]);
    }

    internal Param? FindParam(string name)
    {
        var index = Array.FindIndex(FieldsOf(GetType()), f => f.Name == name);
        return index < 0 ? null : Params[index];
    }

    internal void Write(Utf8JsonWriter json)
    {
        var names = FieldsOf(GetType());
        for (var i = 0; i < Params.Length; i++)
            if (Params[i].Override) Params[i].Write(names[i].Name, json);
    }

    /// <summary>Sets the active flag of a blended result without invalidating the stack. Returns true if it changed.</summary>
    internal bool SetResultActive(bool value)
    {
        if (active == value) return false;
        active = value;
        return true;
    }

    static FieldInfo[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
        [.. type.GetFields().Where(f => f.FieldType.IsSubclassOf(typeof(Param))).OrderBy(f => f.MetadataToken)]);
}
