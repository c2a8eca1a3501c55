using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>A one-euro filter: a low-pass whose cutoff rises with speed, so still points do not jitter nor fast ones lag.</summary>
sealed class KeyPointFilter
{
    const float RestCutoffHz = 1;
    // Speeds are measured in diagonals of the points' bounds per second, which makes the filter independent of the person's size.
    const float CutoffHzPerSpeed = 12;
    const float VelocityCutoffHz = 1;

    KeyPoint[]? previous;
    Vector2[] velocities = [];

    /// <summary>Null, for a subject that was lost, resets the filter.</summary>
    public KeyPoint[]? Apply(KeyPoint[]? points, float seconds)
    {
        if (points == null || previous == null) return Restart(points);
        var visible = KeyPoint.VisiblePositions(points);
        var diagonal = MathF.Max(1, Vector2.Distance(visible.Aggregate(Vector2.Min), visible.Aggregate(Vector2.Max)));
        var filtered = (KeyPoint[])points.Clone();
        for (var i = 0; i < points.Length; i++)
        {
            if (points[i].IsVisible != previous[i].IsVisible)
            {
                velocities[i] = Vector2.Zero;
                continue;
            }
            var step = points[i].Position - previous[i].Position;
            velocities[i] = Vector2.Lerp(velocities[i], step / seconds, Blend(VelocityCutoffHz, seconds));
            var cutoffHz = RestCutoffHz + CutoffHzPerSpeed * velocities[i].Length() / diagonal;
            filtered[i] = points[i] with { Position = previous[i].Position + step * Blend(cutoffHz, seconds) };
        }
        return previous = filtered;
    }

    /// <summary>The share of the way to a new value that a low-pass filter covers in that time.</summary>
    public static float Blend(float cutoffHz, float seconds) => 1 - MathF.Exp(-MathF.Tau * cutoffHz * seconds);

    KeyPoint[]? Restart(KeyPoint[]? points)
    {
        velocities = new Vector2[points?.Length ?? 0];
        return previous = points;
    }
}
