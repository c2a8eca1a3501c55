using System.Numerics;

namespace Tovix.Content;

partial class Solid
{
    /// <summary>Rings in x and z, the outer one first, drawn up from y = 0, with a round bevel at both rims.</summary>
    public static Solid Slab(List<List<Knot>> rings, float height, float bevel, float detail, string open)
    {
        var solid = new Solid();
        var (hasBottom, hasTop) = (open != "bottom", open != "top");
        if (hasBottom) solid.Cap(rings, 0, -Vector3.UnitY, bevel);
        if (hasTop) solid.Cap(rings, height, Vector3.UnitY, bevel);
        foreach (var ring in rings) solid.Wall(ring, height, bevel, bevel < 1e-5f ? 1 : Outline.Pieces(bevel, detail), hasBottom, hasTop);
        return solid;
    }

    void Cap(List<List<Knot>> rings, float y, Vector3 normal, float bevel)
    {
        var points = new List<Vector2>();
        var loops = new List<List<int>>();
        var first = Positions.Count;
        foreach (var ring in rings)
        {
            var loop = new List<int>();
            foreach (var knot in ring)
            {
                var point = knot.Place - knot.Widen * bevel;
                if (loop.Count > 0 && points[^1] == point) continue;
                loop.Add(points.Count);
                points.Add(point);
                Vertex(new(point.X, y, point.Y), normal);
            }
            loops.Add(loop);
        }
        var fill = Polygon.Fill(points, loops);
        for (var i = 0; i + 2 < fill.Count; i += 3) Triangle(first + fill[i], first + fill[i + 1], first + fill[i + 2]);
    }

    void Wall(List<Knot> ring, float height, float bevel, int pieces, bool hasBottom, bool hasTop)
    {
        var rows = new List<int>();
        for (var j = hasBottom ? 0 : pieces; j <= pieces; j++) Row(j, 0, -1);
        for (var j = pieces; j >= (hasTop ? 0 : pieces); j--) Row(j, height, 1);
        for (var r = 0; r + 1 < rows.Count; r++)
            for (var i = 0; i < ring.Count; i++)
            {
                var next = (i + 1) % ring.Count;
                Quad(rows[r] + i, rows[r] + next, rows[r + 1] + i, rows[r + 1] + next);
            }

        // From the cap's edge (0) round to the upright side (all pieces).
        void Row(int piece, float end, float up)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * piece / pieces);
            rows.Add(Positions.Count);
            foreach (var knot in ring)
            {
                var p = knot.Place - knot.Widen * (bevel * (1 - sin));
                Vertex(new(p.X, end - up * bevel * (1 - cos), p.Y), new(knot.Normal.X * sin, up * cos, knot.Normal.Y * sin));
            }
        }
    }
}
