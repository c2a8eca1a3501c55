using System.IO.Compression;
using System.Text;

namespace Tovix.Platform;

/// <summary>Collects assets for a package. The same things in the same order give the same bytes.</summary>
public sealed class PackageWriter(string name)
{
    readonly PackageContents contents = new() { name = name };
    readonly Dictionary<string, byte[]> files = [];
    readonly Dictionary<Texture, string> textures = [];

    public PackageWriter AddText(string name, string text) => Put(name, "text", ".txt", Encoding.UTF8.GetBytes(text));
    public PackageWriter AddBytes(string name, byte[] bytes) => Put(name, "bytes", ".bytes", bytes);

    /// <summary>A table: public fields by their names.</summary>
    public PackageWriter AddData<T>(string name, T value) => Put(name, "data", ".json", Encoding.UTF8.GetBytes(Json.Write(value)));

    /// <summary>Effect → parameter → value, as <see cref="VolumeProfile.Read"/> takes it; textures by name.</summary>
    public PackageWriter AddProfile(string name, IReadOnlyDictionary<string, Dictionary<string, object>> effects) =>
        Put(name, "profile", ".json", Encoding.UTF8.GetBytes(Json.Write(effects)));

    /// <summary>Add a texture before the materials that show it, or each of them brings a copy along.</summary>
    public PackageWriter AddTexture(string name, Texture texture, bool mips = true)
    {
        textures[texture] = name;
        Put(name, texture is CubeMap ? "cube" : "texture", ".png", texture.Picture.ToPng());
        contents.assets[^1].mips = mips;
        return this;
    }

    public PackageWriter AddMaterial(string name, Material material) =>
        Put(name, "material", ".json", Encoding.UTF8.GetBytes(Json.Write(MaterialFile.Of(material, NameOf))));

    /// <summary>The object with all below it, meshes and materials included.</summary>
    public PackageWriter AddTemplate(string name, SceneObject root) =>
        Put(name, "template", ".glb", new ModelWriter(t => textures.GetValueOrDefault(t)).Write(root));

    public byte[] ToBytes()
    {
        using var stream = new MemoryStream();
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
        {
            Put(archive, PackageContents.File, Encoding.UTF8.GetBytes(Json.Write(contents, indent: true)));
            foreach (var asset in contents.assets) Put(archive, asset.file, files[asset.file]);
        }
        return stream.ToArray();
    }

    string NameOf(Texture texture)
    {
        if (!textures.ContainsKey(texture)) AddTexture(texture.Name != "" ? texture.Name : $"picture {textures.Count}", texture);
        return textures[texture];
    }

    PackageWriter Put(string name, string type, string ending, byte[] bytes)
    {
        var file = name.EndsWith(ending, StringComparison.OrdinalIgnoreCase) ? name : name + ending;
        for (var n = 2; files.ContainsKey(file) || file == PackageContents.File; n++) file = $"{name}.{n}{ending}";
        files[file] = bytes;
        contents.assets.Add(new() { name = name, type = type, file = file });
        return this;
    }

    static void Put(ZipArchive archive, string name, byte[] bytes)
    {
        // Pictures are packed already; trying again only takes time.
        var entry = archive.CreateEntry(name, name.EndsWith(".png") ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
        entry.LastWriteTime = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);   // two builds give equal files
        using var stream = entry.Open();
        stream.Write(bytes);
    }
}
