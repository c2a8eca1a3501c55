using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Extracts a rough mesh from a distance field with the surface nets algorithm: one vertex in each cell that the surface crosses.
/// </summary>
/// <param name="sdf">A mirrored field is sampled only for x ≥ 0, and the first layer of cells holds the seam.</param>
sealed class SurfaceNets(DistanceField sdf, float[] x, float[] y, float[] z)
{
    const int BlockSize = 6;

    readonly float[] distances = new float[x.Length * y.Length * z.Length];
    readonly int[] pointOf = new int[x.Length * y.Length * z.Length];
    readonly EditableMesh mesh = new();

    /// <summary>
    /// Builds the sample coordinates of one axis from a start and a list of ranges, each with its end and approximate step.
    /// </summary>
    public static float[] Steps(float start, params ReadOnlySpan<(float To, float Step)> ranges)
    {
        var steps = new List<float> { start };
        foreach (var (to, step) in ranges)
        {
            var from = steps[^1];
            var count = Math.Max(1, (int)MathF.Round((to - from) / step));
            for (var i = 1; i <= count; i++) steps.Add(from + (to - from) * i / count);
        }
        return [.. steps];
    }

    public EditableMesh Surface()
    {
        SampleField();
        PlacePoints();
        for (var i = 0; i < x.Length - 1; i++)
            for (var j = 0; j < y.Length - 1; j++)
                for (var k = 0; k < z.Length - 1; k++)
                    if (pointOf[SampleIndex(i, j, k)] >= 0) AddQuads(i, j, k);
        KeepLargestComponent();
        mesh.BuildAdjacency();
        mesh.Compact();
        SplitNonManifoldEdges();
        SplitNonManifoldVertices();
        return mesh;
    }

    int SampleIndex(int i, int j, int k) => (i * y.Length + j) * z.Length + k;

    /// <summary>The sample index of a cell's corner. Bits 0, 1 and 2 of the corner select x, y and z.</summary>
    int Corner(int i, int j, int k, int corner) => SampleIndex(i + (corner & 1), j + (corner >> 1 & 1), k + (corner >> 2));

    Vector3 SamplePosition(int i, int j, int k) => new(x[i], y[j], z[k]);

    // Most blocks are far from the surface, which one sample at their centre shows.
    void SampleField()
    {
        int Blocks(float[] axis) => (axis.Length + BlockSize - 1) / BlockSize;
        var blocksY = Blocks(y);
        var blocksZ = Blocks(z);
        Parallel.For(0, Blocks(x) * blocksY * blocksZ, block =>
        {
            var i0 = block / (blocksY * blocksZ) * BlockSize;
            var j0 = block / blocksZ % blocksY * BlockSize;
            var k0 = block % blocksZ * BlockSize;
            var i1 = Math.Min(x.Length, i0 + BlockSize);
            var j1 = Math.Min(y.Length, j0 + BlockSize);
            var k1 = Math.Min(z.Length, k0 + BlockSize);
            var low = SamplePosition(i0, j0, k0);
            var high = SamplePosition(i1 - 1, j1 - 1, k1 - 1);
            var middle = sdf.Distance((low + high) / 2);
            var far = MathF.Abs(middle) > (high - low).Length() * 0.8f + 2;
            for (var i = i0; i < i1; i++)
                for (var j = j0; j < j1; j++)
                    for (var k = k0; k < k1; k++)
                        distances[SampleIndex(i, j, k)] = far ? middle : sdf.Distance(SamplePosition(i, j, k));
        });
    }

