using System.IO.Compression;
using System.Text;

namespace Tovix.Platform;

/// <summary>Builds a package. The output is deterministic: the same assets in the same order give the same bytes.</summary>
public sealed class PackageWriter(string name)
{
    readonly PackageContents contents = new() { name = name };
    readonly Dictionary<string, byte[]> files = [];
    readonly Dictionary<Texture, string> textures = [];

    public PackageWriter AddText(string name, string text) => AddAsset(name, "text", ".txt", Encoding.UTF8.GetBytes(text));
    public PackageWriter AddBytes(string name, byte[] bytes) => AddAsset(name, "bytes", ".bytes", bytes);

    /// <summary>Adds an object serialized as JSON.</summary>
    public PackageWriter AddData<T>(string name, T value) => AddAsset(name, "data", ".json", Encoding.UTF8.GetBytes(Json.Write(value)));

    /// <summary>
    /// Adds a volume profile as effect → parameter → value, the format of <see cref="VolumeProfile.Read"/>. Textures are given by name.
    /// </summary>
    public PackageWriter AddProfile(string name, IReadOnlyDictionary<string, Dictionary<string, object>> effects) =>
        AddAsset(name, "profile", ".json", Encoding.UTF8.GetBytes(Json.Write(effects)));

    /// <summary>Add a texture before the materials and templates that use it, or each template embeds its own copy.</summary>
    public PackageWriter AddTexture(string name, Texture texture, bool mips = true)
    {
        textures[texture] = name;
        AddAsset(name, texture is CubeMap ? "cube" : "texture", ".png", texture.Picture.ToPng());
        contents.assets[^1].mips = mips;
        return this;
    }

    public PackageWriter AddMaterial(string name, Material material) =>
        AddAsset(name, "material", ".json", Encoding.UTF8.GetBytes(Json.Write(MaterialFile.Of(material, NameOf))));

    /// <summary>Adds an object with its descendants, meshes and materials.</summary>
    public PackageWriter AddTemplate(string name, SceneObject root) =>
        AddAsset(name, "template", ".glb", new ModelWriter(t => textures.GetValueOrDefault(t)).Write(root));

    public byte[] ToBytes()
    {
        using var stream = new MemoryStream();
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
        {
            WriteEntry(archive, PackageContents.File, Encoding.UTF8.GetBytes(Json.Write(contents, indent: true)));
            foreach (var asset in contents.assets) WriteEntry(archive, asset.file, files[asset.file]);
        }
        return stream.ToArray();
    }

    string NameOf(Texture texture)
    {
        if (!textures.ContainsKey(texture)) AddTexture(texture.Name != "" ? texture.Name : $"picture {textures.Count}", texture);
        return textures[texture];
    }

    PackageWriter AddAsset(string name, string type, string extension, byte[] bytes)
    {
        var file = name.EndsWith(extension, StringComparison.OrdinalIgnoreCase) ? name : name + extension;
        for (var n = 2; files.ContainsKey(file) || file == PackageContents.File; n++) file = $"{name}.{n}{extension}";
        files[file] = bytes;
        contents.assets.Add(new() { name = name, type = type, file = file });
        return this;
    }

    static void WriteEntry(ZipArchive archive, string name, byte[] bytes)
    {
        // PNG data is already compressed.
        var entry = archive.CreateEntry(name, name.EndsWith(".png") ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
        entry.LastWriteTime = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);   // A fixed date keeps builds reproducible.
        using var stream = entry.Open();
        stream.Write(bytes);
    }
}
