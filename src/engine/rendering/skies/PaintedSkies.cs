using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Skies;

/// <summary>
/// The built-in procedural skies. Each is painted on all cores when it is first requested; the default sky ships pre-rendered. The
/// resource "tovix3/skybox/NAME" is available as a sky material and, except for the plain skies, as a cube map.
/// </summary>
public static class PaintedSkies
{
    public const string Folder = "tovix3/skybox/";
    public const string Default = "sunset_in_the_chalk_quarry_2k";
    /// <summary>The pre-rendered default sky: raw <see cref="SharedExponent"/> values, so loading needs no decoding.</summary>
    public const string DefaultFile = "skies/default";
    /// <summary>The default sky's <see cref="HorizonBand"/>: raw RGBA bytes.</summary>
    public const string DefaultHorizonFile = "skies/default-horizon";
    const int PlainSkyCount = 2;
    const int FullWidth = 2048;

    static readonly Dictionary<string, Mesh> stars = [];
    static Task<CubeMap>? defaultCubeMap;

    public static IReadOnlyList<SkyDesign> All => SkyDesigns.All;

    /// <summary>Returns the main light that matches a sky, or null if the name is unknown.</summary>
    public static SkyMainLight? LightOf(string name) => Array.Find(SkyDesigns.All, s => s.Name == name)?.Light;

    /// <summary>Returns the stars of a sky that has been loaded, or null if it has none.</summary>
    public static Mesh? StarsOf(string name) => stars.GetValueOrDefault(name);

    /// <summary>Starts loading the default sky in the background. Call it before the window opens to shorten startup.</summary>
    public static void Preload()
    {
        if (defaultCubeMap != null) return;
        defaultCubeMap = Task.Run(() => new CubeMap(ReadDefault() ?? PaintDefault(), Default));
    }

    public static Pixels PaintDefault() => Paint(DefaultDesign);

    public static Pixels PaintDefaultHorizon() => PaintHorizon(DefaultDesign, HorizonBand.Of(DefaultDesign)!);

    static SkyDesign DefaultDesign => Array.Find(SkyDesigns.All, s => s.Name == Default)!;

    static Pixels? ReadDefault() =>
        Files.Read<uint>(Path.Combine(Paths.Shipped, DefaultFile)) is { Length: FullWidth * FullWidth / 2 } values
            ? new(FullWidth, FullWidth / 2, values)
            : null;

    public static void Register()
    {
        Preload();
        for (var i = 0; i < All.Count; i++)
        {
            var sky = All[i];
            var path = Folder + sky.Name;
            if (i >= PlainSkyCount) Resources.Add(path, () => CreateCubeMap(sky));
            Resources.Add(path, () => Material(sky, Resources.Load<CubeMap>(path) ?? CreateCubeMap(sky)));
        }
    }

    static Material Material(SkyDesign sky, Texture picture)
    {
        var material = new Material("Tovix/Sky", sky.Name);
        material.Set("_MainTex", picture);
        if (HorizonBand.Of(sky) is { } band)
        {
            // Only a still picture starts it, so it delays neither the start nor the first sight of a new sky.
            material.Set("_Horizon", new DeferredTexture(() => ReadHorizon(sky, band) ?? PaintHorizon(sky, band), sky.Name));
            material.Set("_HorizonRange", new Vector4(band.Bottom, band.Top, 0, 0));
        }
        if (sky.Stars != null) stars[sky.Name] = Stars.Build(sky, sky.Stars);
        return material;
    }

    static Pixels? ReadHorizon(SkyDesign sky, HorizonBand band) =>
        sky.Name == Default && Files.Read(Path.Combine(Paths.Shipped, DefaultHorizonFile)) is { } file
            && file.Length == band.Width * band.Height * 4 ? new(band.Width, band.Height, file) : null;

    static Pixels PaintHorizon(SkyDesign sky, HorizonBand band) => band.Paint(SkyLayers.Of(sky, band.Width / 2));

    static CubeMap CreateCubeMap(SkyDesign sky)
    {
        if (sky.Name != Default || defaultCubeMap == null) return new(Paint(sky), sky.Name);
        var picture = defaultCubeMap.Result;
        defaultCubeMap = null;   // the caller owns it from here on
        return picture;
    }

    static Pixels Paint(SkyDesign sky)
    {
        var width = sky.Land == null ? FullWidth / 2 : FullWidth;   // terrain needs the higher resolution
        return SkyPainter.Paint(sky, width, width / 2);
    }
}
