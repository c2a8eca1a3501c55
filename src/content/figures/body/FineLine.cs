using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// A fine line that outlines draw into the skin, for example along a wrinkle. Each vertex near it knows its distance from the line, which
/// is negative on one side, and the thickness of the line there.
/// </summary>
static class FineLine
{
    const float Thickness = 0.1f;   // Half that of an outline.
    const float DistanceScale = 0.04f;   // Outlines expect metres, and the lines of clothes, which reach four times as far.
    const float ReachCm = 0.8f;

    /// <param name="share">The part of the full thickness.</param>
    public static Vector2 At(float distanceCm, float share) =>
        share <= 0 || MathF.Abs(distanceCm) > ReachCm ? default : new(distanceCm * DistanceScale, share * Thickness);

    public static Vector2 Nearer(Vector2 a, Vector2 b) => a.Y == 0 || b.Y != 0 && MathF.Abs(b.X) < MathF.Abs(a.X) ? b : a;
}
