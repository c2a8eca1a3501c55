using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>
/// A 2D point, in pixels from the top left corner, with a score from 0 to 1. The position of an invisible one is only a guess.
/// </summary>
readonly record struct KeyPoint(Vector2 Position, float Score, bool IsVisible = true)
{
    const float SamePlace = 0.04f;   // relative to the diagonal of all points

    /// <summary>
    /// What most runs on the same picture agree on, point by point. Not the mean of all: a foot that is sometimes taken for the other one
    /// would end up between them. Null if there are no runs.
    /// </summary>
    /// <param name="isCovered">Whether neighbours were painted out, who may have covered a limb.</param>
    public static KeyPoint[]? Combine(IReadOnlyList<KeyPoint[]> runs, bool isCovered = false)
    {
        if (runs.Count == 0) return null;
        var positions = runs[^1].Select(static point => point.Position).ToArray();
        var radius = MathF.Max(1, Vector2.Distance(positions.Aggregate(Vector2.Min), positions.Aggregate(Vector2.Max)) * SamePlace);
        return [.. positions.Select((_, i) => Combine([.. runs.Select(run => run[i])], radius, isCovered))];
    }

    static KeyPoint Combine(KeyPoint[] views, float radius, bool isCovered)
    {
        var center = views.MaxBy(view => views.Sum(other => Support(view, other))).Position;
        var near = Array.FindAll(views, view => Vector2.Distance(view.Position, center) <= radius);
        var score = near.Average(static view => view.Score);
        // A joint that some runs do not see, and most do not see here, may be a guess at the border of the paint.
        var voters = isCovered && !views.All(static view => view.IsVisible) ? views : near;
        var isVisible = near.Count(static view => view.IsVisible) * 2 >= voters.Length;
        return new(near.Aggregate(Vector2.Zero, static (sum, view) => sum + view.Position) / near.Length, score, isVisible);

        float Support(KeyPoint view, KeyPoint other) =>
            other.Score * MathF.Max(0, 1 - Vector2.Distance(view.Position, other.Position) / radius);
    }

    public static Vector2[] VisiblePositions(IEnumerable<KeyPoint> points) =>
        [.. points.Where(static point => point.IsVisible).Select(static point => point.Position)];
}
