using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Draws antialiased 2D shapes over a camera's image, in pixels from the lower left. Edges fade over one pixel, because multisampling is
/// off while the view moves. The shader computes that fade: a software renderer would take longer for triangles along all edges.
/// </summary>
public static class OverlayPen
{
    static readonly Material LineMaterial = new("Tovix/Stroke", "overlay");
    static Vector2 pixelToUnit;
    static Vector2[] miters = new Vector2[64];   // of the points of the current shape

    /// <summary>Starts a batch. Returns false when the material cannot be used.</summary>
    public static bool Begin(Vector2 sizePx)
    {
        if (!Immediate.Use(LineMaterial)) return false;
        pixelToUnit = Vector2.One / sizePx;
        Immediate.Begin(Primitive.Strips, Space.Screen);
        return true;
    }

    public static void End() => Immediate.End();

    /// <summary>Draws a polyline. <paramref name="soft"/> is the width of the edge fade, in pixels.</summary>
    public static void Stroke(ReadOnlySpan<Vector2> points, bool closed, float halfWidth, Vector4 color, float soft = 1)
    {
        if (points.Length < 2) return;
        var (reach, fade) = SetEdge(halfWidth, color, soft);
        FindMiters(points, closed);
        Band(points, closed, (-reach, -reach / fade), (reach, reach / fade), reach / fade);
    }

    /// <summary>Draws a circle with a given distance from its centre to the middle of the line.</summary>
    public static void Circle(Vector2 center, float radius, float halfWidth, Vector4 color, float soft = 1)
    {
        var (reach, fade) = SetEdge(halfWidth, color, soft);
        Immediate.NextStrip();
        for (var i = 0; i < 4; i++)
        {
            var offset = new Vector2(i % 2 * 2 - 1, i / 2 * 2 - 1) * (radius + reach);
            Immediate.TexCoords(offset / fade, new Vector2(radius, reach) / fade);
            Vertex(center + offset);
        }
    }

    public static void Disc(Vector2 center, float radius, Vector4 color) => Circle(center, 0, radius, color);

    /// <summary>Fills a convex polygon of either winding.</summary>
    public static void Fill(ReadOnlySpan<Vector2> corners, Vector4 color, float grow = 0, float soft = 1)
    {
        if (corners.Length < 3) return;
        var outward = SignedArea(corners) > 0 ? -1 : 1;
        var inner = outward * (grow - soft / 2);
        var outer = outward * (grow + soft / 2);
        FindMiters(corners, closed: true);
        Immediate.NextStrip();
        Immediate.Color(color);
        Immediate.TexCoords(Vector2.Zero, Vector2.UnitY);
        // From side to side.
        for (var i = 0; i < corners.Length; i++)
        {
            var corner = i % 2 == 0 ? i / 2 : corners.Length - 1 - i / 2;
            Vertex(corners[corner] + miters[corner] * inner);
        }
        Band(corners, closed: true, (inner, 0), (outer, 1), reach: 1);
    }

    // Returns the distance from the middle of a line at which it ends, and the width over which it fades there.
    static (float Reach, float Fade) SetEdge(float halfWidth, Vector4 color, float soft)
    {
        color.W *= Math.Min(1, 2 * halfWidth / soft);   // a line thinner than the fade is drawn fainter instead
        Immediate.Color(color);
        var reach = halfWidth + soft / 2;
        return (reach, Math.Min(soft, reach));
    }

    static void FindMiters(ReadOnlySpan<Vector2> points, bool closed)
    {
        if (miters.Length < points.Length) miters = new Vector2[points.Length * 2];
        for (var i = 0; i < points.Length; i++) miters[i] = Miter(points, i, closed);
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

    // Draws the strip between two lines at different distances to the left of the points. The shader gets the places across the strip.
    static void Band(ReadOnlySpan<Vector2> points, bool closed, (float Distance, float Place) first, (float Distance, float Place) second,
        float reach)
    {
        Immediate.NextStrip();
        for (var i = 0; i < points.Length + (closed ? 1 : 0); i++)
        {
            var at = i % points.Length;
            Immediate.TexCoords(new(first.Place, 0), new(0, reach));
            Vertex(points[at] + miters[at] * first.Distance);
            Immediate.TexCoords(new(second.Place, 0), new(0, reach));
            Vertex(points[at] + miters[at] * second.Distance);
        }
    }

    static void Vertex(Vector2 position) => Immediate.Vertex(new(position * pixelToUnit, 0));
}
