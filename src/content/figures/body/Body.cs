using System.Numerics;

namespace Tovix.Content;

/// <summary>The skin and what is worn close, as one closed surface, exactly the same on both sides.</summary>
sealed class Body
{
    /// <summary>As modelled, with the mouth open: all that is measured on the face counts from there.</summary>
    public required Vector3[] Modelled { get; init; }
    public required Vector3[] Positions { get; set; }
    public required Vector3[] Normals { get; init; }
    public required int[] Corners { get; init; }
    /// <summary>The vertex on the other side; itself in the middle.</summary>
    public required int[] Twin { get; init; }
    /// <summary>Of each triangle, by number in the recipe.</summary>
    public int[] Part { get; init; } = [];

    public static Body Mirror(Net half, Clay clay, Func<Vector3, float> size, Func<Vector3, int> partAt)
    {
        var (positions, corners, twin) = (new List<Vector3>(half.Points), new List<int>(half.Corners), new List<int>());
        for (var i = 0; i < half.Points.Count; i++)
        {
            twin.Add(half.Rim[i] ? i : positions.Count);
            if (!half.Rim[i]) positions.Add(half.Points[i] * new Vector3(-1, 1, 1));
        }
        for (var i = 0; i < half.Points.Count; i++)
            if (!half.Rim[i]) twin.Add(i);
        for (var t = 0; t < half.Corners.Count; t += 3)
            corners.AddRange([twin[half.Corners[t]], twin[half.Corners[t + 2]], twin[half.Corners[t + 1]]]);

        var normals = new Vector3[positions.Count];
        Parallel.For(0, normals.Length, i =>
        {
            var p = positions[i];
            normals[i] = clay.Normal(p, MathF.Min(0.45f, size(p with { X = MathF.Abs(p.X) }) * 0.35f));
        });
        return new()
        {
            Modelled = [.. positions],
            Positions = [.. positions],
            Normals = normals,
            Corners = [.. corners],
            Twin = [.. twin],
            Part = [.. corners.Chunk(3).Select(t => partAt((positions[t[0]] + positions[t[1]] + positions[t[2]]) / 3))],
        };
    }

    /// <summary>Normals are finer than the triangles, so a change adds only what it does to the triangles'.</summary>
    public void Move(Func<int, Vector3> to)
    {
        var before = Surfaces.Normals(Positions, Corners);
        var moved = new Vector3[Positions.Length];
        Parallel.For(0, moved.Length, i => moved[i] = to(i));
        var after = Surfaces.Normals(moved, Corners);
        for (var i = 0; i < moved.Length; i++)
            if (before[i] != after[i]) Normals[i] = Vector3.Normalize(Normals[i] + after[i] - before[i]);
        Positions = moved;
    }
}

static class Surfaces
{
    public static Vector3[] Normals(Vector3[] positions, int[] corners)
    {
        var normals = new Vector3[positions.Length];
        for (var i = 0; i < corners.Length; i += 3)
        {
            var (a, b, c) = (corners[i], corners[i + 1], corners[i + 2]);
            var wide = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
            normals[a] += wide;
            normals[b] += wide;
            normals[c] += wide;
        }
        for (var i = 0; i < normals.Length; i++) normals[i] = normals[i] == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(normals[i]);
        return normals;
    }
}

/// <summary>A surface of its own that hangs on one bone: hair, teeth, eyes.</summary>
sealed class Piece(string bone)
{
    public string Bone { get; } = bone;
    public Vector3[] Positions = [], Normals = [];
    public int[] Corners = [];
    /// <summary>Colour over the material's, which shows through by the fourth number. Empty for none.</summary>
    public Vector4[] Paint = [];
    /// <summary>How far each vertex lies under the skin, in centimetres. Hair only.</summary>
    public float[] Depth = [];
    /// <summary>Shorter lists of corners for small pictures.</summary>
    public int[][] Lods = [];

    public void Move(Func<Vector3, Vector3> to)
    {
        Positions = [.. Positions.Select(to)];
        Normals = Surfaces.Normals(Positions, Corners);
    }
}
