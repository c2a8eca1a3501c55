using System.Numerics;

namespace Tovix.Content;

partial class Solid
{
    const float Step = 1e-3f;   // for the slope of a surface

    /// <summary>
    /// A soft box with round edges, centred in x and z and standing on y = 0. Its top and sides bulge, and its underside is flat. All faces
    /// are subdivided, so that bumps can wrinkle them.
    /// </summary>
    /// <param name="radius">The radius of the edges.</param>
    /// <param name="puff">The height of the bulges.</param>
    public static Solid Cushion(Vector3 size, float radius, float puff, float detail)
    {
        var solid = new Solid();
        var half = size / 2;
        var core = half - new Vector3(radius);   // The edges are rounded about its surface.
        float[][] lines = [GridLines(half.X, radius, detail), GridLines(half.Y, radius, detail), GridLines(half.Z, radius, detail)];
        var vertices = new Dictionary<(int, int, int), int>();
        for (var axis = 0; axis < 3; axis++)
        {
            var across = (axis + 1) % 3;
            var along = (axis + 2) % 3;
            foreach (var face in (int[])[0, lines[axis].Length - 1])
                for (var i = 0; i + 1 < lines[across].Length; i++)
                    for (var j = 0; j + 1 < lines[along].Length; j++)
                        solid.Quad(VertexAt(axis, face, i, j), VertexAt(axis, face, i + 1, j), VertexAt(axis, face, i, j + 1),
                            VertexAt(axis, face, i + 1, j + 1));
        }
        return solid;

        // Faces share the vertices of their edges.
        int VertexAt(int axis, int face, int i, int j)
        {
            var (x, y, z) = axis == 0 ? (face, i, j) : axis == 1 ? (j, face, i) : (i, j, face);
            if (vertices.TryGetValue((x, y, z), out var known)) return known;
            var onBox = new Vector3(lines[0][x], lines[1][y], lines[2][z]);
            var inCore = Vector3.Clamp(onBox, -core, core);
            var outward = Vector3.Normalize(onBox - inCore);
            var position = inCore + outward * radius;
            var side = Vector3.Normalize(Vector3.Cross(outward, MathF.Abs(outward.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));
            var normal = Vector3.Cross(Slope(position, side), Slope(position, Vector3.Cross(outward, side)));
            return vertices[(x, y, z)] = solid.Vertex(Swell(position) + half.Y * Vector3.UnitY, normal);
        }

        Vector3 Slope(Vector3 p, Vector3 direction) => Swell(p + direction * Step) - Swell(p - direction * Step);

        Vector3 Swell(Vector3 p)
        {
            var flatness = Vector3.One - p * p / (half * half);   // 1 in the middle of a side, and 0 at its edges
            var bulge = puff * new Vector3(flatness.Y * flatness.Z, flatness.X * flatness.Z, flatness.X * flatness.Y) * p / half;
            return p + bulge with { Y = MathF.Max(bulge.Y, 0) };
        }
    }

    /// <summary>Divides an edge of the box, more finely where it is rounded.</summary>
    static float[] GridLines(float half, float radius, float detail)
    {
        // Each face has half of the arc. Wide ones are seen as a line.
        var segments = Math.Max((Outline.Segments(radius, detail) + 1) / 2, Math.Clamp((int)MathF.Round(60 * radius), 1, 3));
        var inner = (int)Math.Clamp(MathF.Round(detail * 10 * (half - radius) / half), 1, 10);
        var lines = new List<float>();
        for (var k = segments; k > 0; k--) lines.Add(radius - half - radius * MathF.Tan(MathF.PI / 4 * k / segments));
        for (var k = 0; k <= inner; k++) lines.Add((half - radius) * (2f * k / inner - 1));
        for (var k = 1; k <= segments; k++) lines.Add(half - radius + radius * MathF.Tan(MathF.PI / 4 * k / segments));
        return [.. lines];
    }
}
