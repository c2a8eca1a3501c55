using System.Numerics;

namespace Tovix.Content;

/// <summary>The skin and tight clothing as one closed, exactly symmetric mesh.</summary>
sealed class Body
{
    /// <summary>The positions as modelled, with the mouth open. All facial measurements refer to these.</summary>
    public required Vector3[] Modelled { get; init; }
    public required Vector3[] Positions { get; set; }
    public required Vector3[] Normals { get; set; }
    public required int[] Indices { get; init; }
    /// <summary>The index of each vertex's mirror image. A vertex on the centre line is its own.</summary>
    public required int[] MirrorIndex { get; init; }
    /// <summary>How dark each vertex is in the shadow of a hem, from 0 to 1.</summary>
    public float[] HemShadow { get; init; } = [];
    /// <summary>Whether clothes hold there, as at a collar or a waistband.</summary>
    public bool[] IsHeld { get; init; } = [];
    /// <summary>Whether each vertex lies below a loose hem, or at its edge.</summary>
    public bool[] IsBelowHem { get; init; } = [];
    /// <summary>The region of each triangle, as an index into the recipe's parts.</summary>
    public int[] Part { get; init; } = [];

    public static Body Mirror(EditableMesh half, DistanceField sdf, Func<Vector3, float> edgeLength, Func<Vector3, int> partAt)
    {
        var positions = new List<Vector3>(half.Vertices);
        var indices = new List<int>(half.Indices);
        var twin = new List<int>();
        for (var i = 0; i < half.Vertices.Count; i++)
        {
            twin.Add(half.OnSeam[i] ? i : positions.Count);
            if (!half.OnSeam[i]) positions.Add(half.Vertices[i] * new Vector3(-1, 1, 1));
        }
        for (var i = 0; i < half.Vertices.Count; i++)
            if (!half.OnSeam[i]) twin.Add(i);
        for (var t = 0; t < half.Indices.Count; t += 3)
            indices.AddRange([twin[half.Indices[t]], twin[half.Indices[t + 2]], twin[half.Indices[t + 1]]]);

        var normals = new Vector3[positions.Count];
        Parallel.For(0, normals.Length, i =>
        {
            var p = positions[i];
            normals[i] = sdf.Normal(p, MathF.Min(0.45f, edgeLength(p with { X = MathF.Abs(p.X) }) * 0.35f));
        });
        return new()
        {
            Modelled = [.. positions],
            Positions = [.. positions],
            Normals = normals,
            Indices = [.. indices],
            MirrorIndex = [.. twin],
            Part = [.. indices.Chunk(3).Select(t => partAt((positions[t[0]] + positions[t[1]] + positions[t[2]]) / 3))],
        };
    }

    /// <summary>
    /// Moves the vertices. The normals come from the distance field and are more accurate than mesh normals, so only the change in the mesh
    /// normals is added to them.
    /// </summary>
    public void Move(Func<int, Vector3> to)
    {
        var before = Surfaces.Normals(Positions, Indices);
        var moved = new Vector3[Positions.Length];
        Parallel.For(0, moved.Length, i => moved[i] = to(i));
        var after = Surfaces.Normals(moved, Indices);
        for (var i = 0; i < moved.Length; i++)
            if (before[i] != after[i]) Normals[i] = Vector3.Normalize(Normals[i] + after[i] - before[i]);
        Positions = moved;
    }

    /// <summary>Turns the normals towards others by a share from 0 to 1. Both depend on the position as modelled.</summary>
    public void TurnNormals(Func<Vector3, Vector3> to, Func<Vector3, float> share) => Parallel.For(0, Normals.Length, i =>
    {
        if (share(Modelled[i]) is > 0 and var turn) Normals[i] = Vector3.Normalize(Vector3.Lerp(Normals[i], to(Modelled[i]), turn));
    });

    /// <summary>Turns the normals towards the mean of their neighbours, which hides unevenness from the light.</summary>
    /// <param name="share">How far, from 0 to 1. It depends on the position as modelled.</param>
    public void SmoothNormals(Func<Vector3, float> share, int rounds)
    {
        var shares = Array.ConvertAll(Modelled, p => share(p));
        var smooth = Normals;
        for (var round = 0; round < rounds; round++) smooth = Smooth(smooth, i => shares[i]);
        for (var i = 0; i < smooth.Length; i++) Normals[i] = Vector3.Normalize(smooth[i]);
    }

