using System.Numerics;

namespace Tovix.Content;

/// <summary>What will be one object: a surface for each material, with the pivot at its origin.</summary>
sealed class Node(string name, Matrix4x4 toParent)
{
    public string Name => name;
    public Matrix4x4 ToParent => toParent;
    public Spin? Spin;
    public readonly List<Node> Children = [];
    public readonly Dictionary<string, List<int>> Triangles = [];   // by material
    public readonly List<Vector3> Positions = [], Normals = [];
    public readonly List<Vector2> Uv = [];

    readonly Dictionary<(Vector3, Vector3), int> known = [];

    public void Add(Solid solid, string material, Matrix4x4 toNode, Vector3 hide)
    {
        if (!Triangles.TryGetValue(material, out var corners)) Triangles[material] = corners = [];
        Matrix4x4.Invert(toNode, out var back);
        var normalsToNode = Matrix4x4.Transpose(back);
        var isMirrored = toNode.GetDeterminant() < 0;
        Vector3[] positions = [.. solid.Positions.Select(p => Vector3.Transform(p, toNode))];
        Vector3[] normals = [.. solid.Normals.Select(n => Vector3.Normalize(Vector3.TransformNormal(n, normalsToNode)))];
        for (var i = 0; i < solid.Triangles.Count; i += 3)
        {
            var (a, b, c) = (solid.Triangles[i], solid.Triangles[i + 1], solid.Triangles[i + 2]);
            if (isMirrored) (b, c) = (c, b);
            var front = Vector3.Normalize(Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]));
            if (hide != default && Vector3.Dot(front, hide) > 0.95f) continue;
            corners.AddRange([Vertex(positions[a], normals[a]), Vertex(positions[b], normals[b]), Vertex(positions[c], normals[c])]);
        }
    }

    int Vertex(Vector3 position, Vector3 normal)
    {
        if (known.TryGetValue((position, normal), out var number)) return number;
        Positions.Add(position);
        Normals.Add(normal);
        Uv.Add(Project(position, normal));
        return known[(position, normal)] = Positions.Count - 1;
    }

    /// <summary>A picture that a user lays on it covers a metre, upright on walls, from whichever side they face.</summary>
    static Vector2 Project(Vector3 p, Vector3 n)
    {
        var (x, y, z) = (MathF.Abs(n.X), MathF.Abs(n.Y), MathF.Abs(n.Z));
        if (y >= x && y >= z) return new(n.Y > 0 ? -p.X : p.X, -p.Z);
        return x > z ? new(n.X > 0 ? p.Z : -p.Z, p.Y) : new(n.Z > 0 ? -p.X : p.X, p.Y);
    }
}
