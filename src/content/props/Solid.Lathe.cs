using Tovix.Platform;

namespace Tovix.Content;

partial class Solid
{
    /// <summary>A line of (radius, y) turned about the y axis.</summary>
    /// <param name="from">Degrees: 0 is +z, 90 is +x.</param>
    /// <param name="sharp">Every side flat.</param>
    public static Solid Lathe(List<Knot> line, int sides, float from, float to, bool sharp)
    {
        var solid = new Solid();
        for (var i = 0; i < sides; i++)
        {
            if (i == 0 || sharp) solid.Upright(line, Angle(i), Angle(sharp ? i + 0.5f : i));
            solid.Upright(line, Angle(i + 1), Angle(sharp ? i + 0.5f : i + 1));
            var right = solid.Positions.Count - line.Count;
            var left = right - line.Count;
            for (var r = 0; r + 1 < line.Count; r++) solid.Quad(left + r, right + r, left + r + 1, right + r + 1);
        }
        return solid;

        float Angle(float side) => (from + (to - from) * side / sides) * Maths.Radians;
    }

    void Upright(List<Knot> line, float place, float facing)
    {
        var ((sin, cos), (faceSin, faceCos)) = (MathF.SinCos(place), MathF.SinCos(facing));
        foreach (var knot in line)
            Vertex(new(knot.Place.X * sin, knot.Place.Y, knot.Place.X * cos), new(knot.Normal.X * faceSin, knot.Normal.Y, knot.Normal.X * faceCos));
    }
}
