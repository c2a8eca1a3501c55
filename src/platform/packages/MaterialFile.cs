/*
 * Converts a material to names and number arrays that fit in JSON, and back. Of sorts the property
 * entries into numbers and textures, while Make creates the material and has Fill write both
 * groups back, choosing the property type by array length. Textures pass through a function of the
 * caller in both directions, so only their names are stored here.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>The serialized form of a material: its shader name and properties. Textures are referenced by name.</summary>
public sealed class MaterialFile
{
    public string name = "";
    public string shader = "";
    public Dictionary<string, float[]> numbers = [];
    public Dictionary<string, string> textures = [];

    public static MaterialFile? Read(string json, string source) => Json.Read<MaterialFile>(json, source);

    /// <param name="nameOf">Returns the name under which <see cref="Make"/> can look up a texture.</param>
    public static MaterialFile Of(Material material, Func<Texture, string> nameOf)
    {
        var file = Of(material.Properties, nameOf);
        file.name = material.Name;
        file.shader = material.Shader?.Name ?? "";
        return file;
    }

    internal static MaterialFile Of(Properties properties, Func<Texture, string> nameOf)
    {
        var file = new MaterialFile();
        foreach (ref readonly var entry in properties.Entries)
        {
            var name = Properties.NameOf(entry.Id);
            // A matrix is stored row by row, so number 6 is row 1, column 2. Fill relies on the
            // same layout.
            if (entry.Reference is Texture texture) file.textures[name] = nameOf(texture);
            else if (entry.Reference is Matrix4x4 m) file.numbers[name] = [.. Enumerable.Range(0, 16).Select(i => m[i / 4, i % 4])];
            else
            {
                var n = entry.Number;
                // Four equal components shrink to one number: (2, 2, 2, 2) is stored as [2], and
                // Fill sets it as a single float.
                file.numbers[name] = n == new Vector4(n.X) ? [n.X] : [n.X, n.Y, n.Z, n.W];
            }
        }
        return file;
    }

    public Material Make(Func<string, Texture?> find)
    {
        var material = new Material(shader, name);
        // An unknown shader is only logged; the material is still filled and returned.
        if (material.Shader == null) Log.Warn($"The material {name} asks for the shader \"{shader}\", which does not exist");
        Fill(material.Properties, find);
        return material;
    }

    internal void Fill(Properties properties, Func<string, Texture?> find)
    {
        // A null array has no length and reaches the default case, as an empty one does. It is
        // skipped with a warning, and the remaining properties are still set.
        foreach (var (key, n) in numbers)
            switch (n?.Length)
            {
                case 1: properties.Set(key, n[0]); break;
                case 2: properties.Set(key, new Vector2(n[0], n[1])); break;
                case 3: properties.Set(key, new Vector3(n[0], n[1], n[2])); break;
                case 4: properties.Set(key, new Vector4(n[0], n[1], n[2], n[3])); break;
                case 16:
                    var m = new Matrix4x4();
                    for (var i = 0; i < 16; i++) m[i / 4, i % 4] = n[i];
                    properties.Set(key, m);
                    break;
                default: Log.Warn($"{key} of the material {name} has neither 1 to 4 nor 16 numbers"); break;
            }
        foreach (var (key, texture) in textures)
            if (find(texture) is { } found) properties.Set(key, found);
            else Log.Warn($"The material {name} asks for the texture \"{texture}\", which does not exist");
    }
}
