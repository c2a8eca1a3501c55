using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Simplifies a mesh by quadric-based half-edge collapses, cheapest first. No vertex is moved or created, so all levels share the same
/// vertices, skin weights and blend shapes. Vertices at the same position (UV seams, submesh borders) collapse together, so that the
/// surface does not tear.
/// </summary>
public sealed class Simplifier
{
    const double BorderWeight = 4;
    const double SeamWeight = 0.5;
    const double SkinWeight = 0.03;
    const double LengthWeight = 0.001;
    const float MinNormalCosine = 0.8f;

    readonly record struct Collapse(int From, int To, int FromVersion, int ToVersion);

    readonly Vector3[] pointPositions;         // per point; a point is the set of vertices at one position
    readonly int[] pointOf;              // the point of each vertex
    readonly int[] indices;            // three vertex indices per triangle
    readonly int[] partOf;             // the submesh of each triangle
    readonly int partCount;
    readonly bool[] removed;              // per triangle
    readonly Vector3[] originalNormals;         // per triangle
    readonly List<int>[] trianglesAt;       // per point
    readonly Quadric[] quadrics;
    readonly int[] versions;                // per point; queued collapses with an older version are stale
    readonly int[] sampleVertex;            // one vertex per point, used for its bone weights
    readonly Skin? skin;
    readonly float[]? importance;
    readonly Vector3[]? normals;
    readonly PriorityQueue<Collapse, double> queue = new();
    readonly Dictionary<int, int> vertexRemap = [];   // for the collapse being evaluated
    int remaining;

    /// <param name="importance">The weight of the geometric error at each vertex; 1 if omitted.</param>
    /// <param name="normals">
    /// If given, no vertex collapses into one that faces elsewhere. Otherwise a board, for example, would take over the shading of its
    /// narrow bevel.
    /// </param>
    public Simplifier(Vector3[] positions, Skin? skin, int[][] surfaces, float[]? importance = null, Vector3[]? normals = null)
    {
        this.normals = normals;
        this.skin = skin;
        this.importance = importance;
        partCount = surfaces.Length;
        indices = [.. surfaces.SelectMany(s => s)];
        partOf = [.. surfaces.SelectMany((s, i) => Enumerable.Repeat(i, s.Length / 3))];
        removed = new bool[partOf.Length];
        originalNormals = new Vector3[partOf.Length];
        remaining = partOf.Length;

        var pointByPosition = new Dictionary<Vector3, int>();
        pointOf = new int[positions.Length];
        var firstVertices = new List<int>();
        for (var v = 0; v < positions.Length; v++)
        {
            if (!pointByPosition.TryGetValue(positions[v], out var number))
            {
                pointByPosition[positions[v]] = number = firstVertices.Count;
                firstVertices.Add(v);
            }
            pointOf[v] = number;
        }
        sampleVertex = [.. firstVertices];
        pointPositions = [.. firstVertices.Select(v => positions[v])];
        trianglesAt = new List<int>[pointPositions.Length];
        for (var i = 0; i < trianglesAt.Length; i++) trianglesAt[i] = new(8);
        quadrics = new Quadric[pointPositions.Length];
        versions = new int[pointPositions.Length];
    }

    /// <summary>About how far the surface may move. Takes precedence over the number of triangles.</summary>
    public double MaxError { get; init; } = double.PositiveInfinity;

    /// <summary>Whether the edges of thin things, such as locks of hair, keep their places.</summary>
    public bool HasThinEdges { get; init; }

    /// <summary>Returns, for each submesh, one index list per triangle ratio. The ratios must be in descending order.</summary>
    public int[][][] Run(float[] ratios)
    {
        Initialize();
        var result = new int[partCount][][];
        for (var i = 0; i < partCount; i++) result[i] = new int[ratios.Length][];
        for (var i = 0; i < ratios.Length; i++)
        {
            Reduce((int)(partOf.Length * ratios[i]));
            var lists = new List<int>[partCount];
            for (var p = 0; p < partCount; p++) lists[p] = [];
            for (var t = 0; t < partOf.Length; t++)
                if (!removed[t]) lists[partOf[t]].AddRange(indices.AsSpan(t * 3, 3));
            for (var p = 0; p < partCount; p++) result[p][i] = [.. lists[p]];
        }
        return result;
    }

