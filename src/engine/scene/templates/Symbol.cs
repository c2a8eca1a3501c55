using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Joins simple bodies into one mesh for a mark in the scene. Marks are unlit, to be read in the darkest scene,
/// so a soft light from above is painted onto them.
/// </summary>
sealed class Symbol
{
    static readonly Vector3 toLight = Vector3.Normalize(new(0.4f, 1, 0.5f));

    readonly List<Vector3> positions = [], normals = [];
    readonly List<Vector4> colors = [];
    readonly List<int> corners = [];

    public Symbol Add(Mesh body, Vector4 color, Vector3 at = default, Vector3 euler = default, Vector3? scale = null, bool glows = false)
    {
        var first = positions.Count;
        var turn = Maths.FromEuler(euler);
        var size = scale ?? Vector3.One;
        foreach (var p in body.Positions) positions.Add(Vector3.Transform(p * size, turn) + at);
        foreach (var n in body.Normals)
        {
            var normal = Vector3.Transform(Maths.Normal(n / size), turn);
            var light = glows ? 1 : 0.82f + 0.18f * Vector3.Dot(normal, toLight);
            normals.Add(normal);
            colors.Add(new(color.AsVector3() * light, color.W));
        }
        foreach (var corner in body.Parts[0].Indices) corners.Add(first + corner);
        return this;
    }

    public Mesh Build(string name) => new(name)
    {
        Positions = [.. positions],
        Normals = [.. normals],
        Colors = [.. colors],
        Parts = [new([.. corners])],
    };
}
