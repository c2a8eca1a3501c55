using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Scales and shifts features of the finished face. A feature keeps its shape within its core radius, and the effect falls to zero at its
/// fade radius.
/// </summary>
sealed class Warp
{
    sealed record Feature(Vector3 At, float Core, float Fade, Vector3 Growth, Vector3 Shift)
    {
        public bool IsOffCenter => At.X != 0;
        public float Share(float distance) => 1 - Ease.SmootherStep((distance - Core) / (Fade - Core));
    }

    readonly Feature[] features;
    readonly Vector3 face;

    public Warp(RecipeNode variant, Vector3 face)
    {
        this.face = face;
        features = [.. variant.List("warp").Select(w => new Feature(w.Point("at"), w.Number("core"), w.Number("fade"),
            (w.Numbers("size") is [var all] ? new Vector3(all) : w.Point("size")) - Vector3.One, w.Point("by")))];
    }

    public Vector3 Apply(Vector3 position)
    {
        var p = position - face;
        if (p.Length() > 26) return position;
        var x = MathF.Abs(p.X);
        foreach (var feature in features)
        {
            var toward = new Vector3(x, p.Y, p.Z) - feature.At;
            var rounded = toward with { X = MathF.Sqrt(x * x + 0.64f) - feature.At.X };   // Avoids a crease between the eyes.
            var share = feature.Share(MathF.Min(toward.Length(), rounded.Length()));
            if (share <= 0) continue;
            var offset = (feature.Shift + toward * feature.Growth * MathF.Min(1, feature.Core / toward.Length())) * share;
            offset.X *= p.X < 0 ? -1 : 1;
            if (feature.IsOffCenter) offset.X *= Ease.SmoothStep(x / 1.5f);
            position += offset;
        }
        return position;
    }

    /// <summary>
    /// Like <see cref="Apply"/>, but the skin around an eye's core slides along the original surface. Otherwise a groove would form there.
    /// </summary>
    public Vector3 ApplyToSkin(Vector3 position, DistanceField sdf)
    {
        if ((position - face).Length() > 26) return position;
        var warped = Apply(position);
        var slide = Slide(position - face, warped, sdf);
        if (slide <= 0) return warped;
        warped = Vector3.Lerp(warped, sdf.Project(warped, 0.5f, 0.1f, 4), MathF.Min(1, slide));
        return position.X == 0 ? warped with { X = 0 } : warped;
    }

    float Slide(Vector3 p, Vector3 warped, DistanceField sdf)
    {
        var slide = 0f;
        foreach (var feature in features)
        {
            var distance = (p - feature.At).Length();
            var share = feature.Share(distance);
            if (!feature.IsOffCenter) slide *= 1 - share;
            else if (share > 0) slide += Ease.SmoothStep((distance - feature.Core) / 0.9f);
        }
        var eye = p - features[0].At;
        if (eye.Length() < features[0].Fade && sdf.Distance(warped) < 0)
            slide = MathF.Max(slide, Ease.SmoothStep((new Vector2(eye.X * 0.85f, eye.Y).Length() - 1) / 0.7f));
        return slide;
    }
}