    void Initialize()
    {
        var edges = new Dictionary<(int, int), (int Count, int A, int B, int Triangle)>();
        for (var t = 0; t < partOf.Length; t++)
        {
            var (a, b, c) = Points(t);
            if (a == b || b == c || c == a)
            {
                removed[t] = true;
                remaining--;
                continue;
            }
            var areaNormal = Vector3.Cross(pointPositions[b] - pointPositions[a], pointPositions[c] - pointPositions[a]);
            // Not weighted by area, or small features such as fingers would collapse before large flat areas.
            var normal = originalNormals[t] = Direction(areaNormal);
            foreach (var p in (ReadOnlySpan<int>)[a, b, c])
            {
                quadrics[p] += Quadric.Plane(normal, pointPositions[a], Importance(p));
                trianglesAt[p].Add(t);
            }
            for (var i = 0; i < 3; i++)
            {
                var from = indices[t * 3 + i];
                var to = indices[t * 3 + (i + 1) % 3];
                var key = (Math.Min(pointOf[from], pointOf[to]), Math.Max(pointOf[from], pointOf[to]));
                var seen = edges.GetValueOrDefault(key, (Count: 0, A: from, B: to, Triangle: t));
                // The adjacent triangle traverses the edge in reverse. If it uses other vertices, the edge is a seam.
                // So is the edge of a thin thing, which would get narrower without leaving its plane.
                var seam = seen.Count == 1 && (seen.A != to || seen.B != from
                    || HasThinEdges && Vector3.Dot(normal, originalNormals[seen.Triangle]) < -0.3f);
                edges[key] = (seam ? 100 : seen.Count + 1, seen.A, seen.B, seen.Triangle);
            }
        }
        foreach (var ((a, b), edge) in edges)
        {
            if (edge.Count != 2) ConstrainEdge(a, b, edge.Triangle, (edge.Count == 1 ? BorderWeight : SeamWeight) * Importance(a));
        }
        foreach (var (a, b) in edges.Keys) EnqueueEdge(a, b);
    }

    // Adds a constraint plane through the edge, perpendicular to the surface, which penalizes moving a border or seam.
    void ConstrainEdge(int a, int b, int triangle, double weight)
    {
        var (p, q, r) = Points(triangle);
        var along = pointPositions[b] - pointPositions[a];
        var planeNormal = Direction(Vector3.Cross(along,
            Vector3.Cross(pointPositions[q] - pointPositions[p], pointPositions[r] - pointPositions[p])));
        var plane = Quadric.Plane(planeNormal, pointPositions[a], weight);
        quadrics[a] += plane;
        quadrics[b] += plane;
    }

    // Not Maths.Normal, whose epsilon treats the cross products of millimetre-sized triangles as zero.
    static Vector3 Direction(Vector3 v) => v == Vector3.Zero ? v : Vector3.Normalize(v);

    void Reduce(int targetCount)
    {
        while (remaining > targetCount && queue.TryPeek(out var next, out var cost) && cost < MaxError * MaxError)
        {
            queue.Dequeue();
            if (versions[next.From] == next.FromVersion && versions[next.To] == next.ToVersion && CanCollapse(next.From, next.To))
                CollapseEdge(next.From, next.To);
        }
    }

    void EnqueueEdge(int a, int b)
    {
        var both = quadrics[a] + quadrics[b];
        var lengthSquared = Vector3.DistanceSquared(pointPositions[a], pointPositions[b]);
        var skinCost = lengthSquared * SkinWeight * SkinDifference(sampleVertex[a], sampleVertex[b]);
        queue.Enqueue(new(a, b, versions[a], versions[b]),
            both.At(pointPositions[b]) + lengthSquared * LengthWeight * Importance(a) + skinCost);
        queue.Enqueue(new(b, a, versions[b], versions[a]),
            both.At(pointPositions[a]) + lengthSquared * LengthWeight * Importance(b) + skinCost);
    }

