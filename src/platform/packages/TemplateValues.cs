using System.Collections;
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tovix.Platform;

/// <summary>
/// Template members of components as JSON and back. Objects and components of the same model are written as the number
/// of their node, meshes and materials as their numbers in the model; everything else as <see cref="Json"/> does.
/// </summary>
abstract class TemplateValues
{
    const int Deepest = 32;

    /// <summary>Its node and its kind are written already, by the model itself.</summary>
    public static bool IsInModel(TemplateMember member, Type component) =>
        typeof(Transform).IsAssignableFrom(component)
        || typeof(Renderer).IsAssignableFrom(component) && member.Name is "Mesh" or "Bones" or "Look";

    protected static IEnumerable<TemplateMember> PartsOf(Type type) =>
        type.IsValueType ? Copier.FieldsOf(type) : Copier.MembersOf(type);

    protected static bool HasParts(Type type) =>
        type.IsValueType ? Copier.HoldsReferences(type) : Copier.MembersOf(type).Length > 0;

    /// <summary>What the writer knows.</summary>
    public abstract class Writer : TemplateValues
    {
        protected abstract int? NumberOf(object thing);
        protected abstract string NameOf(Texture texture);

        public JsonNode? Write(object? value, int depth = 0)
        {
            if (value == null || depth > Deepest) return null;
            switch (value)
            {
                case SceneObject or Component or Mesh or Material:
                    if (NumberOf(value) is { } number) return number;
                    Log.Warn($"The template leaves out {value}, which is not part of it");
                    return null;
                case Texture texture: return NameOf(texture);
                case Properties properties: return Json.ToNode(MaterialFile.Of(properties, NameOf));
                case string: return Json.ToNode(value);
                case IDictionary map:
                    var pairs = new JsonObject();
                    foreach (DictionaryEntry pair in map) pairs[pair.Key.ToString()!] = Write(pair.Value, depth + 1);
                    return pairs;
                case IList list: return new JsonArray([.. list.Cast<object?>().Select(item => Write(item, depth + 1))]);
            }
            if (!HasParts(value.GetType())) return Json.ToNode(value);
            var parts = new JsonObject();
            foreach (var part in PartsOf(value.GetType())) parts[part.Name] = Write(part.Get(value), depth + 1);
            return parts;
        }
    }

    /// <summary>What the reader knows. Whatever does not fit throws <see cref="JsonException"/> or its like.</summary>
    public abstract class Reader : TemplateValues
    {
        protected abstract object? Thing(Type type, int number);
        protected abstract Texture? TextureNamed(string name);

        public object? Read(JsonNode? node, Type type)
        {
            if (node == null) return null;
            if (typeof(Component).IsAssignableFrom(type) || type == typeof(SceneObject) || type == typeof(Mesh) || type == typeof(Material))
                return Thing(type, node.GetValue<int>());
            if (typeof(Texture).IsAssignableFrom(type)) return TextureNamed(node.GetValue<string>());
            if (type == typeof(Properties))
            {
                var properties = new Properties();
                ((MaterialFile)Json.FromNode(node, typeof(MaterialFile))!).Fill(properties, TextureNamed);
                return properties;
            }
            if (type.IsArray) return ReadArray(node.AsArray(), type.GetElementType()!);
            if (type.IsGenericType && typeof(IDictionary).IsAssignableFrom(type)) return ReadMap(node.AsObject(), type);
            if (type.IsGenericType && typeof(IList).IsAssignableFrom(type))
            {
                var list = (IList)Activator.CreateInstance(type)!;
                foreach (var item in node.AsArray()) list.Add(Read(item, type.GenericTypeArguments[0]));
                return list;
            }
            if (!HasParts(type)) return Json.FromNode(node, type);
            var value = type.IsValueType ? RuntimeHelpers.GetUninitializedObject(type) : Activator.CreateInstance(type, nonPublic: true)!;
            Fill(value, type, node.AsObject());
            return value;
        }

        /// <summary>Members that the file lacks keep their values.</summary>
        public void Fill(object target, Type type, JsonObject from)
        {
            foreach (var part in PartsOf(type))
                if (from.TryGetPropertyValue(part.Name, out var node) && (node != null || !part.Type.IsValueType))
                    part.Set(target, Read(node, part.Type));
        }

        Array ReadArray(JsonArray items, Type type)
        {
            var array = Array.CreateInstance(type, items.Count);
            for (var i = 0; i < array.Length; i++)
                if (Read(items[i], type) is { } item) array.SetValue(item, i);
            return array;
        }

        IDictionary ReadMap(JsonObject pairs, Type type)
        {
            var map = (IDictionary)Activator.CreateInstance(type)!;
            var (key, value) = (type.GenericTypeArguments[0], type.GenericTypeArguments[1]);
            foreach (var (name, node) in pairs)
                map[key == typeof(string) ? name : key.IsEnum ? Enum.Parse(key, name) : Convert.ChangeType(name, key, System.Globalization.CultureInfo.InvariantCulture)] = Read(node, value);
            return map;
        }
    }
}