    void PlacePoints()
    {
        Array.Fill(pointOf, -1);
        var slices = new List<(int Cell, Vector3 Point)>[x.Length - 1];
        Parallel.For(0, slices.Length, i =>
        {
            slices[i] = [];
            for (var j = 0; j < y.Length - 1; j++)
                for (var k = 0; k < z.Length - 1; k++)
                    if (Crossings(i, j, k) is { } point) slices[i].Add((SampleIndex(i, j, k), point));
        });
        for (var i = 0; i < slices.Length; i++)
            foreach (var (cell, point) in slices[i])
            {
                var onSeam = sdf.IsMirrored && i == 0;
                pointOf[cell] = mesh.Add(onSeam ? point with { X = 0 } : point, onSeam);
            }
    }

    /// <summary>The average of the points where the surface crosses a cell's edges, or null when it crosses none.</summary>
    Vector3? Crossings(int i, int j, int k)
    {
        var inside = 0;
        for (var c = 0; c < 8; c++) if (distances[Corner(i, j, k, c)] < 0) inside |= 1 << c;
        if (inside is 0 or 255) return null;
        var sum = Vector3.Zero;
        var count = 0;
        for (var c = 0; c < 8; c++)
            for (var axis = 1; axis < 8; axis <<= 1)
            {
                var other = c | axis;
                if (other == c || (inside >> c & 1) == (inside >> other & 1)) continue;
                float a = distances[Corner(i, j, k, c)];
                float b = distances[Corner(i, j, k, other)];
                Vector3 from = SamplePosition(i + (c & 1), j + (c >> 1 & 1), k + (c >> 2));
                Vector3 to = SamplePosition(i + (other & 1), j + (other >> 1 & 1), k + (other >> 2));
                sum += Vector3.Lerp(from, to, a / (a - b));
                count++;
            }
        return sum / count;
    }

    /// <summary>Emits a quad between the four cells around each grid edge that the surface crosses.</summary>
    void AddQuads(int i, int j, int k)
    {
        var inside = distances[SampleIndex(i, j, k)] < 0;
        int P(int di, int dj, int dk) => pointOf[SampleIndex(i - di, j - dj, k - dk)];
        if (j > 0 && k > 0 && inside != distances[SampleIndex(i + 1, j, k)] < 0)
            AddQuad(P(0, 1, 1), P(0, 0, 1), P(0, 0, 0), P(0, 1, 0), !inside);
        if (i > 0 && k > 0 && inside != distances[SampleIndex(i, j + 1, k)] < 0)
            AddQuad(P(1, 0, 1), P(1, 0, 0), P(0, 0, 0), P(0, 0, 1), !inside);
        if (i > 0 && j > 0 && inside != distances[SampleIndex(i, j, k + 1)] < 0)
            AddQuad(P(1, 1, 0), P(0, 1, 0), P(0, 0, 0), P(1, 0, 0), !inside);
    }

    void AddQuad(int a, int b, int c, int d, bool flipped)
    {
        if (a < 0 || b < 0 || c < 0 || d < 0) return;
        if (flipped) (b, d) = (d, b);
        var p = mesh.Vertices;
        mesh.Indices.AddRange((p[a] - p[c]).LengthSquared() < (p[b] - p[d]).LengthSquared() ? [a, b, c, a, c, d] : [a, b, d, b, c, d]);
    }

    void KeepLargestComponent()
    {
        var parents = Enumerable.Range(0, mesh.Vertices.Count).ToArray();
        int Find(int p)
        {
            while (parents[p] != p) p = parents[p] = parents[parents[p]];
            return p;
        }
        for (var t = 0; t < mesh.Indices.Count; t += 3)
        {
            parents[Find(mesh.Indices[t])] = Find(mesh.Indices[t + 1]);
            parents[Find(mesh.Indices[t + 1])] = Find(mesh.Indices[t + 2]);
        }
        var sizes = new int[parents.Length];
        for (var i = 0; i < sizes.Length; i++) sizes[Find(i)]++;
        var largest = Array.IndexOf(sizes, sizes.Max());
        var kept = mesh.Indices.Chunk(3).Where(t => Find(t[0]) == largest).SelectMany(t => t).ToArray();
        mesh.Indices.Clear();
        mesh.Indices.AddRange(kept);
    }

