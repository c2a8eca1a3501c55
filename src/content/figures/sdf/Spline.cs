using System.Numerics;

namespace Tovix.Content;

static class Spline
{
    /// <summary>A Catmull-Rom spline. <paramref name="t"/> runs from 0 at point <paramref name="span"/> to 1 at the next point.</summary>
    public static Vector4 At(Vector4[] points, int span, float t)
    {
        Vector4 P(int i) => points[Math.Clamp(i, 0, points.Length - 1)];
        var a = P(span - 1);
        var b = P(span);
        var c = P(span + 1);
        var d = P(span + 2);
        return 0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * (t * t) + (3 * b - a - 3 * c + d) * (t * t * t));
    }
}
