using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>poses.json: body poses, gestures of the left hand, and what two figures do together.</summary>
sealed class PosesFile
{
    public PoseDesign[] Poses = [], Hands = [];
    public PairDesign[] Pairs = [];

    public static PosesFile Read() => JsonSerializer.Deserialize<PosesFile>(Output.Data("poses.json"), new JsonSerializerOptions
    {
        IncludeFields = true,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    })!;
}

class PoseDesign
{
    public string Name = "", Kind = "";
    /// <summary>Of the hips, as <see cref="HumanPose"/> counts it: a standing figure of any size has height 1.</summary>
    public float[] Position = [0, 1, 0], Rotation = [0, 0, 0, 1];
    /// <summary>By number; those not listed are 0.</summary>
    public Dictionary<int, float> Muscles = [];
    /// <summary>What it holds, and where it is looked at from.</summary>
    public HeldProp? Prop;
    public ViewDesign? View;

    public HumanPose Make()
    {
        var pose = new HumanPose { Position = new(Position), Rotation = Quaternion.Normalize(new(Rotation[0], Rotation[1], Rotation[2], Rotation[3])) };
        foreach (var (muscle, value) in Muscles) pose[muscle] = value;
        return pose;
    }
}

/// <summary>A prop in a hand: metres and Euler degrees in the bone's own space.</summary>
sealed class HeldProp
{
    public string Id = "", Bone = "";
    public float[] At = [0, 0, 0], Turn = [0, 0, 0];
}

/// <summary>Metres in the scene.</summary>
sealed class ViewDesign
{
    public float[] Eye = [0, 1, 3], To = [0, 1, 0];
}

sealed class PairDesign
{
    public string Name = "", Kind = "";
    public RoleDesign[] Figures = [];
}

/// <summary>One of the two: where its root stands (x, z in metres) and how far it is turned about y, in degrees.</summary>
sealed class RoleDesign : PoseDesign
{
    public string Role = "";
    public float[] Place = [0, 0];
    public float Turn;
}
