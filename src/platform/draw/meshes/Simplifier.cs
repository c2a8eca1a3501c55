using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Takes triangles out of a surface by drawing edges together onto one of their ends, the cheapest first.
/// No vertex moves or is made, so every level uses the same vertices, weights and shapes.
/// Vertices at one place (texture seams, borders of parts) go together, or the surface would tear.
/// </summary>
public sealed class Simplifier
{
    const double BorderWeight = 4, SeamWeight = 0.5, SkinWeight = 0.03, LengthWeight = 0.001;

    readonly record struct Collapse(int From, int To, int FromAge, int ToAge);

    readonly Vector3[] places;         // one for each point; a point is all vertices at one place
    readonly int[] point;              // of each vertex
    readonly int[] corners;            // vertices, three a triangle
    readonly int[] partOf;             // of each triangle
    readonly int parts;
    readonly bool[] gone;              // triangles
    readonly Vector3[] facing;         // of each triangle, as it was at first
    readonly List<int>[] around;       // triangles of each point
    readonly Quadric[] shape;
    readonly int[] age;                // of each point: an offer in the queue with an older one no longer holds
    readonly int[] example;            // a vertex of each point, for its bone weights
    readonly Skin? skin;
    readonly float[]? care;
    readonly PriorityQueue<Collapse, double> queue = new();
    readonly Dictionary<int, int> moves = [];   // vertex to vertex, for the collapse in hand
    int left;

    /// <param name="care">How much the form matters at each vertex; 1 everywhere when not given.</param>
    public Simplifier(Vector3[] positions, Skin? skin, int[][] surfaces, float[]? care = null)
    {
        (this.skin, this.care) = (skin, care);
        parts = surfaces.Length;
        corners = [.. surfaces.SelectMany(s => s)];
        partOf = [.. surfaces.SelectMany((s, i) => Enumerable.Repeat(i, s.Length / 3))];
        gone = new bool[partOf.Length];
        facing = new Vector3[partOf.Length];
        left = partOf.Length;

        var numbers = new Dictionary<Vector3, int>();
        point = new int[positions.Length];
        var firsts = new List<int>();
        for (var v = 0; v < positions.Length; v++)
        {
            if (!numbers.TryGetValue(positions[v], out var number))
            {
                numbers[positions[v]] = number = firsts.Count;
                firsts.Add(v);
            }
            point[v] = number;
        }
        example = [.. firsts];
        places = [.. firsts.Select(v => positions[v])];
        around = new List<int>[places.Length];
        for (var i = 0; i < around.Length; i++) around[i] = new(8);
        shape = new Quadric[places.Length];
        age = new int[places.Length];
    }

    /// <summary>For each surface its index lists, one for each share of the triangles, falling.</summary>
    public int[][][] Run(float[] shares)
    {
        Measure();
        var result = new int[parts][][];
        for (var i = 0; i < parts; i++) result[i] = new int[shares.Length][];
        for (var i = 0; i < shares.Length; i++)
        {
            Reduce((int)(partOf.Length * shares[i]));
            var lists = new List<int>[parts];
            for (var p = 0; p < parts; p++) lists[p] = [];
            for (var t = 0; t < partOf.Length; t++)
                if (!gone[t]) lists[partOf[t]].AddRange(corners.AsSpan(t * 3, 3));
            for (var p = 0; p < parts; p++) result[p][i] = [.. lists[p]];
        }
        return result;
    }

    void Measure()
    {
        var edges = new Dictionary<(int, int), (int Count, int A, int B, int Triangle)>();
        for (var t = 0; t < partOf.Length; t++)
        {
            var (a, b, c) = Points(t);
            if (a == b || b == c || c == a) { gone[t] = true; left--; continue; }
            var wide = Vector3.Cross(places[b] - places[a], places[c] - places[a]);
            // Every triangle weighs the same, or fingers go before the first triangle of the back does.
            var normal = facing[t] = Direction(wide);
            foreach (var p in (ReadOnlySpan<int>)[a, b, c])
            {
                shape[p] += Quadric.Plane(normal, places[a], Care(p));
                around[p].Add(t);
            }
            for (var i = 0; i < 3; i++)
            {
                var (from, to) = (corners[t * 3 + i], corners[t * 3 + (i + 1) % 3]);
                var key = (Math.Min(point[from], point[to]), Math.Max(point[from], point[to]));
                var seen = edges.GetValueOrDefault(key, (0, from, to, t));
                // The neighbour across runs the other way round; other vertices mean a seam.
                var seam = seen.Item1 == 1 && (seen.Item2 != to || seen.Item3 != from);
                edges[key] = (seam ? 100 : seen.Item1 + 1, seen.Item2, seen.Item3, seen.Item4);
            }
        }
        foreach (var ((a, b), edge) in edges)
        {
            if (edge.Count != 2) KeepEdge(a, b, edge.Triangle, (edge.Count == 1 ? BorderWeight : SeamWeight) * Care(a));
        }
        foreach (var (a, b) in edges.Keys) Offer(a, b);
    }

