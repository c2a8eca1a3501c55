using System.Numerics;

namespace Tovix.Content;

/// <summary>A corner before rounding.</summary>
readonly record struct Corner(Vector2 Position, float Radius);

/// <summary>A point of a rounded outline: its position, its normal, and its displacement when the outline is offset by 1.</summary>
readonly record struct OutlinePoint(Vector2 Position, Vector2 Normal, Vector2 Offset);

/// <summary>
/// Polylines with rounded corners. Normals point to the right of the line, and a sharp corner yields two points, so that flat faces shade
/// flat and bevels shade round even with one segment.
/// </summary>
static class Outline
{
    const float MinAngle = 0.001f;
    const float MinCut = 1e-5f;

    /// <summary>The number of segments in a quarter circle.</summary>
    public static int Segments(float radius, float detail) =>
        (int)Math.Clamp(MathF.Round(detail * (1.5f + 14 * MathF.Sqrt(radius))), 1, 12);

    // Wide curves need more than that where they are seen as a line, such as the arch of a door.
    static int ContourSegments(float radius) => radius < 0.05f ? 1 : Math.Min(12, (int)MathF.Round(30 * MathF.Sqrt(radius)));

    /// <summary>A closed outline whose normals point away from the material.</summary>
    public static List<OutlinePoint> Ring(IEnumerable<Corner> corners, float detail, bool hole = false)
    {
        var ring = corners.ToArray();
        if (Area([.. ring.Select(c => c.Position)]) > 0 == hole) Array.Reverse(ring);
        return Round(ring, closed: true, detail);
    }

    public static List<OutlinePoint> Round(Corner[] corners, bool closed, float detail)
    {
        var cuts = Cuts([.. corners.Select(c => new Vector3(c.Position, 0))], [.. corners.Select(c => c.Radius)], closed);
        var points = new List<OutlinePoint>();
        for (var i = 0; i < corners.Length; i++)
        {
            var position = corners[i].Position;
            var isFirst = !closed && i == 0;
            var isLast = !closed && i == corners.Length - 1;
            var arriving = isFirst ? default : Vector2.Normalize(position - corners[(i + corners.Length - 1) % corners.Length].Position);
            var leaving = isLast ? arriving : Vector2.Normalize(corners[(i + 1) % corners.Length].Position - position);
            if (isFirst) arriving = leaving;
            AddCorner(points, position, arriving, leaving, cuts[i], closed, detail);
        }
        return points;
    }

    static void AddCorner(List<OutlinePoint> points, Vector2 position, Vector2 arriving, Vector2 leaving, float cut, bool isContour,
        float detail)
    {
        var before = Right(arriving);
        var after = Right(leaving);
        var angle = MathF.Atan2(Cross(arriving, leaving), Vector2.Dot(arriving, leaving));
        if (MathF.Abs(angle) < MinAngle) points.Add(new(position, before, before));
        else if (cut < MinCut)
        {
            var offset = (before + after) / (1 + Vector2.Dot(before, after));
            points.Add(new(position, before, offset));
            points.Add(new(position, after, offset));
        }
        else
        {
            var radius = cut / MathF.Tan(MathF.Abs(angle) / 2) * MathF.Sign(angle);   // Negative at a concave corner.
            var center = position - arriving * cut - before * radius;
            var inQuarter = Segments(MathF.Abs(radius), detail);
            if (isContour) inQuarter = Math.Max(inQuarter, ContourSegments(MathF.Abs(radius)));
            var segments = Math.Max(1, (int)MathF.Ceiling(MathF.Abs(angle) / (MathF.PI / 2) * inQuarter - 0.01f));
            for (var k = 0; k <= segments; k++)
            {
                var (sin, cos) = MathF.SinCos(angle * k / segments);
                var normal = before * cos + arriving * sin;
                points.Add(new(center + normal * radius, normal, normal));
            }
        }
    }

    /// <summary>The distance from each corner to the start of its arc. Arcs that would overlap are shrunk to fit their edge.</summary>
    public static float[] Cuts(Vector3[] positions, float[] radii, bool closed)
    {
        var count = positions.Length;
        var cuts = new float[count];
        var shrink = new float[count];
        Array.Fill(shrink, 1);
        for (var i = closed ? 0 : 1; i < (closed ? count : count - 1); i++)
        {
            var arriving = Vector3.Normalize(positions[i] - positions[(i + count - 1) % count]);
            var leaving = Vector3.Normalize(positions[(i + 1) % count] - positions[i]);
            var angle = MathF.Acos(Math.Clamp(Vector3.Dot(arriving, leaving), -1, 1));
            cuts[i] = MathF.Min(radii[i] * MathF.Tan(angle / 2), 1000);
        }
        for (var i = 0; i < (closed ? count : count - 1); i++)
        {
            var next = (i + 1) % count;
            var share = Vector3.Distance(positions[i], positions[next]) / MathF.Max(cuts[i] + cuts[next], 1e-9f);
            shrink[i] = MathF.Min(shrink[i], share);
            shrink[next] = MathF.Min(shrink[next], share);
        }
        for (var i = 0; i < count; i++) cuts[i] *= shrink[i];
        return cuts;
    }

    public static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;

    static Vector2 Right(Vector2 direction) => new(direction.Y, -direction.X);

    static float Area(Vector2[] ring)
    {
        var area = 0f;
        for (var i = 0; i < ring.Length; i++) area += Cross(ring[i], ring[(i + 1) % ring.Length]);
        return area;
    }
}
