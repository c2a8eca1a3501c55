using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tovix.Content;

/// <summary>props.json: every prop and background as parts made of four forms.</summary>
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
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,   // a misspelt word stops the build
        Converters = { new VectorReader(), new RepeatReader() },
    };

    /// <summary>[x, y, z], or one number for all three.</summary>
    sealed class VectorReader : JsonConverter<Vector3>
    {
        public override Vector3 Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            if (reader.TokenType == JsonTokenType.Number) return new(reader.GetSingle());
            return JsonSerializer.Deserialize<float[]>(ref reader, options) is [var x, var y, var z] ? new(x, y, z) : throw new JsonException("a vector has three numbers");
        }

        public override void Write(Utf8JsonWriter writer, Vector3 value, JsonSerializerOptions options) => throw new NotSupportedException();
    }

    /// <summary>One repetition, or a list of them, the innermost first.</summary>
    sealed class RepeatReader : JsonConverter<Repeat[]>
    {
        public override Repeat[] Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            reader.TokenType == JsonTokenType.StartObject
                ? [JsonSerializer.Deserialize<Repeat>(ref reader, options)!]
                : [.. JsonSerializer.Deserialize<List<Repeat>>(ref reader, options)!];

        public override void Write(Utf8JsonWriter writer, Repeat[] value, JsonSerializerOptions options) => throw new NotSupportedException();
    }
}

/// <summary>A material: its colour as display value, "#c99a68".</summary>
sealed class Paint
{
    public string Color = "#ffffff";
    public float Smoothness = 0.2f, Metallic;
}

/// <summary>
/// One form, or parts, or the use of something that has a name; and where it stands. What is missing of material, bevel
/// and detail comes from the part around it. Lengths in metres, angles in Euler degrees.
/// </summary>
class Part
{
    public string? Material;
    public float? Bevel, Detail;
    /// <summary>Other materials for those that a used shape asks for.</summary>
    public Dictionary<string, string>? With;

    public Part[] Parts = [];
    /// <summary>The name of a shape, else of a model.</summary>
    public string? Use;

    /// <summary>Width, height, depth; centred in x and z, standing on y = 0.</summary>
    public float[]? Box;
    /// <summary>An outline (x, z), drawn up from y = 0 to the height.</summary>
    public float[][]? Slab;
    public float[][][] Holes = [];
    public float Height = 0.02f;
    /// <summary>Leaves out the slab's "bottom" or "top".</summary>
    public string Open = "";

    /// <summary>A line (radius, y), upward on the outside, turned about y.</summary>
    public float[][]? Lathe;
    /// <summary>From and to, 0 being +z and 90 +x.</summary>
    public float[] Arc = [0, 360];
    public int? Sides;
    /// <summary>Every side flat.</summary>
    public bool Sharp;

    /// <summary>Points (x, y, z, radius) of a round bar.</summary>
    public float[][]? Tube;
    public float Radius = 0.01f, Corner;

    /// <summary>How narrow the top is in x and z, 1 being as wide as the foot.</summary>
    public float[]? Taper;
    /// <summary>Height and wavelength of waves on the surface.</summary>
    public float[]? Lumps;
    /// <summary>"z" or "x": stands the form up, so that it is drawn along that axis instead of y.</summary>
    public string Along = "y";

    public Vector3 Scale = Vector3.One, Turn, At;
    public Repeat[] Repeat = [];
    /// <summary>Axes; each adds a mirrored copy of all copies so far.</summary>
    public string Mirror = "";
    public Vary? Vary;
    /// <summary>Drops the triangles that face that way.</summary>
    public Vector3 Hide;

    /// <summary>Makes it an object of its own with that name, with the pivot at the part's place.</summary>
    public string? Node;
    /// <summary>Turns the node for ever.</summary>
    public Spin? Spin;
}

sealed class Repeat
{
    public int Count = 1;
    public Vector3 Move, Turn;
}

/// <summary>Makes copies differ by up to these, both ways.</summary>
sealed class Vary
{
    public uint Seed = 1;
    public float Scale;
    public Vector3 Turn, Move;
    public string[] Materials = [];
}

sealed class Spin
{
    public Vector3 Turn;
    public float Seconds = 1;
}

/// <summary>A model of the library. Backgrounds also bring their light and points of view.</summary>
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
    public float Intensity = 1, Shadow = 1;
}

/// <summary>Sky light × tint + add, as light and not as display values.</summary>
sealed class Ambient
{
    public Vector3 Tint = Vector3.One, Add;
}

sealed class View
{
    public Vector3 Eye, To;
    public float Fov = 60;
}
