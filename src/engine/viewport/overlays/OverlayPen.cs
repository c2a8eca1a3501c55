using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Draws smooth flat shapes over a camera's picture, in its pixels from the lower left. The edges fade over one pixel:
/// samples alone would leave them jagged while the view moves.
/// </summary>
public static class OverlayPen
{
    static readonly Material material = new("Custom/Lines", "overlay");
    static Vector2 toUnit;

    /// <summary>False when nothing can be drawn.</summary>
    public static bool Begin(Vector2 sizePx)
    {
        if (!Immediate.Use(material)) return false;
        toUnit = Vector2.One / sizePx;
        Immediate.Begin(Primitive.Triangles, Space.Screen);
        return true;
    }

    public static void End() => Immediate.End();

    /// <summary>A line through all points. <paramref name="soft"/>: pixels over which its edges fade.</summary>
    public static void Stroke(ReadOnlySpan<Vector2> points, bool closed, float halfWidth, Vector4 color, float soft = 1)
    {
        if (points.Length < 2) return;
        var (inner, outer) = (Math.Max(halfWidth - soft / 2, 0), halfWidth + soft / 2);
        color.W *= Math.Min(1, 2 * halfWidth / soft);   // thinner than its edges: fainter instead
        var last = points.Length - (closed ? 0 : 1);
        var from = Side(points, 0, closed);
        for (var i = 0; i < last; i++)
        {
            var next = (i + 1) % points.Length;
            var to = Side(points, next, closed);
            var (a, b) = (points[i], points[next]);
            Band(a - from * outer, b - to * outer, a - from * inner, b - to * inner, 0, color, 1);
            Band(a - from * inner, b - to * inner, a + from * inner, b + to * inner, 1, color, 1);
            Band(a + from * inner, b + to * inner, a + from * outer, b + to * outer, 1, color, 0);
            from = to;
        }
    }

    /// <summary>A convex shape, its corners in either direction.</summary>
    public static void Fill(ReadOnlySpan<Vector2> corners, Vector4 color, float grow = 0, float soft = 1)
    {
        if (corners.Length < 3) return;
        var outward = Area(corners) > 0 ? -1 : 1;
        var (inner, outer) = (outward * (grow - soft / 2), outward * (grow + soft / 2));
        var from = Side(corners, 0, closed: true);
        var first = corners[0] + from * inner;
        for (var i = 0; i < corners.Length; i++)
        {
            var next = (i + 1) % corners.Length;
            var to = Side(corners, next, closed: true);
            var (a, b) = (corners[i] + from * inner, corners[next] + to * inner);
            Triangle(first, a, b, color);
            Band(a, b, corners[i] + from * outer, corners[next] + to * outer, 1, color, 0);
            from = to;
        }
    }

    /// <summary>To the left of the way through a point, longer where the way bends.</summary>
    static Vector2 Side(ReadOnlySpan<Vector2> points, int i, bool closed)
    {
        var count = points.Length;
        var arriving = closed || i > 0 ? Left(points[(i + count - 1) % count], points[i]) : default;
        var leaving = closed || i < count - 1 ? Left(points[i], points[(i + 1) % count]) : default;
        if (arriving == default || leaving == default) return arriving + leaving;
        var both = arriving + leaving;
        return both * (2 / Math.Max(both.LengthSquared(), 1));   // a sharp corner stays within two widths
    }

    static Vector2 Left(Vector2 from, Vector2 to)
    {
        var way = to - from;
        var length = way.Length();
        return length > 1e-4f ? new Vector2(-way.Y, way.X) / length : default;
    }

    static float Area(ReadOnlySpan<Vector2> corners)
    {
        var area = 0f;
        for (var i = 0; i < corners.Length; i++)
        {
            var (a, b) = (corners[i], corners[(i + 1) % corners.Length]);
            area += a.X * b.Y - a.Y * b.X;
        }
        return area;
    }

    static void Band(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float alphaAB, Vector4 color, float alphaCD)
    {
        var (near, far) = (color with { W = color.W * alphaAB }, color with { W = color.W * alphaCD });
        Corner(a, near);
        Corner(b, near);
        Corner(c, far);
        Corner(c, far);
        Corner(b, near);
        Corner(d, far);
    }

    static void Triangle(Vector2 a, Vector2 b, Vector2 c, Vector4 color)
    {
        Corner(a, color);
        Corner(b, color);
        Corner(c, color);
    }

    static void Corner(Vector2 at, Vector4 color)
    {
        Immediate.Color(color);
        Immediate.Vertex(new(at * toUnit, 0));
    }
}
