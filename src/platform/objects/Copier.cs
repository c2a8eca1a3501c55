using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;

namespace Tovix.Platform;

/// <summary>Copies object trees by the members that their components mark as template.</summary>
static class Copier
{
    static readonly ConcurrentDictionary<Type, TemplateMember[]> members = new();

    public static SceneObject Copy(SceneObject source, Transform? parent)
    {
        var twins = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var copy = Build(source, parent, twins, active: false);
        copy.Name = source.Name + "(Clone)";
        foreach (var (from, to) in twins)
            if (from is Component) Fill(from, to, twins);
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
            case null or string or ValueType: return value;
            case Array array:
                var items = (Array)array.Clone();
                if (!array.GetType().GetElementType()!.IsValueType)
                    for (var i = 0; i < items.Length; i++) items.SetValue(Translate(items.GetValue(i), twins), i);
                return items;
            case IList list when value.GetType().IsGenericType:
                var copy = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (var item in list) copy.Add(Translate(item, twins));
                return copy;
            default: return twins.GetValueOrDefault(value, value);
        }
    }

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
