using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>
/// A 2D point, in pixels from the top left corner, with a score from 0 to 1. The position of an invisible one is only a guess.
/// </summary>
readonly record struct KeyPoint(Vector2 Position, float Score, bool IsVisible = true)
{
    /// <summary>Adds a run to the mean of the earlier ones. Later runs count more, because the crop closes in on the subject.</summary>
    /// <param name="run">Counts from 1.</param>
    public static KeyPoint[]? Mean(KeyPoint[]? earlier, KeyPoint[]? latest, int run)
    {
        if (earlier == null || latest == null) return latest ?? earlier;
        return [.. latest.Zip(earlier, (point, mean) => point.IsVisible == mean.IsVisible
            ? point with { Position = Vector2.Lerp(mean.Position, point.Position, 2f / (run + 1)) }
            : point)];
    }

    public static Vector2[] VisiblePositions(IEnumerable<KeyPoint> points) =>
        [.. points.Where(static point => point.IsVisible).Select(static point => point.Position)];
}
