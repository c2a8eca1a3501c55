using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>The geometry of one future scene object: a triangle list per material, with the pivot at its origin.</summary>
sealed class Node(string name, Matrix4x4 toParent)
{
    public string Name => name;
    public Matrix4x4 ToParent => toParent;
    public Spin? Spin;
    public readonly List<Node> Children = [];
    public readonly Dictionary<string, List<int>> Triangles = [];   // Keyed by material name.
    public readonly List<Vector3> Positions = [];
    public readonly List<Vector3> Normals = [];
    public readonly List<Vector2> Uv = [];

    // Bevels at the edges of a hidden side go with it.
    const float CosineToHide = 0.5f;

    readonly Dictionary<(Vector3, Vector3, Vector2), int> vertexIndices = [];

    public void Add(Solid solid, string material, Matrix4x4 toNode, Vector3 hide, bool isTextured)
    {
        if (!Triangles.TryGetValue(material, out var corners)) Triangles[material] = corners = [];
        Matrix4x4.Invert(toNode, out var inverse);
        var normalsToNode = Matrix4x4.Transpose(inverse);
        var isMirrored = toNode.GetDeterminant() < 0;
        Vector3[] positions = [.. solid.Positions.Select(p => Vector3.Transform(p, toNode))];
        Vector3[] normals = [.. solid.Normals.Select(n => Vector3.Normalize(Vector3.TransformNormal(n, normalsToNode)))];
        var size = Bounds.Of(positions).Size;
        for (var i = 0; i < solid.Triangles.Count; i += 3)
        {
            var a = solid.Triangles[i];
            var b = solid.Triangles[i + 1];
            var c = solid.Triangles[i + 2];
            if (isMirrored) (b, c) = (c, b);
            var faceNormal = Vector3.Normalize(Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]));
            if (Vector3.Dot(faceNormal, hide) > CosineToHide) continue;
            foreach (var corner in (ReadOnlySpan<int>)[a, b, c])
            {
                // The corners of a triangle must agree on a direction, or they smear the texture. That takes more vertices.
                var uv = Project(positions[corner], isTextured ? faceNormal : normals[corner], isTextured ? size : default);
                corners.Add(Vertex(positions[corner], normals[corner], uv));
            }
        }
    }

    int Vertex(Vector3 position, Vector3 normal, Vector2 uv)
    {
        if (vertexIndices.TryGetValue((position, normal, uv), out var index)) return index;
        Positions.Add(position);
        Normals.Add(normal);
        Uv.Add(uv);
        return vertexIndices[(position, normal, uv)] = Positions.Count - 1;
    }

    /// <summary>
    /// Box-projects texture coordinates: one repeat per metre, upright and unmirrored on every wall. If the size of the solid is given, the
    /// texture's upright direction follows its longer side, as the grain of wood does.
    /// </summary>
    static Vector2 Project(Vector3 p, Vector3 n, Vector3 size)
    {
        var x = MathF.Abs(n.X);
        var y = MathF.Abs(n.Y);
        var z = MathF.Abs(n.Z);
        if (y >= x && y >= z) return Upright(new(n.Y > 0 ? -p.X : p.X, -p.Z), size.X > size.Z);
        return x > z
            ? Upright(new(n.X > 0 ? p.Z : -p.Z, p.Y), size.Z > size.Y)
            : Upright(new(n.Z > 0 ? -p.X : p.X, p.Y), size.X > size.Y);
    }

    static Vector2 Upright(Vector2 uv, bool isWide) => isWide ? new(uv.Y, -uv.X) : uv;
}
