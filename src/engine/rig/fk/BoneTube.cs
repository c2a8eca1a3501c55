using System.Numerics;
using Tovix.Platform;
using static Tovix3.BoneTubeLayout;

namespace Tovix3;

/// <summary>
/// Spindles from a joint to those below it. All are made from one template, a metre long, whose ends are moved by the numbers
/// of their vertices.
/// </summary>
static class BoneTube
{
    const float Stub = 0.05f;   // metres, for joints without any below

    static Mesh? template;

    /// <param name="place">Of the joint, as its parent sees it.</param>
    /// <param name="ends">The joints below.</param>
    public static Mesh Make(string name, Vector3 place, Vector3[] ends, float thickness)
    {
        template ??= Resources.Load<SceneObject>("ik/Model/TubeModel")!.Below<MeshRenderer>(hidden: true)!.Mesh!;
        var builder = new List<(Vector3[] Positions, Vector3[] Normals)>();
        if (ends.Length == 0) builder.Add(Piece(place + Maths.Normal(place) / 2, Stub, thickness, isOffset: true));
        foreach (var end in ends) builder.Add(Piece(end, end.Length(), thickness, isOffset: ends.Length == 1));
        return new(name)
        {
            Positions = [.. builder.SelectMany(static p => p.Positions)],
            Normals = [.. builder.SelectMany(static p => p.Normals)],
            Parts = [new([.. builder.SelectMany((_, i) => template.Parts[0].Indices.Select(corner => corner + i * template.Positions.Length))])],
        };
    }

    /// <param name="isOffset">It begins a little way off the joint.</param>
    static (Vector3[], Vector3[]) Piece(Vector3 way, float length, float thickness, bool isOffset)
    {
        var turn = Maths.Look(way, Vector3.UnitY);
        var (top, bottom) = (template!.Positions[TopPoint].Z * thickness, template.Positions[BottomPoint].Z * thickness);
        var positions = new Vector3[template.Positions.Length];
        for (var i = 0; i < positions.Length; i++)
        {
            var p = template.Positions[i] * thickness;
            if (IsTop(i)) p.Z = 0.8f * length - Math.Abs(top - p.Z);
            else if (isOffset) p.Z = length / 10 + bottom + Math.Abs(p.Z - bottom);
            positions[i] = Vector3.Transform(p, turn);
        }
        return (positions, Array.ConvertAll(template.Normals, n => Vector3.Transform(n, turn)));
    }
}
