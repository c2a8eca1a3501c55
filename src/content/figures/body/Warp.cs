using System.Numerics;

namespace Tovix.Content;

/// <summary>Features of the finished face made larger or shifted. Inside its core one keeps its form; towards its fade the change runs out.</summary>
sealed class Warp
{
    sealed record Feature(Vector3 At, float Core, float Fade, Vector3 Growth, Vector3 Shift)
    {
        public bool IsBesideMiddle => At.X != 0;
        public float Share(float away) => 1 - Ease.Softer((away - Core) / (Fade - Core));
    }

    readonly Feature[] features;
    readonly Vector3 face;

    public Warp(Entry look, Vector3 face)
    {
        this.face = face;
        features = [.. look.List("warp").Select(w => new Feature(w.Point("at"), w.Number("core"), w.Number("fade"),
            (w.Numbers("size") is [var all] ? new Vector3(all) : w.Point("size")) - Vector3.One, w.Point("by")))];
    }

    public Vector3 Bend(Vector3 place)
    {
        var p = place - face;
        if (p.Length() > 26) return place;
        var x = MathF.Abs(p.X);
        foreach (var feature in features)
        {
            var toward = new Vector3(x, p.Y, p.Z) - feature.At;
            var rounded = toward with { X = MathF.Sqrt(x * x + 0.64f) - feature.At.X };   // no crease between the eyes
            var share = feature.Share(MathF.Min(toward.Length(), rounded.Length()));
            if (share <= 0) continue;
            var way = (feature.Shift + toward * feature.Growth * MathF.Min(1, feature.Core / toward.Length())) * share;
            way.X *= p.X < 0 ? -1 : 1;
            if (feature.IsBesideMiddle) way.X *= Ease.Soft(x / 1.5f);
            place += way;
        }
        return place;
    }

    /// <summary>Between the eye's core and the rest the skin slides on the old surface, or a moat would appear.</summary>
    public Vector3 BendSkin(Vector3 place, Clay clay)
    {
        if ((place - face).Length() > 26) return place;
        var bent = Bend(place);
        var slide = Slide(place - face, bent, clay);
        if (slide <= 0) return bent;
        bent = Vector3.Lerp(bent, clay.Snap(bent, 0.5f, 0.1f, 4), MathF.Min(1, slide));
        return place.X == 0 ? bent with { X = 0 } : bent;
    }

    float Slide(Vector3 p, Vector3 bent, Clay clay)
    {
        var slide = 0f;
        foreach (var feature in features)
        {
            var away = (p - feature.At).Length();
            var share = feature.Share(away);
            if (!feature.IsBesideMiddle) slide *= 1 - share;
            else if (share > 0) slide += Ease.Soft((away - feature.Core) / 0.9f);
        }
        var eye = p - features[0].At;
        if (eye.Length() < features[0].Fade && clay.Distance(bent) < 0)
            slide = MathF.Max(slide, Ease.Soft((new Vector2(eye.X * 0.85f, eye.Y).Length() - 1) / 0.7f));
        return slide;
    }
}
