using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>
/// A 2D point, in pixels from the top left corner, with a score from 0 to 1. The position of an invisible one is only a guess.
/// </summary>
readonly record struct KeyPoint(Vector2 Position, float Score, bool IsVisible = true)
{
    public static Vector2[] VisiblePositions(IEnumerable<KeyPoint> points) =>
        [.. points.Where(static point => point.IsVisible).Select(static point => point.Position)];
}
