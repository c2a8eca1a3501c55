using System.Numerics;

namespace Tovix.Content;

/// <summary>Triangulates polygons with holes by ear clipping.</summary>
static class Polygon
{
    const float MinArea = 1e-9f;

    /// <summary>Returns triangle indices. Each loop is a list of point indices, and the outer loop comes first.</summary>
    public static List<int> Fill(List<Vector2> points, List<List<int>> loops)
    {
        var ring = BridgeHoles(points, loops);
        var triangles = new List<int>();
        while (ring.Count > 3)
        {
            var ear = BestEar(points, ring);
            if (ear < 0) throw new InvalidDataException("an outline crosses itself");
            triangles.AddRange([ring[(ear + ring.Count - 1) % ring.Count], ring[ear], ring[(ear + 1) % ring.Count]]);
            ring.RemoveAt(ear);
        }
        triangles.AddRange(ring);
        return triangles;
    }

    /// <summary>Merges all loops into one by connecting each hole through the shortest bridge that crosses no edge.</summary>
    static List<int> BridgeHoles(List<Vector2> points, List<List<int>> loops)
    {
        var ring = loops[0].ToList();
        foreach (var hole in loops.Skip(1).OrderByDescending(hole => hole.Max(i => points[i].X)))
        {
            var edges = loops.Skip(1).Append(ring)
                .SelectMany(loop => loop.Select((from, i) => (points[from], points[loop[(i + 1) % loop.Count]]))).ToArray();
            var bridges =
                from inner in Enumerable.Range(0, hole.Count)
                from outer in Enumerable.Range(0, ring.Count)
                where IsInInteriorAngle(points[ring[(outer + ring.Count - 1) % ring.Count]], points[ring[outer]],
                    points[ring[(outer + 1) % ring.Count]], points[hole[inner]])
                orderby Vector2.DistanceSquared(points[hole[inner]], points[ring[outer]])
                select (inner, outer);
            var (start, end) =
                bridges.First(b => !edges.Any(edge => SegmentsCross(points[hole[b.inner]], points[ring[b.outer]], edge.Item1, edge.Item2)));
            ring.InsertRange(end + 1, Enumerable.Range(0, hole.Count + 1).Select(k => hole[(start + k) % hole.Count]).Append(ring[end]));
        }
        return ring;
    }

    /// <summary>The ear with the largest area relative to its longest edge, or -1 when there is no ear.</summary>
    static int BestEar(List<Vector2> points, List<int> ring)
    {
        var best = -1;
        var bestShape = float.NegativeInfinity;
        for (var i = 0; i < ring.Count; i++)
        {
            var a = points[ring[(i + ring.Count - 1) % ring.Count]];
            var b = points[ring[i]];
            var c = points[ring[(i + 1) % ring.Count]];
            var area = Side(a, b, c);
            if (area < -MinArea || area > MinArea && ring.Any(other => IsInside(points[other], a, b, c))) continue;
            var longest = MathF.Max(Vector2.DistanceSquared(a, b), MathF.Max(Vector2.DistanceSquared(b, c), Vector2.DistanceSquared(c, a)));
            var shape = area / MathF.Max(longest, 1e-12f);
            if (shape > bestShape)
            {
                best = i;
                bestShape = shape;
            }
        }
        return best;
    }

    /// <summary>
    /// Whether the target lies within the corner's interior angle. A bridged corner occurs twice in the ring, once for each side.
    /// </summary>
    static bool IsInInteriorAngle(Vector2 before, Vector2 corner, Vector2 after, Vector2 target)
    {
        var first = Side(before, corner, target) >= 0;
        var second = Side(corner, after, target) >= 0;
        return Side(before, corner, after) >= 0 ? first && second : first || second;
    }

    static bool IsInside(Vector2 p, Vector2 a, Vector2 b, Vector2 c) =>
        p != a && p != b && p != c && Side(a, b, p) >= 0 && Side(b, c, p) >= 0 && Side(c, a, p) >= 0;

    static bool SegmentsCross(Vector2 a, Vector2 b, Vector2 c, Vector2 d) =>
        a != c && a != d && b != c && b != d && Side(a, b, c) * Side(a, b, d) < 0 && Side(c, d, a) * Side(c, d, b) < 0;

    /// <summary>Positive when c lies to the left of the line from a to b.</summary>
    static float Side(Vector2 a, Vector2 b, Vector2 c) => Outline.Cross(b - a, c - a);
}
