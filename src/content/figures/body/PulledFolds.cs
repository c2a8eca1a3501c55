using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Lays out the folds that fan out from where some poses pull at clothes, such as from the armpits of raised arms.</summary>
static class PulledFolds
{
    // Cloth around the trunk is seen as if it were unrolled. Like all lengths here, these are in centimetres.
    const float TrunkWidth = 15;   // from its axis to the side, and to the front or back
    const float TrunkThickness = 10;
    const float TrunkDepth = -1;
    const float InnerThigh = 4;    // the distance from the trunk's axis up to which there are no folds, because unrolling distorts them
    const float FrontOfThigh = 7;
    // Sleeves are unrolled around the arms.
    const float SleeveStart = 21;
    const float ArmHeight = 144;
    const float ArmDepth = -2.4f;
    const float SleeveRadius = 6.2f;

    const float Upward = -120;     // No fan reaches this angle.
    const float FirstHeight = 1;   // the distance from the centre at which folds rise
    const float FullHeight = 5;
    const float Wave = 4;          // how far folds wind, in degrees
    const float WaveLength = 31;

    /// <param name="parts">The recipes of the body's parts.</param>
    public static Pull[] Measure(IEnumerable<RecipeNode> parts, Body body) =>
        [.. parts.Index().SelectMany(part => part.Item.List("pulls").Select(recipe => Measure(recipe, part.Index, body)))];

    static Pull Measure(RecipeNode recipe, int part, Body body)
    {
        int[][] triangles = [.. body.Indices.Chunk(3).Where((_, i) => body.Part[i] == part)];
        int[] vertices = [.. triangles.SelectMany(static corners => corners).Distinct()];
        int Nearest(string key) => vertices.MinBy(v => Vector3.DistanceSquared(body.Modelled[v], recipe.Point(key)));
        var centre = recipe.Point("at");
        Vector3[] fan = [.. recipe.Numbers("fan")!.Chunk(3).Select(static fold => new Vector3(fold))];
        var folds = new Vector2[body.Modelled.Length];
        foreach (var vertex in vertices) folds[vertex] = FoldAt(body.Modelled[vertex], centre, recipe.Number("apart"), fan);
        // Beyond the triangles that folds reach, places would only make packages larger.
        int[] reached = [.. triangles.Where(corners => corners.Any(v => folds[v].Y > 0)).SelectMany(static corners => corners)];
        foreach (var vertex in vertices.Except(reached)) folds[vertex] = default;
        return new(Nearest("pull"), Nearest("hold"), recipe.Number("slight"), recipe.Number("full"), folds);
    }

    /// <param name="apart">The radius of the arc through the centre on which the folds begin.</param>
    /// <param name="fan">The angle, the length and the height of each fold.</param>
    static Vector2 FoldAt(Vector3 place, Vector3 centre, float apart, Vector3[] fan)
    {
        var isOnSleeve = MathF.Abs(centre.X) > SleeveStart;
        var (side, front) = (MathF.Sign(centre.X), MathF.Sign(centre.Z - (isOnSleeve ? ArmDepth : TrunkDepth)));
        Vector2 Unroll(Vector3 p)
        {
            if (isOnSleeve) return new(p.X * side, SleeveRadius * MathF.Atan2((p.Z - ArmDepth) * front, ArmHeight - p.Y));
            var angle = MathF.Atan2(p.X * side / TrunkWidth, (p.Z - TrunkDepth) * front / TrunkThickness);
            // almost the length along an ellipse
            return new((TrunkWidth + TrunkThickness) / 2 * angle + (TrunkWidth - TrunkThickness) / 4 * MathF.Sin(2 * angle), p.Y);
        }
        var (sin, cos) = MathF.SinCos((fan[0].X + fan[^1].X) / 2 / Maths.Degrees);
        var offset = Unroll(centre) - Unroll(place) + new Vector2(cos, sin) * apart;
        var distance = offset.Length() - apart;
        var angle = MathF.Atan2(offset.Y, offset.X) * Maths.Degrees + Wave * MathF.Sin(distance / WaveLength * MathF.Tau + fan[0].X);
        if (angle < Upward) angle += 360;
        var next = 1;
        while (next < fan.Length - 1 && angle > fan[next].X) next++;
        var (above, below) = (fan[next - 1], fan[next]);
        var share = (angle - above.X) / (below.X - above.X);
        var across = next - 1 + share;
        var fold = Vector3.Lerp(above, below, Maths.SmoothStep(0, 1, share));
        var height = fold.Z * Maths.SmoothStep(FirstHeight, FullHeight, distance)
            * (1 - Maths.SmoothStep(0.4f * fold.Y, 1.3f * fold.Y, distance))
            * Maths.SmoothStep(-0.5f, -0.2f, across) * (1 - Maths.SmoothStep(fan.Length - 0.8f, fan.Length - 0.5f, across));
        height *= Maths.SmoothStep(InnerThigh, FrontOfThigh, new Vector2(place.X, place.Z - TrunkDepth).Length());
        return new(-across, place.X * side > SleeveStart == isOnSleeve ? height : 0);
    }
}
