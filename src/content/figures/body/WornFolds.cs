using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// The soft folds that wearing leaves in clothes. Along its line, each rises gently on one side and falls steeply on the other.
/// </summary>
sealed class WornFolds
{
    const int Segments = 6;          // between two points of a line
    const float SteepWidth = 0.5f;   // the width of the steep side, as a share of the other one
    const float SameSide = 0.3f;     // the cosine of the largest angle between the skin at a line and at the cloth that it folds
    const int SmoothingRounds = 2;   // Ridges are as narrow as a few triangles.
    const float HeightSteps = 1 << 13;   // for each metre; rounded numbers make packages smaller

    readonly Vector4[] line;         // with the height in W; like all lengths here, in centimetres
    readonly Vector3[] normals;
    readonly float width;

    WornFolds(RecipeNode recipe, DistanceField skin)
    {
        var points = recipe.Spheres("line");
        line = [.. Enumerable.Range(0, (points.Length - 1) * Segments + 1)
            .Select(i => Spline.At(points, i / Segments, i % Segments / (float)Segments))
            .Select(p => new Vector4(skin.Project(p.AsVector3(), 1.5f, 0.15f, 14), p.W))];
        normals = [.. line.Select(p => skin.Normal(p.AsVector3(), 0.45f))];
        width = recipe.Number("wide");
    }

    /// <summary>Returns how far each vertex of a body stands out, in metres.</summary>
    /// <param name="parts">The recipes of the body's parts.</param>
    public static float[] Measure(IEnumerable<RecipeNode> parts, DistanceField skin, Body body)
    {
        var heights = new Vector3[body.Positions.Length];
        foreach (var (number, part) in parts.Index())
        {
            WornFolds[] folds = [.. part.List("folds").Select(recipe => new WornFolds(recipe, skin))];
            if (folds.Length == 0) continue;
            Parallel.ForEach(body.Indices.Where((_, i) => body.Part[i / 3] == number).Distinct(), vertex =>
                heights[vertex] = new(folds.Max(fold => fold.HeightAt(body.Modelled[vertex], body.Normals[vertex]))));
        }
        for (var round = 0; round < SmoothingRounds; round++) heights = body.Smooth(heights, static _ => 0.5f);
        return Array.ConvertAll(heights, static height => MathF.Round(height.X / 100 * HeightSteps) / HeightSteps);
    }

    float HeightAt(Vector3 position, Vector3 normal)
    {
        var nearest = width;
        var height = 0f;
        for (var i = 1; i < line.Length; i++)
        {
            if (Vector3.Dot(normals[i], normal) < SameSide) continue;
            var along = (line[i] - line[i - 1]).AsVector3();
            var offset = position - line[i - 1].AsVector3();
            var share = Math.Clamp(Vector3.Dot(offset, along) / along.LengthSquared(), 0, 1);
            offset -= along * share;
            offset -= normals[i] * Vector3.Dot(offset, normals[i]);
            if (offset.Length() >= nearest) continue;
            nearest = offset.Length();
            var isSteep = Vector3.Dot(offset, Vector3.Cross(along, normals[i])) > 0;
            var distance = MathF.Min(nearest / (isSteep ? width * SteepWidth : width), 1);
            height = float.Lerp(line[i - 1].W, line[i].W, share) * (1 - distance * distance) * (1 - distance * distance);
        }
        return height;
    }
}
