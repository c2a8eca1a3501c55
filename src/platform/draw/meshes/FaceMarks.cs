using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Divides a mesh into the faces that an artist would see, for outlines to draw the edges between them. A face may be curved. Where a bevel
/// joins two, the edge lies in its middle.
/// </summary>
sealed class FaceMarks
{
    /// <summary>The value of a mark that is set; see <c>markOf</c> in <c>light.glsl</c>. As a length it is too short to be seen.</summary>
    const float Set = 0.001f;
    const int Colors = 8;               // each of the three channels is set or not
    const float EdgeRadius = 0.022f;    // metres; a surface that turns within less has an edge there
    const float MaxTurn = 0.1f;         // radians over a triangle that is flat all the same
    const float SameSide = 0.7f;        // the cosine of half a right angle, less an error
    const float NarrowWidth = 0.005f;   // metres; narrower faces, such as strings, have no edges of their own
    const int MaxBevelSegments = 6;

    readonly Vector3[] normals;
    readonly int[] welded;              // one number for all vertices that look the same
    readonly int[] corners;             // the indices of all triangles, welded
    readonly int[] parents;             // a forest, whose trees are the faces
    readonly int[] seeds;               // for each vertex of a face, or of a bevel, the vertex that it got its face from; -1 if it has none

    /// <summary>Returns a mark for each vertex. Adjacent faces have different ones.</summary>
    public static Vector3[] Of(Mesh mesh)
    {
        if (mesh.Normals.Length != mesh.Positions.Length) return [];
        return new FaceMarks(mesh).MarkVertices(mesh.Positions);
    }

    FaceMarks(Mesh mesh)
    {
        normals = mesh.Normals;
        welded = Weld(mesh);
        parents = [.. Enumerable.Range(0, welded.Length)];
        corners = [.. mesh.Parts.Where(static part => part.Topology == Topology.Triangles).SelectMany(static part => part.Indices)];
        for (var i = 0; i < corners.Length; i++) corners[i] = welded[corners[i]];
        seeds = new int[normals.Length];
        Array.Fill(seeds, -1);
        var isFace = new bool[corners.Length / 3];
        for (var i = 0; i < isFace.Length; i++) isFace[i] = IsFace(mesh.Positions, 3 * i);
        for (var i = 0; i < corners.Length; i++)
            if (isFace[i / 3]) seeds[corners[i]] = corners[i];
        for (var i = 0; i < corners.Length; i++)
            if (isFace[i / 3]) Join(corners[i], corners[i / 3 * 3]);
        JoinPlanes(mesh.Positions);
        SplitBevels();
        // What is left is round and thin, such as a wire.
        for (var i = 0; i < corners.Length; i++)
        {
            var next = corners[i % 3 == 2 ? i - 2 : i + 1];
            if (seeds[corners[i]] < 0 && seeds[next] < 0) Join(corners[i], next);
        }
    }

    static int[] Weld(Mesh mesh)
    {
        const float Grid = 1e-4f;
        var first = new Dictionary<(Vector3, Vector3), int>(mesh.Positions.Length);
        var result = new int[mesh.Positions.Length];
        for (var i = 0; i < result.Length; i++)
        {
            var key = (Rounded(mesh.Positions[i] / Grid), Rounded(mesh.Normals[i] * 30));
            result[i] = first.TryGetValue(key, out var same) ? same : first[key] = i;
        }
        return result;
    }

    // The shift keeps common values away from the border between two integers.
    static Vector3 Rounded(Vector3 v) => Vector3.Round(v + new Vector3(0.13f));

    // Whether the surface turns slowly. A triangle of a bevel is narrow in the direction in which it turns.
    bool IsFace(Vector3[] positions, int first)
    {
        var (a, b, c) = (corners[first], corners[first + 1], corners[first + 2]);
        var turn = MathF.Max(Vector3.Distance(normals[a], normals[b]),
            MathF.Max(Vector3.Distance(normals[b], normals[c]), Vector3.Distance(normals[c], normals[a])));
        if (turn < MaxTurn) return true;
        var (ab, bc, ca) = (positions[b] - positions[a], positions[c] - positions[b], positions[a] - positions[c]);
        var longest = MathF.Sqrt(MathF.Max(ab.LengthSquared(), MathF.Max(bc.LengthSquared(), ca.LengthSquared())));
        return Vector3.Cross(ab, ca).Length() > turn * EdgeRadius * longest;
    }

