using System.Text;

namespace Tovix.Platform;

/// <summary>
/// How one type of asset is loaded. <see cref="Decode"/> parses its bytes and may run on any thread;
/// <see cref="Create"/> turns the result into an object of the requested type on the main thread.
/// </summary>
sealed record AssetKind(
    string Name,
    Type Type,
    Func<byte[], MemoryBudget, object?> Decode,
    Func<Package, PackageAsset, object?, Type, object?> Create)
{
    static readonly AssetKind[] all =
    [
        new("template", typeof(SceneObject), ModelReader.Read,
            static (package, _, model, _) => ((ModelReader)model!).Build(package)) { IsSlowToDecode = true },
        new("texture", typeof(Texture), DecodeImage,
            static (_, asset, pixels, _) => new Texture((Pixels)pixels!, asset.mips, asset.ShortName)) { IsSlowToDecode = true },
        new("cube", typeof(CubeMap), DecodeImage,
            static (_, asset, pixels, _) => new CubeMap((Pixels)pixels!, asset.ShortName)) { IsSlowToDecode = true },
        new("material", typeof(Material), DecodeText,
            static (package, asset, text, _) => MaterialFile.Read((string)text!, asset.name)?.Make(package.Find<Texture>)),
        new("profile", typeof(VolumeProfile), DecodeText,
            static (package, asset, text, _) => VolumeProfile.Read(asset.name, (string)text!, package.Find<Texture>)),
        new("text", typeof(string), DecodeText, static (_, _, text, _) => text),
        new("bytes", typeof(byte[]), static (bytes, _) => bytes, static (_, _, bytes, _) => bytes),
        new("data", typeof(string), DecodeText,
            static (_, asset, text, type) => type == typeof(string) ? text : Json.Read((string)text!, type, asset.name)),
    ];

    /// <summary>Whether it is worth decoding in advance on a background thread.</summary>
    public bool IsSlowToDecode { get; init; }

    public static AssetKind? Of(string name) => Array.Find(all, k => k.Name == name);

    /// <summary>A "data" asset can be deserialized into any class that is not an asset type itself.</summary>
    public bool CanLoadAs(Type type) =>
        type.IsAssignableFrom(Type) || Name == "data" && !Array.Exists(all, k => type.IsAssignableFrom(k.Type));

    static string DecodeText(byte[] bytes, MemoryBudget budget)
    {
        budget.Reserve(bytes.Length, sizeof(char));
        return Encoding.UTF8.GetString(bytes.AsSpan().StartsWith("\uFEFF"u8) ? bytes.AsSpan(3) : bytes);
    }

    static Pixels DecodeImage(byte[] bytes, MemoryBudget budget)
    {
        budget.ReserveImage(bytes);
        return Pixels.Decode(bytes) ?? throw new InvalidDataException("an image cannot be read");
    }
}
