using System.Numerics;
using Tovix.Platform;

namespace Tovix3.Skies;

// What SkyDesigns consists of. Colours are sRGB ("#rrggbb"), angles are in degrees and lengths in metres. Azimuth 0 is +Z and 90 is +X.

/// <summary>Describes one painted sky: either outdoor layers (air, stars, disc, clouds, land, town) or a room.</summary>
public sealed record SkyDesign(string Name, string About, SkyMainLight Light, ColorStop[] Colors, ColorStop[]? SunSide = null,
    DiscDesign? Disc = null, CloudDesign[]? Clouds = null, StarDesign? Stars = null, LandDesign? Land = null,
    TownDesign[]? Town = null, RoomDesign? Room = null)
{
    /// <summary>The direction to the sun or moon, or to the main light if the sky has no disc.</summary>
    internal Vector3 SunDirection => Disc is { } disc ? ViewRay.Toward(disc.Azimuth, disc.Elevation).Direction : Light.From;
}

/// <summary>The main light that matches a sky. Its rotation is given as Euler angles.</summary>
public sealed record SkyMainLight(float[] Euler, SkyColor Color, float Intensity, float Shadow)
{
    internal Vector3 From => ViewRay.Toward(Euler[1] + 180, Euler[0]).Direction;
}

/// <summary>A stop of the sky gradient: the colour at an elevation.</summary>
public sealed record ColorStop(float At, SkyColor Color);

public sealed record DiscDesign(float Azimuth, float Elevation, float Size, SkyColor Color, float Strength,
    SkyColor Glow, float GlowSize, float GlowStrength, bool Moon = false);

/// <summary>A cloud layer. The kind is "sheet" for a flat, high layer seen in perspective, or "heap" for cumulus clouds.</summary>
public sealed record CloudDesign(string Kind, float Cover, float Soft, float Scale, float Opacity, SkyColor Light, SkyColor Shade,
    float Low = 3, float High = 90, int Seed = 0);

/// <summary>Stars fade in above the elevation <c>Low</c>, which must clear the land.</summary>
public sealed record StarDesign(float Count, float Strength, float Low = 6);

/// <summary>
/// Terrain that is flat within <c>Clear</c> metres of the origin and reaches its full height <c>Rise</c> metres further out. No
/// summit lies above the elevation <c>Top</c>, which is written down because finding it takes as long as painting the land's outline.
/// </summary>
public sealed record LandDesign(SkyColor Ground, SkyColor Ground2, SkyColor Wall, SkyColor Light, float LightStrength, SkyColor Shade,
    float ShadeStrength, float Clear, float Rise, float Height, float Scale, float Haze, float Top, float Terrace = 0,
    float Trees = 0, SkyColor TreeColor = default, int Seed = 0);

/// <summary>A ring of houses along the horizon, with roofs between the elevations <c>Low</c> and <c>High</c>.</summary>
public sealed record TownDesign(int Houses, float Low, float High, SkyColor Color, SkyColor Foot, float Lit, SkyColor Window, int Seed = 0);

public sealed record RoomDesign(float Width, float Depth, float Height, SkyColor Wall, SkyColor Floor, SkyColor Ceiling, float Ambient,
    SkyColor AmbientColor, WindowDesign[] Windows, LampDesign[]? Lamps = null, float Sun = 0, float[]? SunFrom = null,
    float Panel = 0);

/// <summary>A window in wall 0 (+Z), 1 (+X), 2 (-Z) or 3 (-X), <c>At</c> metres to the right of the wall's centre.</summary>
public sealed record WindowDesign(int Wall, float At, float Width, float Sill, float Top, SkyColor Light, float Strength,
    SkyColor Outside, SkyColor OutsideLow, float Brightness);

public sealed record LampDesign(float[] At, float Size, SkyColor Color, float Strength);

/// <summary>A colour in both sRGB (for gradients) and linear space (for lighting).</summary>
public readonly record struct SkyColor(Vector3 Display, Vector3 Linear)
{
    public static implicit operator SkyColor(string hex)
    {
        var rgb = Convert.ToInt32(hex[1..], 16);
        var display = new Vector3(rgb >> 16, rgb >> 8 & 255, rgb & 255) / 255;
        return new(display, ColorSpace.ToLinear(display));
    }
}
