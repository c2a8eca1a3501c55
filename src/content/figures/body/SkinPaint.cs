using System.Numerics;

namespace Tovix.Content;

/// <summary>What is painted over the skin: a colour, and how much of the skin shows through (fourth number).</summary>
static class SkinPaint
{
    static readonly Vector4 bare = new(1, 1, 1, 1);
    static readonly Vector3 crease = new(0.3f, 0.12f, 0.09f);
    static readonly (float Away, float Weight)[] closenessSteps = [(0.2f, 1), (0.5f, 1), (1.1f, 0.7f)];   // centimetres
    const float depth = 0.85f;   // of the darkest crease

    public static Vector4[] Make(Entry recipe, Anatomy anatomy, Sculptor sculptor, Clay clay, Vector3[] modelled)
    {
        var spots = recipe.List("paint").Select(spot => Blush(spot, sculptor.Form(spot, anatomy.Face, clay, laid: true), anatomy.Face))
            .Concat(anatomy.Digits.Select(digit => Nail(digit, recipe.Get("nails")))).ToArray();
        var paint = new Vector4[modelled.Length];
        Parallel.For(0, paint.Length, i =>
        {
            var p = modelled[i] with { X = MathF.Abs(modelled[i].X) };
            paint[i] = bare;
            foreach (var spot in spots)
                if (spot(p) is { } found && found.W < paint[i].W) paint[i] = found;
            if ((p - anatomy.Face).Length() < 16) paint[i] = Shade(paint[i], Closeness(clay, p) * depth);
        });
        return paint;
    }

    /// <summary>
    /// How much of the light from all around the skin itself keeps away, 0 to 1. Painted on the head, where nothing bends:
    /// without it ears and nostrils vanish in the shade.
    /// </summary>
    static float Closeness(Clay clay, Vector3 p)
    {
        var (normal, kept, weights) = (clay.Normal(p, 0.05f), 0f, 0f);
        foreach (var (away, weight) in closenessSteps)
        {
            kept += weight * Math.Clamp(1 - clay.Distance(p + normal * away) / away, 0, 1);
            weights += weight;
        }
        return kept / weights;
    }

    static Vector4 Shade(Vector4 paint, float share)
    {
        // Both layers of paint as one.
        var through = paint.W * (1 - share);
        var color = (paint.AsVector3() * (1 - paint.W) * (1 - share) + crease * share) / MathF.Max(1e-5f, 1 - through);
        return new(color, through);
    }

    static Func<Vector3, Vector4?> Blush(Entry spot, Form form, Vector3 face)
    {
        var (color, amount, wide) = (spot.Color("color"), spot.Number("amount"), spot.Number("wide"));
        return p =>
        {
            p -= face;
            if (p.Length() > 14) return null;
            var away = MathF.Max(0, form.Distance(p)) / wide;
            return away < 1 ? new(color, 1 - amount * (1 - away * away) * (1 - away * away)) : null;
        };
    }

    static Func<Vector3, Vector4?> Nail(Digit digit, Entry nails)
    {
        var (color, amount) = (nails.Color("color"), nails.Number("amount"));
        var (from, tip) = (digit[2], digit[3]);
        var along = Vector3.Normalize((tip - from).AsVector3());
        var up = Vector3.Normalize(digit.Nail - along * Vector3.Dot(digit.Nail, along));
        var across = Vector3.Cross(along, up);
        var radius = (from.W + tip.W) / 2;
        var center = Vector3.Lerp(from.AsVector3(), tip.AsVector3(), digit.Limb == "Foot" ? 0.75f : 0.78f) + up * radius;
        return p =>
        {
            p -= center;
            if (p.LengthSquared() > 6 || MathF.Abs(Vector3.Dot(p, up)) > radius * 0.75f) return null;
            float x = Vector3.Dot(p, along) / radius, y = Vector3.Dot(p, across) / (radius * 0.85f);
            var away = MathF.Sqrt(MathF.Sqrt(x * x * x * x + y * y * y * y));   // a square with round corners
            return away < 1.15f ? new(color, 1 - amount * Math.Clamp((1.15f - away) / 0.3f, 0, 1)) : null;
        };
    }
}
