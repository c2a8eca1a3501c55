using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>The contents of poses.json: body poses, left-hand gestures and poses for two figures.</summary>
sealed class PosesFile
{
    public PoseDesign[] Poses = [];
    public PoseDesign[] Hands = [];
    /// <summary>The gestures in the package of the pairs.</summary>
    public PoseDesign[] PairHands = [];
    public PairDesign[] Pairs = [];

    public static readonly JsonSerializerOptions Format = new()
    {
        IncludeFields = true,
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    };

    public static PosesFile Read() => JsonSerializer.Deserialize<PosesFile>(Output.Data("poses.json"), Format)!;
}

class PoseDesign
{
    public string Name = "";
    /// <summary>What the menus call the pose.</summary>
    public string Title = "";
    public string Kind = "";
    /// <summary>The hips' position in <see cref="HumanPose"/> units, in which a standing figure of any size has a height of 1.</summary>
    public float[] Position = [0, 1, 0];
    public float[] Rotation = [0, 0, 0, 1];
    /// <summary>Muscle values by index. Missing ones are 0.</summary>
    public Dictionary<int, float> Muscles = [];
    /// <summary>Blend shapes that belong to the pose, from 0 to 100. They hide the figure's own expression.</summary>
    public Dictionary<string, float> Face = [];
    /// <summary>The prop that the figure holds in this pose.</summary>
    public HeldProp? Prop;
    /// <summary>
    /// Corrections by figure id, with a position, a rotation and the muscles that differ. The angles that put one figure's hand on its hip
    /// leave another's in the air. In a pair, they depend on both figures and are stored by <see cref="PairDesign.Key"/>.
    /// </summary>
    public Dictionary<string, PoseDesign> Fits = [];

    /// <summary>The prop as this figure holds it.</summary>
    public HeldProp? PropOf(string figure) => Fits.GetValueOrDefault(figure)?.Prop ?? Prop;

    public HumanPose Make(string? figure = null)
    {
        var fit = figure == null ? this : Fits.GetValueOrDefault(figure, this);
        var pose = new HumanPose
        {
            Position = new(fit.Position),
            Rotation = Quaternion.Normalize(new Vector4(fit.Rotation).AsQuaternion()),
        };
        foreach (var (muscle, value) in Muscles.Concat(fit.Muscles)) pose[muscle] = value;
        return pose;
    }
}

/// <summary>
/// A prop that a figure holds, placed in a bone's local space in metres and Euler degrees. What both hands hold is best attached to the
/// upper chest, which carries both arms.
/// </summary>
sealed class HeldProp
{
    public string Id = "";
    public string Bone = "";
    public float[] At = [0, 0, 0];
    public float[] Turn = [0, 0, 0];
}

sealed class PairDesign
{
    public string Name = "";
    /// <summary>What the menus call the pose.</summary>
    public string Title = "";
    public string Kind = "";
    public RoleDesign[] Figures = [];

    public static string Key(params string[] ids) => string.Join('+', ids);

    /// <summary>Gives the roles to figures, or to those for which the pose was made.</summary>
    public PosedActor[] Cast(params string[] ids) =>
        [.. Figures.Select((role, i) => new PosedActor(ids.Length == 0 ? role.Role : ids[i], role.Make(Key(ids)), role))];
}

/// <summary>One figure of a pair: its root position (x, z) in metres and its rotation about y in degrees.</summary>
sealed class RoleDesign : PoseDesign
{
    public string Role = "";
    public float[] Place = [0, 0];
    public float Turn;
}