    /// <summary>Shades places as parts of one soft form. Small ones would look like bruises where cheeks turn from the light.</summary>
    /// <param name="shares">How far, from 0 to 1.</param>
    public Vector3[] Soften(Vector3[] normals, float[] shares)
    {
        const int Rounds = 12;
        for (var round = 0; round < Rounds; round++) normals = Smooth(normals, i => shares[i]);
        return normals;
    }

    /// <summary>Moves the offset of each vertex towards the mean of its neighbours.</summary>
    /// <param name="share">How far, from 0 to 1.</param>
    public Vector3[] Smooth(Vector3[] offsets, Func<int, float> share)
    {
        var sums = new Vector3[offsets.Length];
        var counts = new int[offsets.Length];
        for (var i = 0; i < Indices.Length; i++)
        {
            var vertex = Indices[i];
            sums[vertex] += offsets[Indices[i % 3 == 2 ? i - 2 : i + 1]];
            counts[vertex]++;
        }
        return [.. offsets.Select((offset, i) => counts[i] == 0 ? offset : Vector3.Lerp(offset, sums[i] / counts[i], share(i)))];
    }
}

/// <summary>Computes area-weighted vertex normals.</summary>
static class Surfaces
{
    public static Vector3[] Normals(Vector3[] positions, int[] indices)
    {
        var normals = new Vector3[positions.Length];
        for (var i = 0; i < indices.Length; i += 3)
        {
            var a = indices[i];
            var b = indices[i + 1];
            var c = indices[i + 2];
            var faceNormal = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
            normals[a] += faceNormal;
            normals[b] += faceNormal;
            normals[c] += faceNormal;
        }
        for (var i = 0; i < normals.Length; i++) normals[i] = normals[i] == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(normals[i]);
        return normals;
    }
}

/// <summary>A separate mesh that belongs to one bone: hair, teeth or an eye.</summary>
sealed class RigidMesh(string bone)
{
    /// <summary>The paint of single hairs on the skin has a negative factor W, by which Skin.glsl leaves them out of drawings.</summary>
    public const float UndrawnHair = -0.002f;

    public string Bone { get; } = bone;
    public Vector3[] Positions = [];
    public Vector3[] Normals = [];
    public int[] Indices = [];
    /// <summary>Vertex colours drawn over the material, which shows through by the factor W. May be empty.</summary>
    public Vector4[] Paint = [];
    /// <summary>For brows, the vertices of the body that each vertex moves with, and their shares.</summary>
    public (int Vertex, float Share)[][] Anchors = [];
    /// <summary>For lashes, the place on the eyelids that each vertex moves with, and how far it falls when these close.</summary>
    public Vector4[] Roots = [];
    /// <summary>For hair, the texture coordinates in centimetres. Strands run along v.</summary>
    public Vector2[] Uv = [];
    /// <summary>For hair, the direction of the strands at each vertex.</summary>
    public Vector3[] Strands = [];
    /// <summary>For hair, each vertex's depth below the skin in centimetres.</summary>
    public float[] Depth = [];
    /// <summary>For hair, by how far outlines take each vertex to be away from its place.</summary>
    public Vector3[] Gaps = [];
    /// <summary>For hair, the place across and along the sheet, from which Hair.glsl finds the lines that drawings have there.</summary>
    public Vector2[] Lines = [];
    /// <summary>For long hair, how far each vertex falls to each of <see cref="HairFall.Directions"/>.</summary>
    public Vector3[][] Falls = [];
    /// <summary>The index lists of the lower levels of detail.</summary>
    public int[][] Lods = [];

    public static RigidMesh Join(RigidMesh a, RigidMesh b) => new(a.Bone)
    {
        Positions = [.. a.Positions, .. b.Positions],
        Normals = [.. a.Normals, .. b.Normals],
        Indices = [.. a.Indices, .. b.Indices.Select(i => i + a.Positions.Length)],
        Paint = [.. a.Paint, .. b.Paint],
        Uv = [.. a.Uv, .. b.Uv],
        Strands = [.. a.Strands, .. b.Strands],
        Gaps = [.. a.Gaps, .. b.Gaps],
        Lines = [.. a.Lines, .. b.Lines],
    };

    public void Move(Func<Vector3, int, Vector3> to)
    {
        var before = Surfaces.Normals(Positions, Indices);
        Positions = [.. Positions.Select(to)];
        var after = Surfaces.Normals(Positions, Indices);
        Normals = [.. Normals.Select((n, i) => Vector3.Normalize(n + after[i] - before[i]))];
    }
}
