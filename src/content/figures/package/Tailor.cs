using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Measures how clothes are cut and where they hold, so that the program can fold them.</summary>
sealed class Tailor
{
    // Clothes are cut for arms that hang halfway and legs that walk. In the shape of the T-pose, they would crumple at the shoulders.
    static readonly (string Joint, Vector3 Axis, float Degrees)[] cut =
    [
        ("RightArm", Vector3.UnitZ, -40), ("LeftArm", Vector3.UnitZ, 40),
    ];
    const float HemSlack = 0.012f;
    const float ClothSlack = 0.06f;
    const float BandSlack = 0.12f;   // for each metre of distance from a collar or a waistband; more would let ridges stand there

    readonly FigureModel model;
    readonly Vector3[] pattern;
    readonly Dictionary<string, HashSet<int>> verticesOf = [];

    public Tailor(FigureModel model)
    {
        this.model = model;
        var body = model.Body;
        foreach (var name in model.Parts) verticesOf.TryAdd(name, []);
        for (var i = 0; i < body.Indices.Length; i++) verticesOf[model.Parts[body.Part[i / 3]]].Add(body.Indices[i]);
        var rig = model.Rig;
        var toCut = rig.Bones.Select(static _ => Matrix4x4.Identity).ToArray();
        foreach (var (bone, axis, degrees) in cut)
            toCut = [.. toCut.Zip(rig.Turn(rig[bone], Maths.AngleAxis(degrees, axis)), static (a, b) => a * b)];
        pattern = [.. body.Positions.Select((p, i) =>
            model.Weights[i].Aggregate(Vector3.Zero, (sum, weight) => sum + Vector3.Transform(p, toCut[weight.Bone]) * weight.Share))];
    }

    /// <param name="ease">How much larger the cloth is than the body's surface.</param>
    /// <param name="vertices">The body vertex of each vertex of the mesh, and the part to which it belongs.</param>
    public Cloth Measure(float ease, (int Vertex, int Part)[] vertices)
    {
        var slack = vertices.Select(v => Slack(v.Vertex, model.Parts[v.Part])).ToArray();
        var positions = vertices.Select(v => model.Body.Positions[v.Vertex]).ToArray();
        var bands = positions.Where((_, i) => slack[i] == 0 && !IsHem(model.Parts[vertices[i].Part])).ToArray();
        for (var i = 0; i < slack.Length; i++)
            if (slack[i] == ClothSlack) slack[i] = MathF.Min(ClothSlack, BandSlack * bands.Min(p => Vector3.Distance(p, positions[i])));
        return new([.. vertices.Select(v => model.Under[v.Vertex])], [.. vertices.Select(v => pattern[v.Vertex] * ease)], slack);
    }

    float Slack(int vertex, string part)
    {
        if (IsHem(part)) return 0;
        if (!verticesOf.Any(other => IsHem(other.Key) && other.Value.Contains(vertex))) return ClothSlack;
        var isCollar = model.Rig.Bones[model.Weights[vertex][0].Bone].Joint is "Neck" or "Shoulder" or "Spine2";
        return isCollar || !verticesOf[part + " hem"].Contains(vertex) ? 0 : HemSlack;
    }

    static bool IsHem(string part) => part.EndsWith(" hem");
}