    // A wall upright on the surface: leaving the line costs as much as leaving the surface.
    void KeepEdge(int a, int b, int triangle, double weight)
    {
        var (p, q, r) = Points(triangle);
        var along = places[b] - places[a];
        var wall = Direction(Vector3.Cross(along, Vector3.Cross(places[q] - places[p], places[r] - places[p])));
        var plane = Quadric.Plane(wall, places[a], weight);
        shape[a] += plane;
        shape[b] += plane;
    }

    // Not Maths.Normal: to that, what spans a triangle of a few millimetres is nothing, and small things would lose their form.
    static Vector3 Direction(Vector3 v) => v == Vector3.Zero ? v : Vector3.Normalize(v);

    void Reduce(int wanted)
    {
        while (left > wanted && queue.TryDequeue(out var next, out _))
            if (age[next.From] == next.FromAge && age[next.To] == next.ToAge && MayGo(next.From, next.To)) Draw(next.From, next.To);
    }

    void Offer(int a, int b)
    {
        var both = shape[a] + shape[b];
        var length2 = Vector3.DistanceSquared(places[a], places[b]);
        var skinned = length2 * SkinWeight * SkinDifference(example[a], example[b]);
        queue.Enqueue(new(a, b, age[a], age[b]), both.At(places[b]) + length2 * LengthWeight * Care(a) + skinned);
        queue.Enqueue(new(b, a, age[b], age[a]), both.At(places[a]) + length2 * LengthWeight * Care(b) + skinned);
    }

    float Care(int p) => care?[example[p]] ?? 1;

    double SkinDifference(int a, int b)
    {
        if (skin == null) return 0;
        var shared = 0f;
        for (var i = a * 4; i < a * 4 + 4; i++)
            for (var k = b * 4; k < b * 4 + 4; k++)
                if (skin.Bones[i] == skin.Bones[k]) shared += Math.Min(skin.Weights[i], skin.Weights[k]);
        return 1 - Math.Min(1, shared);
    }

    bool MayGo(int from, int to)
    {
        moves.Clear();
        var joining = 0;
        foreach (var t in around[from])
        {
            if (gone[t] || !Has(t, to)) continue;
            joining++;
            moves.TryAdd(CornerAt(t, from), CornerAt(t, to));
        }
        if (joining == 0 || SharedNeighbours(from, to) > joining) return false;   // would pinch the surface
        foreach (var t in around[from])
        {
            if (gone[t] || Has(t, to)) continue;
            if (!moves.ContainsKey(CornerAt(t, from))) return false;              // would leave a seam sideways
            if (Flips(t, from, to)) return false;
        }
        return true;
    }

    readonly HashSet<int> neighbours = [];

    int SharedNeighbours(int a, int b)
    {
        neighbours.Clear();
        foreach (var t in around[a])
            if (!gone[t])
                for (var i = 0; i < 3; i++) neighbours.Add(point[corners[t * 3 + i]]);
        neighbours.Remove(a);
        neighbours.Remove(b);
        var shared = 0;
        foreach (var t in around[b])
            if (!gone[t])
                for (var i = 0; i < 3; i++)
                    if (neighbours.Remove(point[corners[t * 3 + i]])) shared++;
        return shared;
    }

    bool Flips(int triangle, int from, int to)
    {
        var (a, b, c) = Points(triangle);
        (a, b, c) = (a == from ? to : a, b == from ? to : b, c == from ? to : c);
        var after = Vector3.Cross(places[b] - places[a], places[c] - places[a]);
        // Against its first direction, not the last: many small turns would leave thin boards facing inward.
        return Vector3.Dot(facing[triangle], after) <= 0.5f * after.Length();
    }

    void Draw(int from, int to)
    {
        foreach (var t in around[from])
        {
            if (gone[t]) continue;
            if (Has(t, to)) { gone[t] = true; left--; continue; }
            for (var i = t * 3; i < t * 3 + 3; i++)
                if (point[corners[i]] == from) corners[i] = moves[corners[i]];
            around[to].Add(t);
        }
        around[from].Clear();
        around[to].RemoveAll(t => gone[t]);
        shape[to] += shape[from];
        age[from]++;
        age[to]++;
        neighbours.Clear();
        foreach (var t in around[to])
            for (var i = 0; i < 3; i++) neighbours.Add(point[corners[t * 3 + i]]);
        neighbours.Remove(to);
        foreach (var near in neighbours) Offer(near, to);
    }

    (int, int, int) Points(int t) => (point[corners[t * 3]], point[corners[t * 3 + 1]], point[corners[t * 3 + 2]]);

    bool Has(int t, int p) => point[corners[t * 3]] == p || point[corners[t * 3 + 1]] == p || point[corners[t * 3 + 2]] == p;

    int CornerAt(int t, int p)
    {
        for (var i = t * 3; i < t * 3 + 2; i++)
            if (point[corners[i]] == p) return corners[i];
        return corners[t * 3 + 2];
    }
}
