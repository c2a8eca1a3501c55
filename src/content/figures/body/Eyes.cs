using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// Eyeballs of rings around the way of sight: two rings side by side make a sharp border of colours.
/// The iris takes the colour of the material, everything else is painted over it.
/// </summary>
static class Eyes
{
    const int Sides = 32, SparkSides = 12;

    public static Piece Make(string bone, Vector3 center, float radius, Entry eyes)
    {
        var (pupil, iris, rim, spark) = (eyes.Number("pupil"), eyes.Number("iris"), eyes.Number("rim"), eyes.Numbers("spark")!);
        var (black, dark, white) = (new Vector4(eyes.Color("pupilColor"), 0), new Vector4(eyes.Color("rimColor"), 0.15f), new Vector4(eyes.Color("whiteColor"), 0));
        // Darker above, where the lid shades it, and lighter below, where the light comes out again.
        Vector4 Iris(float light, float up) => Tone(light * (1.1f - 0.3f * up));
        (float Degrees, Func<float, Vector4> Color)[] rings =
        [
            (0, _ => black), (pupil - 0.6f, _ => black), (pupil + 0.6f, up => Iris(0.8f, up)), ((pupil + iris) / 2, up => Iris(1, up)), (iris, up => Iris(0.85f, up)),
            (rim - 0.5f, _ => dark), (rim + 0.7f, _ => white), (45, _ => white), (62, _ => white), (90, _ => white),
        ];

        var (normals, paint) = (new List<Vector3>(), new List<Vector4>());
        foreach (var (degrees, color) in rings)
            for (var k = 0; k < Sides; k++)
            {
                var ((away, ahead), (up, side)) = (MathF.SinCos(degrees * Maths.Radians), MathF.SinCos(MathF.Tau * k / Sides));
                normals.Add(new(away * side, away * up, ahead));
                paint.Add(color(up));
            }
        var positions = normals.Select(n => center + n * radius).ToList();
        var corners = Rings(rings.Length, 1);
        corners.AddRange(Spark(spark, center, radius * 1.012f, positions, normals, paint));
        return new(bone)
        {
            Positions = [.. positions],
            Normals = [.. normals],
            Paint = [.. paint],
            Corners = [.. corners],
            Lods = [[.. Rings(rings.Length, 2)], [.. Rings(rings.Length, 4)], [.. Rings(rings.Length, 4)]],
        };
    }

    /// <summary>Paint that makes the material darker (below 1) or lighter.</summary>
    static Vector4 Tone(float light) => light < 1 ? new(0, 0, 0, light) : new(1, 1, 1, 2 - light);

    static List<int> Rings(int count, int every)
    {
        var corners = new List<int>();
        for (var i = 0; i < count - 1; i++)
            for (var k = 0; k < Sides; k += every)
            {
                var (a, b) = (i * Sides + k, i * Sides + (k + every) % Sides);
                corners.AddRange([a, a + Sides, b, b, a + Sides, b + Sides]);
            }
        return corners;
    }

    /// <summary>A small white disc that keeps the eye alive in any light: degrees to the side and up, and its size.</summary>
    static IEnumerable<int> Spark(float[] spark, Vector3 center, float radius, List<Vector3> positions, List<Vector3> normals, List<Vector4> paint)
    {
        var axis = Vector3.Normalize(new(MathF.Sin(spark[0] * Maths.Radians), MathF.Sin(spark[1] * Maths.Radians), 1));
        var across = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, axis));
        var up = Vector3.Cross(axis, across);
        var middle = positions.Count;
        var size = MathF.Tan(spark[2] * Maths.Radians);
        for (var k = -1; k < SparkSides; k++)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * k / SparkSides);
            var way = k < 0 ? axis : Vector3.Normalize(axis + (across * cosine + up * sine) * size);
            positions.Add(center + way * radius);
            normals.Add(way);
            paint.Add(new(1.6f, 1.6f, 1.6f, 0));
        }
        return Enumerable.Range(0, SparkSides).SelectMany(k => new[] { middle, middle + 1 + k, middle + 1 + (k + 1) % SparkSides });
    }
}
