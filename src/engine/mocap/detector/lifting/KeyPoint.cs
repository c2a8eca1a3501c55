using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>A 2D point, in pixels from the top left corner, with a score from 0 to 1. The default value is an invisible point.</summary>
readonly record struct KeyPoint(Vector2 Position, float Score)
{
    public bool IsVisible => Score > 0;

    public static Vector2[] VisiblePositions(IEnumerable<KeyPoint> points) =>
        [.. points.Where(static point => point.IsVisible).Select(static point => point.Position)];
}
