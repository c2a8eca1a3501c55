using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// What drawings always have on the skin: brows, and fine lines such as those within an ear. They are the same on both sides.
/// </summary>
/// <param name="browLine">The middle of the right brow, relative to the face, and half its width.</param>
sealed class SkinLines(RecipeNode recipe, Anatomy anatomy, Vector4[] browLine)
{
    const int Segments = 5;             // between two points of the recipe
    const float NearCm = 1.5f;          // how far a line may lie above or below the skin
    const float BeyondCm = 0.5f;        // how far its places go on beyond its ends, or these would curl
    const float BrowReachCm = 0.8f;
    const float BrowTaper = 0.55f;      // how much narrower brows get for each centimetre beyond their ends
    const float Back = -0.4f;           // the cosine between a line's direction and the skin that is behind an ear
    const float Steep = 0.12f;          // the same for walls, such as those within an ear, which would be black from the side

    /// <param name="Facing">The direction from which the line is drawn.</param>
    /// <param name="Points">They lie near the skin, and have the thickness in W.</param>
    /// <param name="Creases">See <see cref="FineLine.Crease"/>.</param>
    readonly record struct Line(Vector3 Facing, Vector4[] Points, float Creases);

    readonly Line[] lines = [.. recipe.List("lines").Select(line =>
    {
        var from = new Vector4(anatomy.At(line.Text("from")) + line.Point("shift"), 0);
        return new Line(Vector3.Normalize(line.Point("facing")), [.. Smooth(line.Spheres("chain")).Select(point => point + from)],
            line.Number("creases"));
    })];
    readonly Line brow = new(Vector3.UnitZ, [.. Smooth(browLine).Select(point => point + new Vector4(anatomy.Face, 0))], 0);

    static IEnumerable<Vector4> Smooth(Vector4[] points) => Enumerable.Range(0, (points.Length - 1) * Segments)
        .Select(i => Spline.At(points, i / Segments, i % Segments / (float)Segments)).Append(points[^1]);

    /// <summary>
    /// See <see cref="FineLine"/>. Around a brow, it has the distance from its middle, and −1 minus half its width in centimetres.
    /// </summary>
    public Vector2 At(Vector3 p, Vector3 normal)
    {
        var mirror = new Vector3(p.X < 0 ? -1 : 1, 1, 1);
        var (fromBrow, halfWidth, beyond) = On(brow, p * mirror);
        if (MathF.Abs(fromBrow) < BrowReachCm && beyond < BrowReachCm / 2)
            return new(fromBrow / 100, -1 - (halfWidth - BrowTaper * beyond));
        var result = Vector2.Zero;
        foreach (var line in lines)
        {
            var facing = Vector3.Dot(normal * mirror, line.Facing);
            if (facing <= Back) continue;
            var (distance, thickness, _) = On(line, p * mirror);
            var fine = FineLine.At(distance, Ease.SmoothStep((facing - Steep) / Steep) * thickness);
            result = FineLine.Nearer(result, FineLine.Crease(fine, line.Creases));
        }
        return result;
    }

    /// <returns>The distance from a line, its thickness, and how far the place lies beyond its ends.</returns>
    static (float Distance, float Thickness, float Beyond) On(Line line, Vector3 p)
    {
        var (nearest, distance, thickness, beyond) = (float.MaxValue, float.MaxValue, 0f, 0f);
        for (var i = 1; i < line.Points.Length; i++)
        {
            var from = line.Points[i - 1].AsVector3();
            var height = Vector3.Dot(p - from, line.Facing);
            if (MathF.Abs(height) > NearCm) continue;
            var edge = line.Points[i].AsVector3() - from;
            edge -= line.Facing * Vector3.Dot(edge, line.Facing);
            var length = edge.Length();
            var offset = p - from - line.Facing * height;
            var along = Vector3.Dot(offset, edge) / length;
            var place = Math.Clamp(along, i == 1 ? -BeyondCm : 0, i == line.Points.Length - 1 ? length + BeyondCm : length) / length;
            var away = (offset - edge * place).Length();
            if (away >= nearest) continue;
            nearest = away;
            distance = MathF.CopySign(away, Vector3.Dot(Vector3.Cross(edge, line.Facing), offset));
            var within = Math.Clamp(place, 0, 1);
            thickness = float.Lerp(line.Points[i - 1].W, line.Points[i].W, within);
            beyond = MathF.Abs(place - within) * length;
        }
        return (distance, thickness, beyond);
    }
}