    /// <summary>Fixes non-manifold edges, which have four triangles, by giving each sheet its own vertex on the edge.</summary>
    void SplitNonManifoldEdges()
    {
        var sides = new Dictionary<(int, int), List<int>>();
        for (var t = 0; t < mesh.Count; t++)
            for (var i = 0; i < 3; i++)
            {
                var edge = (mesh.Indices[t * 3 + i], mesh.Indices[t * 3 + (i + 1) % 3]);
                if (!sides.TryGetValue(edge, out var list)) sides[edge] = list = new(1);
                list.Add(t);
            }
        Vector3 N(int t) => Vector3.Normalize(mesh.Normal(t));
        foreach (var ((a, b), left) in sides)
        {
            if (a > b || left.Count != 2 || !sides.TryGetValue((b, a), out var right) || right.Count != 2) continue;
            if (!left.Concat(right).All(t => mesh.Has(t, a) && mesh.Has(t, b))) continue;   // An earlier split already changed one of them.
            // Pair up the triangles whose normals agree.
            if (Vector3.Dot(N(left[0]), N(right[0])) + Vector3.Dot(N(left[1]), N(right[1]))
                < Vector3.Dot(N(left[0]), N(right[1])) + Vector3.Dot(N(left[1]), N(right[0]))) right.Reverse();
            for (var sheet = 0; sheet < 2; sheet++)
            {
                var middle = mesh.Add((mesh.Vertices[a] + mesh.Vertices[b]) / 2 + (N(left[sheet]) + N(right[sheet])) * 0.004f,
                    onSeam: false);
                foreach (var t in (int[])[left[sheet], right[sheet]])
                {
                    mesh.Indices.AddRange([mesh.Indices[t * 3], mesh.Indices[t * 3 + 1], mesh.Indices[t * 3 + 2]]);
                    mesh.Replace(t, b, middle);
                    mesh.Replace(mesh.Count - 1, a, middle);
                }
            }
        }
        mesh.BuildAdjacency();
    }

    /// <summary>Fixes non-manifold vertices by duplicating them for each triangle fan.</summary>
    void SplitNonManifoldVertices()
    {
        for (int p = 0, count = mesh.Vertices.Count; p < count; p++)
        {
            var around = mesh.TrianglesOf[p];
            if (around.Count < 2 || HasNonManifoldEdge(p)) continue;
            var left = new HashSet<int>(around);
            TakeFan(p, left);   // The first fan keeps the original vertex.
            while (left.Count > 0)
            {
                var fan = TakeFan(p, left);
                var twin = mesh.Add(mesh.Vertices[p], mesh.OnSeam[p]);
                mesh.TrianglesOf[twin].AddRange(fan);
                foreach (var t in fan) mesh.Replace(t, p, twin);
                mesh.TrianglesOf[p].RemoveAll(fan.Contains);
            }
        }
    }

    bool HasNonManifoldEdge(int p)
    {
        foreach (var t in mesh.TrianglesOf[p])
            for (var i = t * 3; i < t * 3 + 3; i++)
                if (mesh.Indices[i] != p && mesh.EdgeTriangles(p, mesh.Indices[i], out _, out _) > 2) return true;
        return false;
    }

    /// <summary>Removes one fan of edge-connected triangles around a vertex from the set, and returns it.</summary>
    List<int> TakeFan(int p, HashSet<int> left)
    {
        var fan = new List<int> { left.Min() };
        left.Remove(fan[0]);
        for (var next = 0; next < fan.Count; next++)
            foreach (var t in mesh.TrianglesOf[p])
                if (left.Contains(t) && Enumerable.Range(t * 3, 3).Any(i => mesh.Indices[i] != p && mesh.Has(fan[next], mesh.Indices[i])))
                {
                    left.Remove(t);
                    fan.Add(t);
                }
        return fan;
    }
}
