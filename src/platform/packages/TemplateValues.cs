/*
 * Converts object graphs to JSON nodes and back, descending through the members that Copier lists.
 * Writer.Write goes by the runtime type of each value, while Reader.Read goes by the declared
 * type, because the JSON carries no type names. The two must agree on the form of each type, so a
 * new kind of value needs a branch in both. Subclasses supply the lookups between references and
 * their indices or names. Read and Fill call each other to reach nested objects.
 */
using System.Collections;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tovix.Platform;

/// <summary>
/// Serializes the [Template] members of components. References to objects and components of the same model are stored as node indices,
/// meshes and materials as glTF indices, and all other values through <see cref="Json"/>.
/// </summary>
abstract class TemplateValues
{
    /// <summary>
    /// Ends the recursion on reference cycles: the outermost value has depth 0, depth 32 is still
    /// written, and anything at 33 becomes null.
    /// </summary>
    const int MaxDepth = 32;

    /// <summary>True for members that glTF stores natively, which are therefore left out of the extras.</summary>
    public static bool IsStoredByGltf(TemplateMember member, Type component) =>
        typeof(Transform).IsAssignableFrom(component)
        || typeof(Renderer).IsAssignableFrom(component)
            && member.Name is nameof(MeshRenderer.Mesh) or nameof(SkinnedRenderer.Bones) or nameof(Renderer.MaterialState);

    protected static IEnumerable<TemplateMember> MembersOf(Type type) =>
        type.IsValueType ? Copier.FieldsOf(type) : Copier.MembersOf(type);

    /// <summary>
    /// Decides whether a value is split into members or handed whole to Json. A struct is split
    /// when it holds references, which need the index lookup, and a class when it has at least one
    /// listed member.
    /// </summary>
    protected static bool HasMembers(Type type) =>
        type.IsValueType ? Copier.HoldsReferences(type) : Copier.MembersOf(type).Length > 0;

    /// <summary>The serializing half. A subclass maps references to indices and names.</summary>
    public abstract class Writer : TemplateValues
    {
        protected abstract int? IndexOf(object value);
        protected abstract string NameOf(Texture texture);

        public JsonNode? Write(object? value, int depth = 0)
        {
            if (value == null || depth > MaxDepth) return null;
            switch (value)
            {
                case SceneObject or Component or Mesh or Material:
                    // Without an index the reference becomes null, so one stray reference does not
                    // fail the whole write.
                    if (IndexOf(value) is { } index) return index;
                    Log.Warn($"The template leaves out {value}, which is not part of it");
                    return null;
                case Texture texture: return NameOf(texture);
                case Properties properties: return Json.ToNode(MaterialFile.Of(properties, NameOf));
                case string: return Json.ToNode(value);
                case IDictionary map:
                    var pairs = new JsonObject();
                    foreach (DictionaryEntry pair in map) pairs[pair.Key.ToString()!] = Write(pair.Value, depth + 1);
                    return pairs;
                // Arrays come here too. Items that cannot be written stay as nulls, so the others
                // keep their positions.
                case IList list: return new JsonArray([.. list.Cast<object?>().Select(item => Write(item, depth + 1))]);
            }
            if (!HasMembers(value.GetType())) return Json.ToNode(value);
            var members = new JsonObject();
            foreach (var member in MembersOf(value.GetType())) members[member.Name] = Write(member.Get(value), depth + 1);
            return members;
        }
    }

    /// <summary>The deserializing half. Invalid data throws <see cref="JsonException"/> or a similar exception.</summary>
    public abstract class Reader : TemplateValues
    {
        protected abstract object? Resolve(Type type, int index);
        protected abstract Texture? FindTexture(string name);

        public object? Read(JsonNode? node, Type type)
        {
            if (node == null) return null;
            if (typeof(Component).IsAssignableFrom(type) || type == typeof(SceneObject) || type == typeof(Mesh) || type == typeof(Material))
                return Resolve(type, node.GetValue<int>());
            if (typeof(Texture).IsAssignableFrom(type)) return FindTexture(node.GetValue<string>());
            if (type == typeof(Properties))
            {
                var properties = new Properties();
                ((MaterialFile)Json.FromNode(node, typeof(MaterialFile))!).Fill(properties, FindTexture);
                return properties;
            }
            if (type.IsArray) return ReadArray(node.AsArray(), type.GetElementType()!);
            if (type.IsGenericType && typeof(IDictionary).IsAssignableFrom(type)) return ReadMap(node.AsObject(), type);
            // The item type is read from the declared type itself, which must be a concrete
            // generic list: the interface IList<T> does not pass this test.
            if (type.IsGenericType && typeof(IList).IsAssignableFrom(type))
            {
                var list = (IList)Activator.CreateInstance(type)!;
                foreach (var item in node.AsArray()) list.Add(Read(item, type.GenericTypeArguments[0]));
                return list;
            }
            if (!HasMembers(type)) return Json.FromNode(node, type);
            // A struct starts zeroed, without a constructor, and boxed so that Fill can set its
            // members in place. A class runs its constructor, even a private one, so members
            // missing from the JSON keep its defaults.
            var value = type.IsValueType ? RuntimeHelpers.GetUninitializedObject(type) : Activator.CreateInstance(type, nonPublic: true)!;
            Fill(value, type, node.AsObject());
            return value;
        }

        /// <summary>Members that are missing from the JSON keep their current values.</summary>
        public void Fill(object target, Type type, JsonObject from)
        {
            // A JSON null clears a member of a reference type but leaves one of a value type as it
            // is.
            foreach (var member in MembersOf(type))
                if (from.TryGetPropertyValue(member.Name, out var node) && (node != null || !member.Type.IsValueType))
                    member.Set(target, Read(node, member.Type));
        }

        Array ReadArray(JsonArray items, Type type)
        {
            var array = Array.CreateInstance(type, items.Count);
            // Null items are passed over, which leaves the element at its default, such as 0 in an
            // int array.
            for (var i = 0; i < array.Length; i++)
                if (Read(items[i], type) is { } item) array.SetValue(item, i);
            return array;
        }

        IDictionary ReadMap(JsonObject pairs, Type type)
        {
            var map = (IDictionary)Activator.CreateInstance(type)!;
            var key = type.GenericTypeArguments[0];
            var value = type.GenericTypeArguments[1];
            foreach (var (name, node) in pairs)
                map[ParseKey(name, key)] = Read(node, value);
            return map;
        }

        /// <summary>
        /// Enums need their own branch because Convert.ChangeType cannot make one from text. An
        /// unknown name throws, which ends the whole read.
        /// </summary>
        static object ParseKey(string text, Type type) =>
            type.IsEnum ? Enum.Parse(type, text) : Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
    }
}