    float Importance(int p) => importance?[sampleVertex[p]] ?? 1;

    double SkinDifference(int a, int b)
    {
        if (skin == null) return 0;
        var shared = 0f;
        for (var i = a * 4; i < a * 4 + 4; i++)
            for (var k = b * 4; k < b * 4 + 4; k++)
                if (skin.Bones[i] == skin.Bones[k]) shared += Math.Min(skin.Weights[i], skin.Weights[k]);
        return 1 - Math.Min(1, shared);
    }

    bool CanCollapse(int from, int to)
    {
        vertexRemap.Clear();
        var sharedTriangles = 0;
        foreach (var t in trianglesAt[from])
        {
            if (removed[t] || !Has(t, to)) continue;
            sharedTriangles++;
            vertexRemap.TryAdd(CornerAt(t, from), CornerAt(t, to));
        }
        if (sharedTriangles == 0 || SharedNeighbours(from, to) > sharedTriangles) return false;   // would make the mesh non-manifold
        foreach (var t in trianglesAt[from])
        {
            if (removed[t] || Has(t, to)) continue;
            if (!vertexRemap.TryGetValue(CornerAt(t, from), out var corner)) return false;   // would move a vertex off its seam
            if (normals != null && Vector3.Dot(normals[CornerAt(t, from)], normals[corner]) < MinNormalCosine) return false;
            if (Flips(t, from, to)) return false;
        }
        return true;
    }

    readonly HashSet<int> neighbours = [];

    int SharedNeighbours(int a, int b)
    {
        neighbours.Clear();
        foreach (var t in trianglesAt[a])
            if (!removed[t])
                for (var i = 0; i < 3; i++) neighbours.Add(pointOf[indices[t * 3 + i]]);
        neighbours.Remove(a);
        neighbours.Remove(b);
        var shared = 0;
        foreach (var t in trianglesAt[b])
            if (!removed[t])
                for (var i = 0; i < 3; i++)
                    if (neighbours.Remove(pointOf[indices[t * 3 + i]])) shared++;
        return shared;
    }

    bool Flips(int triangle, int from, int to)
    {
        var (a, b, c) = Points(triangle);
        (a, b, c) = (a == from ? to : a, b == from ? to : b, c == from ? to : c);
        var after = Vector3.Cross(pointPositions[b] - pointPositions[a], pointPositions[c] - pointPositions[a]);
        // Compared with the original normal, because many small rotations could add up and turn thin surfaces inside out.
        return Vector3.Dot(originalNormals[triangle], after) <= 0.5f * after.Length();
    }

    void CollapseEdge(int from, int to)
    {
        foreach (var t in trianglesAt[from])
        {
            if (removed[t]) continue;
            if (Has(t, to))
            {
                removed[t] = true;
                remaining--;
                continue;
            }
            for (var i = t * 3; i < t * 3 + 3; i++)
                if (pointOf[indices[i]] == from) indices[i] = vertexRemap[indices[i]];
            trianglesAt[to].Add(t);
        }
        trianglesAt[from].Clear();
        trianglesAt[to].RemoveAll(t => removed[t]);
        quadrics[to] += quadrics[from];
        versions[from]++;
        versions[to]++;
        neighbours.Clear();
        foreach (var t in trianglesAt[to])
            for (var i = 0; i < 3; i++) neighbours.Add(pointOf[indices[t * 3 + i]]);
        neighbours.Remove(to);
        foreach (var neighbour in neighbours) EnqueueEdge(neighbour, to);
    }

    (int, int, int) Points(int t) => (pointOf[indices[t * 3]], pointOf[indices[t * 3 + 1]], pointOf[indices[t * 3 + 2]]);

    bool Has(int t, int p) => pointOf[indices[t * 3]] == p || pointOf[indices[t * 3 + 1]] == p || pointOf[indices[t * 3 + 2]] == p;

    int CornerAt(int t, int p)
    {
        for (var i = t * 3; i < t * 3 + 2; i++)
            if (pointOf[indices[i]] == p) return indices[i];
        return indices[t * 3 + 2];
    }
}
