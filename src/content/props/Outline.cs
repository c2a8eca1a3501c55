using System.Numerics;

namespace Tovix.Content;

/// <summary>A corner before it is rounded.</summary>
readonly record struct Corner(Vector2 Place, float Radius);

/// <summary>A point of a rounded line: where it is, the way its surface faces, and where it goes when the line widens by 1.</summary>
readonly record struct Knot(Vector2 Place, Vector2 Normal, Vector2 Widen);

/// <summary>
/// Lines with rounded corners. Every point keeps the normal to the right of the line, and a sharp corner gives two points,
/// so flat faces stay flat and bevels shade round even with a single piece.
/// </summary>
static class Outline
{
    const float Straight = 0.001f, Sharp = 1e-5f;

    /// <summary>Pieces of a quarter circle.</summary>
    public static int Pieces(float radius, float detail) => (int)Math.Clamp(MathF.Round(detail * (1.5f + 14 * MathF.Sqrt(radius))), 1, 12);

    /// <summary>Closed, with the surface outside of it.</summary>
    public static List<Knot> Ring(IEnumerable<Corner> corners, float detail, bool hole = false)
    {
        var ring = corners.ToArray();
        if (Area([.. ring.Select(c => c.Place)]) > 0 == hole) Array.Reverse(ring);
        return Round(ring, closed: true, detail);
    }

    public static List<Knot> Round(Corner[] corners, bool closed, float detail)
    {
        var cuts = Cuts([.. corners.Select(c => new Vector3(c.Place, 0))], [.. corners.Select(c => c.Radius)], closed);
        var knots = new List<Knot>();
        for (var i = 0; i < corners.Length; i++)
        {
            var place = corners[i].Place;
            var (isFirst, isLast) = (!closed && i == 0, !closed && i == corners.Length - 1);
            var arriving = isFirst ? default : Vector2.Normalize(place - corners[(i + corners.Length - 1) % corners.Length].Place);
            var leaving = isLast ? arriving : Vector2.Normalize(corners[(i + 1) % corners.Length].Place - place);
            if (isFirst) arriving = leaving;
            AddCorner(knots, place, arriving, leaving, cuts[i], detail);
        }
        return knots;
    }

    static void AddCorner(List<Knot> knots, Vector2 place, Vector2 arriving, Vector2 leaving, float cut, float detail)
    {
        var (before, after) = (Right(arriving), Right(leaving));
        var turn = MathF.Atan2(Cross(arriving, leaving), Vector2.Dot(arriving, leaving));
        if (MathF.Abs(turn) < Straight) knots.Add(new(place, before, before));
        else if (cut < Sharp)
        {
            var widen = (before + after) / (1 + Vector2.Dot(before, after));
            knots.Add(new(place, before, widen));
            knots.Add(new(place, after, widen));
        }
        else
        {
            var radius = cut / MathF.Tan(MathF.Abs(turn) / 2) * MathF.Sign(turn);   // negative in a hollow corner
            var center = place - arriving * cut - before * radius;
            var pieces = Math.Max(1, (int)MathF.Ceiling(MathF.Abs(turn) / (MathF.PI / 2) * Pieces(MathF.Abs(radius), detail) - 0.01f));
            for (var k = 0; k <= pieces; k++)
            {
                var (sin, cos) = MathF.SinCos(turn * k / pieces);
                var normal = before * cos + arriving * sin;
                knots.Add(new(center + normal * radius, normal, normal));
            }
        }
    }

    /// <summary>How far from each corner its arc begins. Neighbours that would overlap share their edge.</summary>
    public static float[] Cuts(Vector3[] places, float[] radii, bool closed)
    {
        var count = places.Length;
        var (cuts, shrink) = (new float[count], new float[count]);
        Array.Fill(shrink, 1);
        for (var i = closed ? 0 : 1; i < (closed ? count : count - 1); i++)
        {
            var arriving = Vector3.Normalize(places[i] - places[(i + count - 1) % count]);
            var leaving = Vector3.Normalize(places[(i + 1) % count] - places[i]);
            var turn = MathF.Acos(Math.Clamp(Vector3.Dot(arriving, leaving), -1, 1));
            cuts[i] = MathF.Min(radii[i] * MathF.Tan(turn / 2), 1000);
        }
        for (var i = 0; i < (closed ? count : count - 1); i++)
        {
            var next = (i + 1) % count;
            var share = Vector3.Distance(places[i], places[next]) / MathF.Max(cuts[i] + cuts[next], 1e-9f);
            (shrink[i], shrink[next]) = (MathF.Min(shrink[i], share), MathF.Min(shrink[next], share));
        }
        for (var i = 0; i < count; i++) cuts[i] *= shrink[i];
        return cuts;
    }

    public static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;

    static Vector2 Right(Vector2 way) => new(way.Y, -way.X);

    static float Area(Vector2[] ring)
    {
        var area = 0f;
        for (var i = 0; i < ring.Length; i++) area += Cross(ring[i], ring[(i + 1) % ring.Length]);
        return area;
    }
}
