using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Copies object trees by the members that their components mark as template.</summary>
static class Copier
{
    static readonly ConcurrentDictionary<Type, TemplateMember[]> members = new(), fields = new();

    public static SceneObject Copy(SceneObject source, Transform? parent)
    {
        var twins = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var copy = Build(source, parent, twins, active: false);
        copy.Name = source.Name + "(Clone)";
        foreach (var (from, to) in twins.Where(static t => t.Key is Component).ToArray()) Fill(from, to, twins);
        copy.Active = source.Active;
        return copy;
    }

    static SceneObject Build(SceneObject source, Transform? parent, Dictionary<object, object> twins, bool active)
    {
        var transform = (Transform)Activator.CreateInstance(source.Transform.GetType(), nonPublic: true)!;
        var copy = new SceneObject(source.Name, transform, parent, active) { Layer = source.Layer };
        twins[source] = copy;
        twins[source.Transform] = transform;
        foreach (var component in source.Components)
            if (component is not Transform && !component.Doomed) twins[component] = copy.Add(component.GetType());
        foreach (var child in source.Transform.Children) Build(child.Object, transform, twins, child.Object.Active);
        return copy;
    }

    static void Fill(object from, object to, Dictionary<object, object> twins)
    {
        foreach (var member in MembersOf(from.GetType()))
            member.Set(to, Translate(member.Get(from), twins));
    }

    static object? Translate(object? value, Dictionary<object, object> twins)
    {
        switch (value)
        {
            case null or string or Component or SceneObject: return value == null ? null : twins.GetValueOrDefault(value, value);
            case ValueType: return HoldsReferences(value.GetType()) ? Parts(value, FieldsOf(value.GetType()), twins) : value;
            case Array array:
                var items = (Array)array.Clone();
                if (HoldsReferences(array.GetType().GetElementType()!))
                    for (var i = 0; i < items.Length; i++) items.SetValue(Translate(items.GetValue(i), twins), i);
                return items;
            case IList list when value.GetType().IsGenericType:
                var copy = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (var item in list) copy.Add(Translate(item, twins));
                return copy;
            case IDictionary map when value.GetType().IsGenericType:
                var pairs = (IDictionary)Activator.CreateInstance(map.GetType())!;
                foreach (DictionaryEntry pair in map) pairs.Add(Translate(pair.Key, twins)!, Translate(pair.Value, twins));
                return pairs;
            default:
                // Plain classes go along when they have template members; all others are shared, as materials are.
                return MembersOf(value.GetType()) is { Length: > 0 } own ? Parts(value, own, twins) : value;
        }
    }

    static object Parts(object value, TemplateMember[] own, Dictionary<object, object> twins)
    {
        if (twins.TryGetValue(value, out var known)) return known;
        var copy = value is ValueType ? RuntimeHelpers.GetUninitializedObject(value.GetType()) : Activator.CreateInstance(value.GetType(), nonPublic: true)!;
        if (value is not ValueType) twins[value] = copy;
        foreach (var member in own) member.Set(copy, Translate(member.Get(value), twins));
        return copy;
    }

    internal static bool HoldsReferences(Type type) =>
        !type.IsValueType || !type.IsPrimitive && !type.IsEnum && FieldsOf(type).Any(static f => HoldsReferences(f.Type));

    /// <summary>All fields of a value type, read-only ones and those behind properties too.</summary>
    internal static TemplateMember[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
        [.. type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Select(TemplateMember.Of)]);

    /// <summary>The template members of a component kind, those of its bases first.</summary>
    public static TemplateMember[] MembersOf(Type type) => members.GetOrAdd(type, static type =>
    {
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = new List<TemplateMember>();
        for (var t = type; t != null && t != typeof(object); t = t.BaseType)
            found.InsertRange(0, t.GetMembers(own).Where(m => m.IsDefined(typeof(TemplateAttribute), false)).Select(TemplateMember.Of));
        return [.. found];
    });
}

sealed record TemplateMember(string Name, Type Type, Func<object?, object?> Get, Action<object?, object?> Set)
{
    public static TemplateMember Of(MemberInfo member) => member is PropertyInfo p
        ? new(p.Name, p.PropertyType, p.GetValue, p.SetValue)
        : new(member.Name, ((FieldInfo)member).FieldType, ((FieldInfo)member).GetValue, ((FieldInfo)member).SetValue);
}
