using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tovix.Content;

/// <summary>The contents of props.json: all props and backgrounds, as trees of boxes, slabs, lathes, tubes and cushions.</summary>
sealed class PropsFile
{
    public Dictionary<string, Paint> Materials = [];
    /// <summary>Parts that several models use.</summary>
    public Dictionary<string, Part> Shapes = [];
    public Dictionary<string, Model> Models = [];

    public static PropsFile Read() => JsonSerializer.Deserialize<PropsFile>(Output.Data("props.json"), options)!;

    static readonly JsonSerializerOptions options = new()
    {
        IncludeFields = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,   // A misspelt key fails the build.
        Converters = { new VectorReader(), new RepeatReader() },
    };

    /// <summary>Reads [x, y, z], or one number for all three components.</summary>
    sealed class VectorReader : JsonConverter<Vector3>
    {
        public override Vector3 Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            if (reader.TokenType == JsonTokenType.Number) return new(reader.GetSingle());
            return JsonSerializer.Deserialize<float[]>(ref reader, options) is [var x, var y, var z]
                ? new(x, y, z)
                : throw new JsonException("a vector has three numbers");
        }

        public override void Write(Utf8JsonWriter writer, Vector3 value, JsonSerializerOptions options) =>
            throw new NotSupportedException();
    }

    /// <summary>Reads one repetition or a list of them, innermost first.</summary>
    sealed class RepeatReader : JsonConverter<Repeat[]>
    {
        public override Repeat[] Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            reader.TokenType == JsonTokenType.StartObject
                ? [JsonSerializer.Deserialize<Repeat>(ref reader, options)!]
                : [.. JsonSerializer.Deserialize<List<Repeat>>(ref reader, options)!];

        public override void Write(Utf8JsonWriter writer, Repeat[] value, JsonSerializerOptions options) =>
            throw new NotSupportedException();
    }
}

/// <summary>A material. Its colour is a display value such as "#c99a68".</summary>
sealed class Paint
{
    public string Color = "#ffffff";
    public float Smoothness = 0.2f;
    public float Metallic;
    /// <summary>The light of a lamp that comes on under a dark sky.</summary>
    public string? Glow;
    /// <summary>"leaves" or "wood".</summary>
    public string? Texture;
}

/// <summary>
/// A primitive, a list of parts or a reference to a named shape, with its placement. Material, bevel and detail are inherited from the
/// parent when missing. Lengths are in metres and angles in Euler degrees.
/// </summary>
class Part
{
    public string? Material;
    public float? Bevel;
    public float? Detail;
    /// <summary>Material substitutions for the referenced shape.</summary>
    public Dictionary<string, string>? With;

    public Part[] Parts = [];
    /// <summary>The name of a shape or, failing that, of a model.</summary>
    public string? Use;

    /// <summary>Width, height, depth; centred in x and z, standing on y = 0.</summary>
    public float[]? Box;
    /// <summary>An outline (x, z), extruded from y = 0 to <see cref="Height"/>.</summary>
    public float[][]? Slab;
    public float[][][] Holes = [];
    public float Height = 0.02f;
    /// <summary>The slab's caps to omit: "bottom", "top" or "both".</summary>
    public string Open = "";

    /// <summary>A profile (radius, y) revolved about y. It runs upward on the outside.</summary>
    public float[][]? Lathe;
    /// <summary>The start and end angle of the lathe: 0 is +z and 90 is +x.</summary>
    public float[] Arc = [0, 360];
    public int? Sides;
    /// <summary>Whether the lathe is flat-shaded.</summary>
    public bool Sharp;

    /// <summary>The path of a tube as points (x, y, z, radius).</summary>
    public float[][]? Tube;
    public float Radius = 0.01f;
    public float Corner;

    /// <summary>A soft box [width, height, depth], whose top and sides bulge by <see cref="Puff"/>.</summary>
    public float[]? Cushion;
    public float Puff;

    /// <summary>The scale of the top in x and z, relative to the bottom.</summary>
    public float[]? Taper;
    /// <summary>The height and wavelength of bumps on the surface.</summary>
    public float[]? Lumps;
    /// <summary>The axis along which the primitive is extruded or revolved: "x", "y" or "z".</summary>
    public string Along = "y";

    public Vector3 Scale = Vector3.One;
    public Vector3 Turn;
    public Vector3 At;
    public Repeat[] Repeat = [];
    /// <summary>Mirror axes. Each one adds a mirrored copy of all copies so far.</summary>
    public string Mirror = "";
    public Vary? Vary;
    /// <summary>Triangles that face in this direction are omitted, in inner parts too.</summary>
    public Vector3 Hide;

    /// <summary>
    /// Makes the part a separate object with this name, whose pivot is the part's position. An empty "handhold" marks where a figure's hand
    /// takes the prop: on its surface, with +Y pointing out of it and +Z towards the thumb. Furniture has none, and stays in its place. An
    /// empty "tripod grip" says that the fingertips hold the prop, like a pen.
    /// </summary>
    public string? Node;
    /// <summary>Rotates the node continuously.</summary>
    public Spin? Spin;
}

sealed class Repeat
{
    public int Count = 1;
    public Vector3 Move;
    public Vector3 Turn;
}

/// <summary>Random variation of copies, by up to these amounts in either direction.</summary>
sealed class Vary
{
    public uint Seed = 1;
    public float Scale;
    public Vector3 Turn;
    public Vector3 Move;
    public string[] Materials = [];
}

sealed class Spin
{
    public Vector3 Turn;
    public float Seconds = 1;
}

/// <summary>A model in the library. Backgrounds also define lighting and camera views.</summary>
sealed class Model : Part
{
    public string? Sky;
    public Sun? Sun;
    public Ambient? Ambient;
    public View[] Views = [];
}

sealed class Sun
{
    public Vector3 Euler;
    public string Color = "#ffffff";
    public float Intensity = 1;
    public float Shadow = 1;
}

/// <summary>The ambient light is sky light × Tint + Add, in linear values.</summary>
sealed class Ambient
{
    public Vector3 Tint = Vector3.One;
    public Vector3 Add;
}

sealed class View
{
    public Vector3 Eye;
    public Vector3 To;
    public float Fov = 60;
}