    // What lies flat on a face, such as the boards of a floor or a painted ring, is one with it.
    void JoinPlanes(Vector3[] positions)
    {
        const float Step = 0.002f;   // metres
        var flat = new Dictionary<int, (Vector3 Normal, float Distance)>();
        for (var i = 0; i < seeds.Length; i++)
        {
            if (seeds[i] < 0) continue;
            var face = Root(i);
            if (!flat.TryGetValue(face, out var plane)) flat[face] = (normals[i], Vector3.Dot(normals[i], positions[i]));
            else if (Vector3.DistanceSquared(plane.Normal, normals[i]) > 1e-5f) flat[face] = default;
        }
        foreach (var parallel in flat.GroupBy(static face => Rounded(face.Value.Normal * 100)))
        {
            if (parallel.First().Value.Normal == default) continue;
            var last = (Face: -1, Distance: float.NegativeInfinity);
            foreach (var (face, plane) in parallel.OrderBy(static face => face.Value.Distance))
            {
                if (plane.Distance < last.Distance + Step) Join(face, last.Face);
                last = (face, plane.Distance);
            }
        }
    }

    // The vertices of a bevel join the face to which they are turned.
    void SplitBevels()
    {
        var joined = new List<(int Vertex, int Seed)>();
        for (var step = 0; step < MaxBevelSegments; step++)
        {
            joined.Clear();
            for (var i = 0; i < corners.Length; i++)
            {
                var vertex = corners[i];
                if (seeds[vertex] >= 0) continue;
                for (var k = i / 3 * 3; k < i / 3 * 3 + 3; k++)
                    if (seeds[corners[k]] is >= 0 and var seed && Nearness(vertex, seed) > SameSide) joined.Add((vertex, seed));
            }
            if (joined.Count == 0) return;
            foreach (var (vertex, seed) in joined)
                if (seeds[vertex] < 0 || Nearness(vertex, seed) > Nearness(vertex, seeds[vertex])) seeds[vertex] = seed;
        }
    }

    // Of two faces that are equally near, a whole edge has to choose the same.
    float Nearness(int vertex, int seed) =>
        Vector3.Dot(normals[vertex], normals[seed]) + Vector3.Dot(normals[seed], new(0.001f, 0.003f, 0.002f));

    int Root(int vertex)
    {
        while (parents[vertex] != vertex) vertex = parents[vertex] = parents[parents[vertex]];
        return vertex;
    }

    void Join(int a, int b) => parents[Root(a)] = Root(b);

    int FaceOf(int vertex) => Root(seeds[welded[vertex]] is >= 0 and var seed ? seed : welded[vertex]);

    Vector3[] MarkVertices(Vector3[] positions)
    {
        var boxes = new Dictionary<int, Bounds>();
        for (var i = 0; i < positions.Length; i++)
        {
            var face = FaceOf(i);
            boxes[face] = boxes.GetValueOrDefault(face, Bounds.Empty).With(positions[i]);
        }
        var areas = new Dictionary<int, float>(boxes.Count);
        for (var i = 0; i < corners.Length; i += 3)
        {
            var (a, b, c) = (positions[corners[i]], positions[corners[i + 1]], positions[corners[i + 2]]);
            var face = FaceOf(corners[i]);
            areas[face] = areas.GetValueOrDefault(face) + Vector3.Cross(b - a, c - a).Length() / 2;
        }
        var marks = new Dictionary<int, Vector3>(boxes.Count);
        foreach (var (face, color) in ChooseColors(boxes))
        {
            var isNarrow = areas.GetValueOrDefault(face) < NarrowWidth * boxes[face].Size.Length();
            marks[face] = Set * (isNarrow ? new(0.5f) : new Vector3(color & 1, color >> 1 & 1, color >> 2));
        }
        return [.. Enumerable.Range(0, positions.Length).Select(i => marks[FaceOf(i)])];
    }

    // Large faces choose first. The others take the colour with which they share the shortest borders.
    static Dictionary<int, int> ChooseColors(Dictionary<int, Bounds> boxes)
    {
        var chosen = new Dictionary<int, int>(boxes.Count);
        var before = new List<(Vector3 Min, Vector3 Max, int Color)>(boxes.Count);
        Span<float> borders = stackalloc float[Colors];
        foreach (var (face, box) in boxes.OrderByDescending(static pair => pair.Value.Size.LengthSquared()))
        {
            var (min, max) = (box.Min - new Vector3(EdgeRadius), box.Max + new Vector3(EdgeRadius));
            borders.Clear();
            foreach (var other in before)
            {
                var common = Vector3.Min(max, other.Max) - Vector3.Max(min, other.Min);
                if (common.X > 0 && common.Y > 0 && common.Z > 0) borders[other.Color] += common.Length();
            }
            var color = 0;
            for (var i = 1; i < Colors; i++)
                if (borders[i] < borders[color]) color = i;
            chosen[face] = color;
            before.Add((min, max, color));
        }
        return chosen;
    }
}
