using System.Runtime.InteropServices;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix3.Skies;

/// <summary>
/// The built-in skies, each painted when it is first asked for, by all processor cores; the default one comes painted.
/// "tovix3/skybox/NAME" is a sky material and, but for the plain ones, the same picture as a cube map.
/// </summary>
public static class PaintedSkies
{
    public const string Folder = "tovix3/skybox/";
    public const string Default = "sunset_in_the_chalk_quarry_2k";
    /// <summary>A plain file of half floats, four a pixel: nothing has to be unpacked.</summary>
    public const string DefaultFile = "skies/default";
    const int PlainOnes = 2, Fine = 2048;

    static readonly Lazy<SkyDesign[]> designs = new(ReadDesigns);
    static Task<CubeMap>? defaultPicture;

    /// <summary>In the order of their list.</summary>
    public static IReadOnlyList<SkyDesign> All => designs.Value;

    /// <summary>The light that goes with a sky, for the first light of a scene; null for an unknown name.</summary>
    public static SkyMainLight? LightOf(string name) => Array.Find(designs.Value, s => s.Name == name)?.Light;

    /// <summary>Everybody sees the default sky first: call this before the window opens, and it is read meanwhile.</summary>
    public static void Preload()
    {
        if (defaultPicture != null) return;
        defaultPicture = Task.Run(() => new CubeMap(ReadDefault() ?? PaintDefault(), Default));
        _ = Task.Run(() => All);
    }

    public static Pixels PaintDefault() => Paint(Array.Find(designs.Value, s => s.Name == Default)!);

    static Pixels? ReadDefault() => Files.Read(Path.Combine(Paths.Shipped, DefaultFile)) is { Length: Fine * Fine / 2 * 8 } file
        ? new(Fine, Fine / 2, MemoryMarshal.Cast<byte, Half>(file).ToArray())
        : null;

    public static void Register()
    {
        Preload();
        for (var i = 0; i < All.Count; i++)
        {
            var sky = All[i];
            var path = Folder + sky.Name;
            if (i >= PlainOnes) Resources.Add(path, () => Picture(sky));
            Resources.Add(path, () => Material(sky, Resources.Load<CubeMap>(path) ?? Picture(sky)));
        }
    }

    static Material Material(SkyDesign sky, Texture picture)
    {
        var material = new Material("Tovix/Sky", sky.Name);
        material.Set("_MainTex", picture);
        return material;
    }

    static CubeMap Picture(SkyDesign sky)
    {
        if (sky.Name != Default || defaultPicture == null) return new(Paint(sky), sky.Name);
        var picture = defaultPicture.Result;
        defaultPicture = null;   // whoever asked keeps it now
        return picture;
    }

    static Pixels Paint(SkyDesign sky)
    {
        var width = sky.Land == null ? Fine / 2 : Fine;   // hills and trees want fine edges
        return new(width, width / 2, SkyPainter.Paint(sky, width, width / 2));
    }

    static SkyDesign[] ReadDesigns()
    {
        using var file = typeof(PaintedSkies).Assembly.GetManifestResourceStream("skies.json")!;
        return JsonSerializer.Deserialize(file, SkyDesignReader.Default.SkyDesignArray)!;
    }
}
