using System.Numerics;

namespace Tovix.Content;

/// <summary>The fine lines that drawings always have on the skin, such as those within an ear. They are the same on both sides.</summary>
sealed class SkinLines(RecipeNode recipe, Anatomy anatomy)
{
    const int Segments = 5;             // between two points of the recipe
    const float NearCm = 1.5f;          // how far a line may lie above or below the skin
    const float BeyondCm = 0.5f;        // how far its places go on beyond its ends, or these would curl
    const float Back = -0.4f;           // the cosine between a line's direction and the skin that is behind an ear
    const float Steep = 0.12f;          // the same for walls, such as those within an ear, which would be black from the side

    /// <param name="Facing">The direction from which the line is drawn.</param>
    /// <param name="Points">They lie near the skin, and have the thickness in W.</param>
    readonly record struct Line(Vector3 Facing, Vector4[] Points);

    readonly Line[] lines = [.. recipe.List("lines").Select(line =>
    {
        var from = new Vector4(anatomy.At(line.Text("from")) + line.Point("shift"), 0);
        var points = line.Spheres("chain");
        var smooth = Enumerable.Range(0, (points.Length - 1) * Segments)
            .Select(i => Spline.At(points, i / Segments, i % Segments / (float)Segments)).Append(points[^1]);
        return new Line(Vector3.Normalize(line.Point("facing")), [.. smooth.Select(point => point + from)]);
    })];

    /// <summary>See <see cref="FineLine"/>.</summary>
    public Vector2 At(Vector3 p, Vector3 normal)
    {
        var mirror = new Vector3(p.X < 0 ? -1 : 1, 1, 1);
        var result = Vector2.Zero;
        foreach (var line in lines)
        {
            var facing = Vector3.Dot(normal * mirror, line.Facing);
            if (facing > Back) result = FineLine.Nearer(result, On(line, p * mirror, Ease.SmoothStep((facing - Steep) / Steep)));
        }
        return result;
    }

    static Vector2 On(Line line, Vector3 p, float share)
    {
        var (nearest, distance, thickness) = (float.MaxValue, float.MaxValue, 0f);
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
            thickness = float.Lerp(line.Points[i - 1].W, line.Points[i].W, Math.Clamp(place, 0, 1));
        }
        return FineLine.At(distance, share * thickness);
    }
}
