using System.Text;

namespace Tovix.Platform;

/// <summary>How one type of asset becomes an object: first from bytes, on any thread, then on the frame's.</summary>
sealed record AssetKind(string Name, Type Type, string Ending, Func<byte[], PackageAsset, object?> Decode, Func<Package, PackageAsset, object?, Type, object?> Make)
{
    static readonly AssetKind[] all =
    [
        new("template", typeof(SceneObject), ".glb", static (b, _) => ModelReader.Read(b), static (p, a, m, _) => ((ModelReader)m!).Build(p)) { IsHeavy = true },
        new("texture", typeof(Texture), ".png", Picture, static (_, a, p, _) => new Texture((Pixels)p!, a.mips, a.ShortName)) { IsHeavy = true },
        new("cube", typeof(CubeMap), ".png", Picture, static (_, a, p, _) => new CubeMap((Pixels)p!, a.ShortName)) { IsHeavy = true },
        new("material", typeof(Material), ".json", Text, static (p, a, t, _) => MaterialFile.Read((string)t!, a.name)?.Make(p.Find<Texture>)),
        new("profile", typeof(VolumeProfile), ".json", Text, static (p, a, t, _) => VolumeProfile.Read(a.name, (string)t!, p.Find<Texture>)),
        new("text", typeof(string), ".txt", Text, static (_, _, t, _) => t),
        new("bytes", typeof(byte[]), ".bytes", static (b, _) => b, static (_, _, b, _) => b),
        new("data", typeof(string), ".json", Text, static (_, a, t, type) => type == typeof(string) ? t : Json.Read((string)t!, type, a.name)),
    ];

    /// <summary>Worth doing ahead, beside the frame.</summary>
    public bool IsHeavy { get; init; }

    public static AssetKind? Of(string name) => Array.Find(all, k => k.Name == name);
    public static AssetKind Of(Type type) => Array.Find(all, k => k.Type == type) ?? throw new ArgumentException($"Packages hold no {type.Name}");

    /// <summary>A table can become any class that is no asset itself.</summary>
    public bool Gives(Type type) => type.IsAssignableFrom(Type) || Name == "data" && !Array.Exists(all, k => type.IsAssignableFrom(k.Type));

    static object Text(byte[] bytes, PackageAsset _) => Encoding.UTF8.GetString(bytes.AsSpan().StartsWith("\uFEFF"u8) ? bytes.AsSpan(3) : bytes);

    static object Picture(byte[] bytes, PackageAsset asset) => Pixels.Decode(bytes) ?? throw new InvalidDataException("it is no picture");
}
