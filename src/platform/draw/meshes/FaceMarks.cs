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
    const float Reach = 0.15f;          // metres; a face that is further before another gets a line in any case

    /// <param name="Normal">Zero if the piece is curved.</param>
    readonly record struct Piece(int Face, Bounds Box, float Area, Vector3 Normal, Vector3 Place)
    {
        public bool IsLevelWith(in Piece other)
        {
            const float Step = 0.002f;   // metres
            return Vector3.Dot(Normal, other.Normal) > 0.9999f && MathF.Abs(Vector3.Dot(Normal, other.Place - Place)) < Step;
        }
    }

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

    // The triangles that hang together.
    Piece[] FindPieces(Vector3[] positions)
    {
        var pieces = new Dictionary<int, Piece>();
        for (var i = 0; i < corners.Length; i++)
        {
            var vertex = corners[i];
            var face = FaceOf(vertex);
            var piece = pieces.GetValueOrDefault(face, new(face, Bounds.Empty, 0, normals[face], positions[face]));
            var isFlat = seeds[vertex] == vertex ? Vector3.DistanceSquared(piece.Normal, normals[vertex]) < 1e-5f : seeds[vertex] >= 0;
            var area = 0f;
            if (i % 3 == 0)
            {
                var place = positions[vertex];
                area = Vector3.Cross(positions[corners[i + 1]] - place, positions[corners[i + 2]] - place).Length() / 2;
            }
            pieces[face] = piece with
            {
                Box = piece.Box.With(positions[vertex]),
                Area = piece.Area + area,
                Normal = isFlat ? piece.Normal : default,
            };
        }
        return [.. pieces.Values.OrderBy(static piece => piece.Box.Min.X)];
    }

    // The pieces that may lie side by side in a picture, and the length of their border. The further apart they are, the less it counts.
    static List<(int A, int B, float Length)> FindNeighbours(Piece[] pieces)
    {
        var result = new List<(int, int, float)>(8 * pieces.Length);
        for (var i = 0; i < pieces.Length; i++)
        {
            var box = pieces[i].Box;
            for (var k = i + 1; k < pieces.Length && pieces[k].Box.Min.X < box.Max.X + Reach; k++)
            {
                var common = Vector3.Min(box.Max, pieces[k].Box.Max) - Vector3.Max(box.Min, pieces[k].Box.Min);
                var gap = -MathF.Min(MathF.Min(common.X, common.Y), MathF.Min(common.Z, 0));
                if (gap < Reach) result.Add((i, k, Vector3.Max(common, default).Length() * (1 - gap / Reach)));
            }
        }
        return result;
    }

    Vector3[] MarkVertices(Vector3[] positions)
    {
        var pieces = FindPieces(positions);
        var near = FindNeighbours(pieces);
        // What lies flat on a face, such as the boards of a floor or a painted ring, is one with it.
        foreach (var (a, b, _) in near)
            if (pieces[a].IsLevelWith(pieces[b])) Join(pieces[a].Face, pieces[b].Face);

        var faces = new Dictionary<int, (Bounds Box, float Area)>(pieces.Length);
        foreach (var piece in pieces)
        {
            var (box, area) = faces.GetValueOrDefault(Root(piece.Face), (Bounds.Empty, 0));
            faces[Root(piece.Face)] = (box.With(piece.Box), area + piece.Area);
        }
        var borders = faces.Keys.ToDictionary(static face => face, static _ => new List<(int Face, float Length)>());
        foreach (var (a, b, length) in near)
        {
            var (one, other) = (Root(pieces[a].Face), Root(pieces[b].Face));
            if (one == other) continue;
            borders[one].Add((other, length));
            borders[other].Add((one, length));
        }

        // Large faces choose first. The others take the colour with which they share the shortest borders.
        var marks = new Dictionary<int, Vector3>(faces.Count);
        var colors = new Dictionary<int, int>(faces.Count);
        Span<float> lengths = stackalloc float[Colors];
        foreach (var (face, (box, area)) in faces.OrderByDescending(static face => face.Value.Box.Size.LengthSquared()))
        {
            if (area < NarrowWidth * box.Size.Length())
            {
                marks[face] = new(Set / 2);
                continue;
            }
            lengths.Clear();
            foreach (var (other, length) in borders[face])
            {
                if (!colors.TryGetValue(other, out var taken)) continue;
                lengths[taken] += length;
                lengths[Colors - 1 - taken] += length / 100;   // Halfway to the opposite color are the marks of narrow faces.
            }
            var color = 0;
            for (var i = 1; i < Colors; i++)
                if (lengths[i] < lengths[color]) color = i;
            colors[face] = color;
            marks[face] = Set * new Vector3(color & 1, color >> 1 & 1, color >> 2);
        }
        return [.. Enumerable.Range(0, positions.Length).Select(i => marks.GetValueOrDefault(Root(FaceOf(i))))];
    }
}
