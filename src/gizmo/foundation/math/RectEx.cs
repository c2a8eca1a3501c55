/*
 * Builds, moves and tests rectangles, returning new values instead of changing the one passed in.
 * Most changes go through FromCenterAndSize, so a negative size keeps its sign while the centre is
 * set.
 */
namespace Zarn;

/// <summary>Rectangles in screen pixels, with Y up. Sizes may be negative.</summary>
public static class RectEx
{
    public static Rect FromCenterAndSize(Vector2 center, Vector2 size) => new(center - size / 2, size);
    public static Rect FromTexture2D(Texture texture) => new(0, 0, texture.Width, texture.Height);

    /// <summary>Without points the size is negative.</summary>
    public static Rect FromPoints(IEnumerable<Vector2> points)
    {
        var min = new Vector2(float.MaxValue);
        // Starting with inverted limits lets the first point replace both.
        var max = -min;
        foreach (var point in points)
        {
            min = Vector2.Min(min, point);
            max = Vector2.Max(max, point);
        }
        return new(min, max - min);
    }

    /// <summary>Clockwise from the top left.</summary>
    public static List<Vector2> GetCornerPoints(this Rect rect) =>
        [new(rect.Min.X, rect.Max.Y), rect.Max, new(rect.Max.X, rect.Min.Y), rect.Min];

    /// <summary>
    /// Half of both heights separates the centres, so the edges touch: below a rectangle centred at
    /// Y 50 with height 20, one of height 10 is centred at 35.
    /// </summary>
    public static Rect PlaceBelowCenterHrz(this Rect rect, Rect other) =>
        FromCenterAndSize(other.Center - new Vector2(0, (other.Size.Y + rect.Size.Y) / 2), rect.Size);

    /// <summary>
    /// Pixel rows count from 0, hence the -1: on a screen 100 high, a centre at 10 moves to 89.
    /// </summary>
    public static Rect InvertScreenY(this Rect rect) => FromCenterAndSize(new(rect.Center.X, Screen.Size.Y - 1 - rect.Center.Y), rect.Size);

    /// <summary>
    /// The amount is added to the full size, half per side. Following the sign makes negative sizes
    /// grow too: (-4, 6) inflated by 2 becomes (-6, 8).
    /// </summary>
    public static Rect Inflate(this Rect rect, float inflateAmount) =>
        FromCenterAndSize(rect.Center, rect.Size + rect.Size.ToVector3().GetSignVector().AsVector2() * inflateAmount);

    /// <summary>Unlike <see cref="Rect.Contains"/>, this includes the far edges.</summary>
    public static bool ContainsPoint(this Rect rect, Vector2 point) =>
        Vector2.Clamp(point, Vector2.Min(rect.Min, rect.Max), Vector2.Max(rect.Min, rect.Max)) == point;

    /// <summary>
    /// True when there are no points.
    /// </summary>
    public static bool ContainsAllPoints(this Rect rect, IEnumerable<Vector2> points) => points.All(point => rect.ContainsPoint(point));
}
