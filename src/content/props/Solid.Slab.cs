using System.Numerics;

namespace Tovix.Content;

partial class Solid
{
    const float Sheet = 0.001f;

    /// <summary>
    /// Extrudes outlines in the x-z plane up from y = 0 and bevels both rims. The outer outline comes first, then the holes.
    /// </summary>
    public static Solid Slab(List<List<OutlinePoint>> rings, float height, float bevel, float detail, string open)
    {
        var solid = new Solid();
        var hasBottom = open is not ("bottom" or "both");
        var hasTop = open is not ("top" or "both");
        if (hasBottom) solid.AddCap(rings, 0, -Vector3.UnitY, bevel);
        if (hasTop) solid.AddCap(rings, height, Vector3.UnitY, bevel);
        if (height <= Sheet) return solid;   // Its sides would show as stray lines where a wall is hidden.
        foreach (var ring in rings)
            solid.AddSides(ring, height, bevel, bevel < 1e-5f ? 1 : Outline.Segments(bevel, detail), hasBottom, hasTop);
        return solid;
    }

    void AddCap(List<List<OutlinePoint>> rings, float y, Vector3 normal, float bevel)
    {
        var points = new List<Vector2>();
        var loops = new List<List<int>>();
        var first = Positions.Count;
        foreach (var ring in rings)
        {
            var loop = new List<int>();
            foreach (var point in ring)
            {
                var inset = point.Position - point.Offset * bevel;
                // A corner whose radius is the bevel shrinks to a point.
                if (loop.Count > 0 && Vector2.DistanceSquared(points[^1], inset) < 1e-12f) continue;
                loop.Add(points.Count);
                points.Add(inset);
                Vertex(new(inset.X, y, inset.Y), normal);
            }
            loops.Add(loop);
        }
        var fill = Polygon.Fill(points, loops);
        for (var i = 0; i + 2 < fill.Count; i += 3) Triangle(first + fill[i], first + fill[i + 1], first + fill[i + 2]);
    }

    void AddSides(List<OutlinePoint> ring, float height, float bevel, int segments, bool hasBottom, bool hasTop)
    {
        var rows = new List<int>();
        for (var j = hasBottom ? 0 : segments; j <= segments; j++) Row(j, 0, -1);
        for (var j = segments; j >= (hasTop ? 0 : segments); j--) Row(j, height, 1);
        for (var r = 0; r + 1 < rows.Count; r++)
            for (var i = 0; i < ring.Count; i++)
            {
                var next = (i + 1) % ring.Count;
                Quad(rows[r] + i, rows[r] + next, rows[r + 1] + i, rows[r + 1] + next);
            }

        // Adds one row of the bevel, from the cap's edge (segment 0) to the vertical side (the last segment).
        void Row(int segment, float end, float up)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * segment / segments);
            rows.Add(Positions.Count);
            foreach (var point in ring)
            {
                var p = point.Position - point.Offset * (bevel * (1 - sin));
                Vertex(new(p.X, end - up * bevel * (1 - cos), p.Y), new(point.Normal.X * sin, up * cos, point.Normal.Y * sin));
            }
        }
    }
}
