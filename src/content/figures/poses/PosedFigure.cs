using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A built-in figure with a skeleton to pose, for measuring its skin.</summary>
sealed class PosedFigure
{
    static readonly Dictionary<string, PosedFigure> figures = [];

    readonly SceneObject root;
    readonly string[] parts;
    readonly JointShape[] jointShapes;

    PosedFigure(string id)
    {
        using var file = JsonDocument.Parse(Output.Data("figure.json"));
        Model = new FigureMaker(file.RootElement, id).Make();
        root = new SceneObject(id);
        Bones = Skeleton.Build(Model.Rig, root, helpers: true);
        jointShapes = [.. Model.BentJoints.Select(static j => new JointShape(j.Bone, j.Axis, j.Degrees, new("", [], [])))];
        parts = [.. Model.Weights.Select(weights => PartOf(Model.Rig.Bones[weights[0].Bone]))];
    }

    public FigureModel Model { get; }
    public Transform[] Bones { get; }
    public float HipsHeight => Model.Rig.Bones[0].At.Y;

    /// <summary>Each figure is generated once and shared by all callers.</summary>
    public static PosedFigure Get(string id) => figures.TryGetValue(id, out var known) ? known : figures[id] = new(id);

    /// <param name="role">Where the figure stands in a pair; null for the origin.</param>
    public void Pose(HumanPose pose, RoleDesign? role = null)
    {
        root.Transform.LocalPosition = role == null ? Vector3.Zero : new(role.Place[0], 0, role.Place[1]);
        root.Transform.LocalEuler = new(0, role?.Turn ?? 0, 0);
        root.Get<Humanoid>()!.Write(pose);
    }

    /// <summary>The body's vertices in world space, in the current pose: all of them, or the given ones.</summary>
    public SkinPoint[] Skin(string? name = null, int[]? vertices = null)
    {
        var restToWorld = RestToWorld();
        var bent = Enumerable.Range(0, jointShapes.Length)
            .Select(i => (Model.BentJoints[i].Offsets, Weight: jointShapes[i].WeightAt(Bones[jointShapes[i].Bone].LocalRotation)))
            .Where(static shape => shape.Weight > 0).ToArray();
        var points = new SkinPoint[vertices?.Length ?? parts.Length];
        Parallel.For(0, points.Length, number =>
        {
            var i = vertices?[number] ?? number;
            var position = Model.Body.Positions[i];
            foreach (var (offsets, weight) in bent) position += offsets[i] * weight;
            var atRest = new SkinPoint(name ?? root.Name, parts[i], position, Model.Body.Normals[i]);
            points[number] = Move(atRest, Model.Weights[i], restToWorld);
        });
        return points;
    }

    /// <summary>The hair's vertices in world space, in the current pose.</summary>
    public SkinPoint[] Hair()
    {
        var restToWorld = RestToWorld();
        return [.. Model.Hair.Positions.Select((position, i) =>
            Move(new(root.Name, "Hair", position, Model.Hair.Normals[i]), Model.HairWeights[i], restToWorld))];
    }

    Matrix4x4[] RestToWorld()
    {
        root.Get<Twists>()!.Settle();
        return [.. Model.Rig.Bones.Zip(Bones, (rest, bone) => Matrix4x4.CreateTranslation(-rest.At) * bone.LocalToWorld)];
    }

    static SkinPoint Move(SkinPoint point, (int Bone, float Share)[] weights, Matrix4x4[] restToWorld)
    {
        var blend = default(Matrix4x4);
        foreach (var (bone, share) in weights) blend += restToWorld[bone] * share;
        return point with
        {
            Position = Vector3.Transform(point.Position, blend),
            Normal = Vector3.Normalize(Vector3.TransformNormal(point.Normal, blend)),
        };
    }

    /// <summary>Finds the vertex that lies where another figure has the given one.</summary>
    public int Counterpart(PosedFigure other, int vertex)
    {
        if (other == this) return vertex;
        var (bone, place, normal) = other.OnBone(vertex);
        return Enumerable.Range(0, parts.Length).MinBy(i =>
        {
            var own = OnBone(i);
            if (own.Bone != bone) return float.MaxValue;
            return Vector3.DistanceSquared(own.Place, place) + 1e-4f * Vector3.DistanceSquared(own.Normal, normal);
        });
    }

    /// <summary>A vertex in the rest pose, relative to the bone that moves it most and to the size of the figure.</summary>
    (int Bone, Vector3 Place, Vector3 Normal) OnBone(int vertex)
    {
        var bone = Model.Weights[vertex][0].Bone;
        return (bone, (Model.Body.Positions[vertex] - Model.Rig.Bones[bone].At) / HipsHeight, Model.Body.Normals[vertex]);
    }

    static string PartOf(Bone bone)
    {
        var side = bone.Side < 0 ? "Left" : "Right";
        return bone.Joint switch
        {
            "Arm" or "ForeArm" or "UpLeg" or "Leg" or "Foot" => side + bone.Joint,
            "Head" or "Jaw" => "Head",
            _ when bone.Joint.StartsWith("Hand") => side + "Hand",
            _ when bone.Joint.StartsWith("Toe") => side + "Foot",
            _ => "Trunk",
        };
    }
}

/// <param name="Part">"Trunk", "Head" or a limb's bone. Fingers belong to the hand and toes to the foot.</param>
readonly record struct SkinPoint(string Figure, string Part, Vector3 Position, Vector3 Normal);
