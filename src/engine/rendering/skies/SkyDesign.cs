using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;
using Tovix.Platform;

namespace Tovix3.Skies;

// What skies.json says about a sky. Colours are display values "#rrggbb", angles degrees, lengths metres.
// Azimuth 0 is +Z, 90 is +X.

/// <summary>One painted sky: air, stars, a disc, clouds, land and town, or a room in place of all of them.</summary>
public sealed record SkyDesign(string Name, string About, SkyMainLight Light, ColorStop[] Colors, ColorStop[]? SunSide = null,
    DiscDesign? Disc = null, CloudDesign[]? Clouds = null, StarDesign? Stars = null, LandDesign? Land = null,
    TownDesign[]? Town = null, RoomDesign? Room = null)
{
    /// <summary>Where the sun or moon stands; without one, where the main light comes from.</summary>
    internal Vector3 SunDirection => Disc is { } disc ? Sight.Toward(disc.Azimuth, disc.Elevation).Direction : Light.From;
}

/// <summary>The light that goes with a sky; Euler angles as for every light.</summary>
public sealed record SkyMainLight(float[] Euler, Tone Color, float Intensity, float Shadow)
{
    internal Vector3 From => Sight.Toward(Euler[1] + 180, Euler[0]).Direction;
}

/// <summary>A colour of the air at an elevation.</summary>
public sealed record ColorStop(float At, Tone Color);

public sealed record DiscDesign(float Azimuth, float Elevation, float Size, Tone Color, float Strength,
    Tone Glow, float GlowSize, float GlowStrength, bool Moon = false);

/// <summary>"sheet": a flat layer high above, drawn out toward the horizon; "heap": upright clouds that stand around.</summary>
public sealed record CloudDesign(string Kind, float Cover, float Soft, float Scale, float Opacity, Tone Light, Tone Shade,
    float Low = 3, float High = 90, int Seed = 0);

public sealed record StarDesign(float Count, float Strength);

/// <summary>Flat within <c>Clear</c> metres of the stage, at its full height <c>Rise</c> metres further out.</summary>
public sealed record LandDesign(Tone Ground, Tone Ground2, Tone Wall, Tone Light, float LightStrength, Tone Shade, float ShadeStrength,
    float Clear, float Rise, float Height, float Scale, float Haze, float Terrace = 0, float Trees = 0, Tone TreeColor = default, int Seed = 0);

/// <summary>A row of houses all around; their roofs stand between two elevations.</summary>
public sealed record TownDesign(int Houses, float Low, float High, Tone Color, Tone Foot, float Lit, Tone Window, int Seed = 0);

public sealed record RoomDesign(float Width, float Depth, float Height, Tone Wall, Tone Floor, Tone Ceiling, float Ambient, Tone AmbientColor,
    WindowDesign[] Windows, LampDesign[]? Lamps = null, float Sun = 0, float[]? SunFrom = null, float Panel = 0);

/// <summary>In wall 0 (+Z), 1 (+X), 2 (-Z) or 3 (-X), <c>At</c> metres right of its middle.</summary>
public sealed record WindowDesign(int Wall, float At, float Width, float Sill, float Top, Tone Light, float Strength,
    Tone Outside, Tone OutsideLow, float Brightness);

public sealed record LampDesign(float[] At, float Size, Tone Color, float Strength);

/// <summary>A colour both ways: mixed as display values, shone as light.</summary>
[JsonConverter(typeof(ToneReader))]
public readonly record struct Tone(Vector3 Display, Vector3 Light);

sealed class ToneReader : JsonConverter<Tone>
{
    public override Tone Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        var rgb = Convert.ToInt32(reader.GetString()![1..], 16);
        var display = new Vector3(rgb >> 16, rgb >> 8 & 255, rgb & 255) / 255;
        return new(display, ColorSpace.ToLight(display));
    }

    public override void Write(Utf8JsonWriter writer, Tone value, JsonSerializerOptions options) => throw new NotSupportedException();
}

// Generated readers: reflection would cost the first sky a tenth of a second.
[JsonSourceGenerationOptions(PropertyNameCaseInsensitive = true)]
[JsonSerializable(typeof(SkyDesign[]))]
sealed partial class SkyDesignReader : JsonSerializerContext;
