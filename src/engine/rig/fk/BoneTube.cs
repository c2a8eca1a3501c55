using System.Numerics;
using Tovix.Platform;
using static Tovix3.BoneTubeLayout;

namespace Tovix3;

/// <summary>
/// Builds the spindle meshes that show a bone. Each spindle is a one-metre template mesh whose ends, identified by vertex index,
/// are moved to fit.
/// </summary>
static class BoneTube
{
    const float StubMetres = 0.05f;   // the length for a joint without children

    static Mesh? template;

    /// <param name="localPosition">The joint's position in its parent's space.</param>
    /// <param name="ends">The local positions of its child joints.</param>
    /// <param name="gap">The fraction of its length that a single spindle leaves free at the joint.</param>
    public static Mesh Make(string name, Vector3 localPosition, Vector3[] ends, float thickness, float gap)
    {
        template ??= Resources.Load<SceneObject>("ik/Model/TubeModel")!.Below<MeshRenderer>(hidden: true)!.Mesh!;
        var pieces = new List<(Vector3[] Positions, Vector3[] Normals)>();
        if (ends.Length == 0)
            pieces.Add(GernerateMesh(localPosition + Maths.Normal(localPosition) / 2, StubMetres, thickness, gap));
        foreach (var end in ends) pieces.Add(GernerateMesh(end, end.Length(), thickness, ends.Length == 1 ? gap : 0));
        return new(name)
        {
            Positions = [.. pieces.SelectMany(static p => p.Positions)],
            Normals = [.. pieces.SelectMany(static p => p.Normals)],
            Parts =
                [new([.. pieces.SelectMany((_, i) => template.Parts[0].Indices.Select(corner => corner + i * template.Positions.Length))])],
        };
    }

    static (Vector3[], Vector3[]) GernerateMesh(Vector3 direction, float length, float thickness, float gap)
    {
        var rotation = Maths.Look(direction, Vector3.UnitY);
        var top = template!.Positions[TopPoint].Z * thickness;
        var bottom = template.Positions[BottomPoint].Z * thickness;
        var positions = new Vector3[template.Positions.Length];
        for (var i = 0; i < positions.Length; i++)
        {
            var p = template.Positions[i] * thickness;
            if (IsTop(i)) p.Z = 0.8f * length - Math.Abs(top - p.Z);
            else p.Z = length * gap + bottom + Math.Abs(p.Z - bottom);
            positions[i] = Vector3.Transform(p, rotation);
        }
        return (positions, Array.ConvertAll(template.Normals, n => Vector3.Transform(n, rotation)));
    }
}
