using Tovix.Platform;

namespace Tovix.Content;

partial class Solid
{
    /// <summary>Revolves a profile of (radius, y) points about the y axis.</summary>
    /// <param name="from">The start angle in degrees: 0 is +z and 90 is +x.</param>
    /// <param name="sharp">Whether the sides are flat-shaded.</param>
    public static Solid Lathe(List<OutlinePoint> profile, int sides, float from, float to, bool sharp)
    {
        var solid = new Solid();
        for (var i = 0; i < sides; i++)
        {
            if (i == 0 || sharp) solid.AddProfile(profile, Angle(i), Angle(sharp ? i + 0.5f : i));
            solid.AddProfile(profile, Angle(i + 1), Angle(sharp ? i + 0.5f : i + 1));
            var right = solid.Positions.Count - profile.Count;
            var left = right - profile.Count;
            for (var r = 0; r + 1 < profile.Count; r++) solid.Quad(left + r, right + r, left + r + 1, right + r + 1);
        }
        return solid;

        float Angle(float side) => (from + (to - from) * side / sides) * Maths.Radians;
    }

    void AddProfile(List<OutlinePoint> profile, float angle, float normalAngle)
    {
        var (sin, cos) = MathF.SinCos(angle);
        var (faceSin, faceCos) = MathF.SinCos(normalAngle);
        foreach (var point in profile)
            Vertex(new(point.Position.X * sin, point.Position.Y, point.Position.X * cos),
                new(point.Normal.X * faceSin, point.Normal.Y, point.Normal.X * faceCos));
    }
}
