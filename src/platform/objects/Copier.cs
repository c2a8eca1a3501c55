/*
 * Clones a scene object and its descendants in two passes. CopyHierarchy first creates all objects
 * and components and records each source with its copy in a map; CopyTemplateMembers then fills in
 * the marked members. CopyValue looks references up in that map, so those within the tree lead to
 * the copies, while those to objects outside it stay as they are. Members are found by reflection
 * and cached per type for all later copies.
 */
using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Copies object trees, including the component members marked with <see cref="TemplateAttribute"/>.</summary>
static class Copier
{
    static readonly ConcurrentDictionary<Type, TemplateMember[]> members = new();
    static readonly ConcurrentDictionary<Type, TemplateMember[]> fields = new();

    public static SceneObject Copy(SceneObject source, Transform? parent)
    {
        // Keys are compared by identity, so that two distinct objects that are equal by value
        // still get a copy each.
        var copies = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        // The root stays inactive until its members are set. Otherwise Created and TurnedOn would
        // run on components that still have default values.
        var copy = CopyHierarchy(source, parent, copies, active: false);
        copy.Name = source.Name + "(Clone)";
        // The array is a snapshot: CopyMembers adds plain objects to the map during this loop,
        // which would break a live enumeration. All components exist by now, so members can refer
        // to ones later in the tree.
        foreach (var (from, to) in copies.Where(static t => t.Key is Component).ToArray()) CopyTemplateMembers(from, to, copies);
        copy.Active = source.Active;
        return copy;
    }

    static SceneObject CopyHierarchy(SceneObject source, Transform? parent, Dictionary<object, object> copies, bool active)
    {
        var transform = (Transform)Activator.CreateInstance(source.Transform.GetType(), nonPublic: true)!;
        var copy = new SceneObject(source.Name, transform, parent, active) { Layer = source.Layer, Static = source.Static };
        copies[source] = copy;
        copies[source.Transform] = transform;
        // The transform was already passed to the SceneObject constructor, and components about to
        // be destroyed are left out.
        foreach (var component in source.Components)
            if (component is not Transform && !component.IsMarkedForDestroy) copies[component] = copy.Add(component.GetType());
        // Children get their own active flag at once, since the inactive root keeps them from
        // running.
        foreach (var child in source.Transform.Children) CopyHierarchy(child.Object, transform, copies, child.Object.Active);
        return copy;
    }

    static void CopyTemplateMembers(object from, object to, Dictionary<object, object> copies)
    {
        foreach (var member in MembersOf(from.GetType()))
            member.Set(to, CopyValue(member.Get(from), copies));
    }

    static object? CopyValue(object? value, Dictionary<object, object> copies)
    {
        switch (value)
        {
            case null or string or Component or SceneObject: return value == null ? null : copies.GetValueOrDefault(value, value);
            // A struct with references is copied by all its fields, marked or not; one without is
            // returned unchanged.
            case ValueType: return HoldsReferences(value.GetType()) ? CopyMembers(value, FieldsOf(value.GetType()), copies) : value;
            case Array array:
                var items = (Array)array.Clone();
                // Clone is shallow, so elements that may hold references are copied one by one.
                // The array from ClipPlayer.Clips becomes a new one with the same Clip objects,
                // because Clip has no template members.
                if (HoldsReferences(array.GetType().GetElementType()!))
                    for (var i = 0; i < items.Length; i++) items.SetValue(CopyValue(items.GetValue(i), copies), i);
                return items;
            case IList list when value.GetType().IsGenericType:
                var copy = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (var item in list) copy.Add(CopyValue(item, copies));
                return copy;
            case IDictionary map when value.GetType().IsGenericType:
                var pairs = (IDictionary)Activator.CreateInstance(map.GetType())!;
                // Keys are copied as well, so that a component used as a key is replaced by its
                // clone.
                foreach (DictionaryEntry pair in map) pairs.Add(CopyValue(pair.Key, copies)!, CopyValue(pair.Value, copies));
                return pairs;
            default:
                // Plain classes are copied if they have template members; all others, such as materials, are shared.
                return MembersOf(value.GetType()) is { Length: > 0 } Declared ? CopyMembers(value, Declared, copies) : value;
        }
    }

    static object CopyMembers(object value, TemplateMember[] Declared, Dictionary<object, object> copies)
    {
        // An object reached by two paths is copied once, and both paths get that copy.
        if (copies.TryGetValue(value, out var known)) return known;
        // Structs need no constructor call, because every field is set below. Classes need a
        // parameterless constructor, which may be private.
        var copy = value is ValueType
            ? RuntimeHelpers.GetUninitializedObject(value.GetType())
            : Activator.CreateInstance(value.GetType(), nonPublic: true)!;
        // Registered before its members are copied, so that a cycle back to this object finds the
        // copy and ends.
        if (value is not ValueType) copies[value] = copy;
        foreach (var member in Declared) member.Set(copy, CopyValue(member.Get(value), copies));
        return copy;
    }

    /// <summary>
    /// True for any reference type, strings included, and for structs that contain one at any
    /// depth. CurveKey has only two floats and gives false. Primitives must stop the recursion,
    /// since a primitive has a field of its own type.
    /// </summary>
    internal static bool HoldsReferences(Type type) =>
        !type.IsValueType || !type.IsPrimitive && !type.IsEnum && FieldsOf(type).Any(static f => HoldsReferences(f.Type));

    /// <summary>All fields of a value type, including read-only and backing fields.</summary>
    internal static TemplateMember[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
        [.. type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Select(TemplateMember.Of)]);

    /// <summary>The template members of a type, those of its base classes first.</summary>
    public static TemplateMember[] MembersOf(Type type) => members.GetOrAdd(type, static type =>
    {
        // Each base class is queried by itself, because reflection on a derived type does not
        // return the private members of its bases.
        const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = new List<TemplateMember>();
        for (var t = type; t != null && t != typeof(object); t = t.BaseType)
            found.InsertRange(0, t.GetMembers(Declared).Where(IsTemplate).Select(TemplateMember.Of));
        return [.. found];
    });

    static bool IsTemplate(MemberInfo member) => member.IsDefined(typeof(TemplateAttribute), false);
}

/// <summary>
/// Reads or writes one member of an object passed as the first argument. A struct must be passed
/// boxed, so that Set changes that box.
/// </summary>
sealed record TemplateMember(string Name, Type Type, Func<object?, object?> Get, Action<object?, object?> Set)
{
    /// <summary>
    /// Properties go through their accessors, so setter effects happen on the copy too: setting
    /// ClipPlayer.Default also adds the clip as a state.
    /// </summary>
    public static TemplateMember Of(MemberInfo member) => member is PropertyInfo p
        ? new(p.Name, p.PropertyType, p.GetValue, p.SetValue)
        : new(member.Name, ((FieldInfo)member).FieldType, ((FieldInfo)member).GetValue, ((FieldInfo)member).SetValue);
}
