using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// A fine line that outlines draw into the skin, for example along a wrinkle. Each vertex near it knows its distance from the line, which
/// is negative on one side, and the thickness of the line there.
/// </summary>
static class FineLine
{
    const float Thickness = 0.4f;   // as a part of an outline's
    const float ReachCm = 0.8f;
    const float FadeFromCm = 0.4f;   // Where the places of two lines meet, there is no third one.
    const float Unseen = 0.001f;   // The least share. A line that lost its place where it ends would leave specks there in the distance.

    /// <param name="share">
    /// The part of the full thickness, or of three times that and negative for a line that only shows when a face is seen from beside.
    /// </param>
    public static Vector2 At(float distanceCm, float share)
    {
        var fade = 1 - Ease.SmoothStep((MathF.Abs(distanceCm) - FadeFromCm) / (ReachCm - FadeFromCm));
        var thickness = MathF.Max(MathF.Abs(share), Unseen) * Thickness * fade;
        return thickness <= 0 ? default : new(distanceCm / 100, MathF.CopySign(thickness, share));
    }

    /// <summary>
    /// Gives the skin creases along a line: one, or three side by side. With 2, the line is the edge of a fold, whose outer side lies in
    /// shade. Pictures without outlines show them, too.
    /// </summary>
    /// <returns>The line, with a distance that is larger by as many metres.</returns>
    public static Vector2 Crease(Vector2 line, float creases) => line.Y == 0 ? line : new(line.X + creases, line.Y);

    public static Vector2 Nearer(Vector2 a, Vector2 b) => a.Y == 0 || b.Y != 0 && Distance(b) < Distance(a) ? b : a;

    static float Distance(Vector2 line) => MathF.Abs(line.X - MathF.Round(line.X));
}
