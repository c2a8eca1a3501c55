using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Draws antialiased 2D shapes over a camera's image, in pixels from the lower left. Edges fade over one pixel, because multisampling is
/// off while the view moves.
/// </summary>
public static class OverlayPen
{
    static readonly Material LineMaterial = new("Custom/Lines", "overlay");
    static Vector2 pixelToUnit;

    /// <summary>Starts a batch. Returns false when the material cannot be used.</summary>
    public static bool Begin(Vector2 sizePx)
    {
        if (!Immediate.Use(LineMaterial)) return false;
        pixelToUnit = Vector2.One / sizePx;
        Immediate.Begin(Primitive.Triangles, Space.Screen);
        return true;
    }

    public static void End() => Immediate.End();

    /// <summary>Draws a polyline. <paramref name="soft"/> is the width of the edge fade, in pixels.</summary>
    public static void Stroke(ReadOnlySpan<Vector2> points, bool closed, float halfWidth, Vector4 color, float soft = 1)
    {
        if (points.Length < 2) return;
        var inner = Math.Max(halfWidth - soft / 2, 0);
        var outer = halfWidth + soft / 2;
        color.W *= Math.Min(1, 2 * halfWidth / soft);   // a line thinner than the fade is drawn fainter instead
        var last = points.Length - (closed ? 0 : 1);
        var from = Miter(points, 0, closed);
        for (var i = 0; i < last; i++)
        {
            var next = (i + 1) % points.Length;
            var to = Miter(points, next, closed);
            var a = points[i];
            var b = points[next];
            Band(a - from * outer, b - to * outer, a - from * inner, b - to * inner, 0, color, 1);
            Band(a - from * inner, b - to * inner, a + from * inner, b + to * inner, 1, color, 1);
            Band(a + from * inner, b + to * inner, a + from * outer, b + to * outer, 1, color, 0);
            from = to;
        }
    }

    /// <summary>Fills a convex polygon of either winding.</summary>
    public static void Fill(ReadOnlySpan<Vector2> corners, Vector4 color, float grow = 0, float soft = 1)
    {
        if (corners.Length < 3) return;
        var outward = SignedArea(corners) > 0 ? -1 : 1;
        var inner = outward * (grow - soft / 2);
        var outer = outward * (grow + soft / 2);
        var from = Miter(corners, 0, closed: true);
        var first = corners[0] + from * inner;
        for (var i = 0; i < corners.Length; i++)
        {
            var next = (i + 1) % corners.Length;
            var to = Miter(corners, next, closed: true);
            var a = corners[i] + from * inner;
            var b = corners[next] + to * inner;
            Triangle(first, a, b, color);
            Band(a, b, corners[i] + from * outer, corners[next] + to * outer, 1, color, 0);
            from = to;
        }
    }

    /// <summary>The miter vector at a point: the left normal, lengthened at corners to keep the line's width.</summary>
    static Vector2 Miter(ReadOnlySpan<Vector2> points, int i, bool closed)
    {
        var count = points.Length;
        var incoming = closed || i > 0 ? LeftNormal(points[(i + count - 1) % count], points[i]) : default;
        var outgoing = closed || i < count - 1 ? LeftNormal(points[i], points[(i + 1) % count]) : default;
        if (incoming == default || outgoing == default) return incoming + outgoing;
        var sum = incoming + outgoing;
        return sum * (2 / Math.Max(sum.LengthSquared(), 1));   // the miter is limited to twice the width
    }

    static Vector2 LeftNormal(Vector2 from, Vector2 to)
    {
        var segment = to - from;
        var length = segment.Length();
        return length > 1e-4f ? new Vector2(-segment.Y, segment.X) / length : default;
    }

    static float SignedArea(ReadOnlySpan<Vector2> corners)
    {
        var area = 0f;
        for (var i = 0; i < corners.Length; i++)
        {
            var a = corners[i];
            var b = corners[(i + 1) % corners.Length];
            area += a.X * b.Y - a.Y * b.X;
        }
        return area;
    }

    static void Band(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float alphaAB, Vector4 color, float alphaCD)
    {
        var near = color with { W = color.W * alphaAB };
        var far = color with { W = color.W * alphaCD };
        Vertex(a, near);
        Vertex(b, near);
        Vertex(c, far);
        Vertex(c, far);
        Vertex(b, near);
        Vertex(d, far);
    }

    static void Triangle(Vector2 a, Vector2 b, Vector2 c, Vector4 color)
    {
        Vertex(a, color);
        Vertex(b, color);
        Vertex(c, color);
    }

    static void Vertex(Vector2 position, Vector4 color)
    {
        Immediate.Color(color);
        Immediate.Vertex(new(position * pixelToUnit, 0));
    }
}
