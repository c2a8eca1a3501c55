using System.Numerics;

namespace Tovix.Content;

/// <summary>A mesh under construction. Triangles are wound automatically to agree with their vertex normals.</summary>
sealed partial class Solid
{
    public readonly List<Vector3> Positions = [];
    public readonly List<Vector3> Normals = [];
    public readonly List<int> Triangles = [];

    int Vertex(Vector3 position, Vector3 normal)
    {
        Positions.Add(position);
        Normals.Add(Vector3.Normalize(normal));
        return Positions.Count - 1;
    }

    void Triangle(int a, int b, int c)
    {
        var faceNormal = Vector3.Cross(Positions[b] - Positions[a], Positions[c] - Positions[a]);
        if (faceNormal.LengthSquared() < 1e-16f) return;
        Triangles.AddRange(Vector3.Dot(faceNormal, Normals[a] + Normals[b] + Normals[c]) > 0 ? [a, b, c] : [a, c, b]);
    }

    /// <summary>Adds a quad between two vertices of one row and their neighbours in the next, split along the shorter diagonal.</summary>
    void Quad(int a, int b, int nextA, int nextB)
    {
        if (Vector3.DistanceSquared(Positions[a], Positions[nextB]) <= Vector3.DistanceSquared(Positions[b], Positions[nextA]))
        {
            Triangle(a, b, nextB);
            Triangle(a, nextB, nextA);
        }
        else
        {
            Triangle(a, b, nextA);
            Triangle(b, nextB, nextA);
        }
    }

    /// <summary>Scales x and z linearly with height, from 1 at y = 0 to the given factors at the top.</summary>
    public void Taper(float topX, float topZ)
    {
        var height = Positions.Max(p => p.Y);
        for (var i = 0; i < Positions.Count; i++)
        {
            var p = Positions[i];
            var n = Normals[i];
            var x = 1 + (topX - 1) * p.Y / height;
            var z = 1 + (topZ - 1) * p.Y / height;
            var across = n.X / MathF.Max(x, 0.01f);
            var along = n.Z / MathF.Max(z, 0.01f);
            Positions[i] = new(p.X * x, p.Y, p.Z * z);
            Normals[i] = Vector3.Normalize(new(across, n.Y - (across * p.X * (topX - 1) + along * p.Z * (topZ - 1)) / height, along));
        }
    }

    /// <summary>Displaces the surface with waves, for foliage.</summary>
    public void AddBumps(float height, float size, float phase)
    {
        var frequency = MathF.Tau / size;
        var step = size * 0.02f;
        for (var i = 0; i < Positions.Count; i++)
        {
            var p = Positions[i];
            var n = Normals[i];
            var here = Wave(p);
            var slope = new Vector3(Wave(p + step * Vector3.UnitX), Wave(p + step * Vector3.UnitY),
                Wave(p + step * Vector3.UnitZ)) - new Vector3(here);
            slope *= height / step;
            Positions[i] = p + n * (here * height);
            Normals[i] = Vector3.Normalize(n - (slope - n * Vector3.Dot(slope, n)));
        }

        float Wave(Vector3 p) =>
            MathF.Sin(frequency * p.X + phase) * MathF.Sin(frequency * p.Y + 2 * phase) * MathF.Sin(frequency * p.Z + 3 * phase)
            + 0.5f * MathF.Sin(2.1f * frequency * p.X + phase) * MathF.Sin(2.1f * frequency * p.Y) * MathF.Sin(2.1f * frequency * p.Z);
    }
}
