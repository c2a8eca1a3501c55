using System.Numerics;

namespace Tovix.Content;

/// <summary>Computes the skin's vertex colours: an overlay colour in XYZ, and in W how much of the skin shows through.</summary>
static class SkinPaint
{
    static readonly Vector4 bare = new(1, 1, 1, 1);
    static readonly Vector3 crease = new(0.3f, 0.12f, 0.09f);
    static readonly Vector3 shade = new(0.5f, 0.28f, 0.2f);
    // Distances are in centimetres.
    static readonly (float Distance, float Weight)[] occlusionSamples = [(0.2f, 1), (0.5f, 1), (1.1f, 0.7f)];
    static readonly float[] jawSamples = [1.5f, 3, 5];
    const float OpenHollow = 0.36f;   // The occlusion up to which skin stays clean.
    const float UnderCollar = 0.7f;
    const float MaxOcclusion = 0.6f;   // The opacity of the darkest crease.

    public static Vector4[] Make(RecipeNode recipe, Anatomy anatomy, Sculptor sculptor, DistanceField sdf, Body body, Mouth mouth,
        float[] lipBareness, RecipeNode colors)
    {
        var lips = colors.Color("lips");
        var shortHair = 0.8f * colors.Color("hair");
        var spots = recipe.List("paint").Select(spot =>
        {
            var origin = anatomy.At(spot.Text("from") ?? "_Face");
            var color = spot.Has("color") ? spot.Color("color") : shortHair;
            return (Color: color, Share: Share(spot, sculptor.ReadShape(spot, origin, sdf, project: true), origin));
        }).ToArray();
        var eye = anatomy.At("Eye");
        var eyeRadius = recipe.Get("eyes").Number("radius");
        var modelled = body.Modelled;
        var paint = new Vector4[modelled.Length];
        Parallel.For(0, paint.Length, i =>
        {
            var p = modelled[i] with { X = MathF.Abs(modelled[i].X) };
            paint[i] = Cover(bare, lips, 1 - lipBareness[i]);
            foreach (var spot in spots)
                paint[i] = Cover(paint[i], spot.Color, spot.Share(p));
            if (!body.IsBelowHem[i]) paint[i] = Cover(paint[i], crease, body.HemShadow[i] * UnderCollar);   // Loose hems move.
            paint[i] = Cover(paint[i], shade, BelowJaw(sdf, p, p - anatomy.Face));
            if ((p - anatomy.Face).Length() >= 16) return;
            // Raised brows would stretch a dark lid fold to a shadow, and a smile the corners of the mouth to stains.
            var fromEye = Ease.SmoothStep(((p - eye).Length() / eyeRadius - 1.9f) / 0.5f);
            var fromMouth = 1 - MathF.Max(mouth.Inside(p - anatomy.Face), mouth.CornerShare(p - anatomy.Face));
            var clean = MathF.Min(fromEye, fromMouth);
            paint[i] = Cover(paint[i], crease, Occlusion(sdf, p) * MaxOcclusion * clean);
        });
        return Spread(paint, body);
    }

    /// <summary>
    /// Gives nearly bare vertices the colour of their neighbours. Triangles blend colour and opacity separately, so a trace of a dark
    /// colour would be a speck beside a light one.
    /// </summary>
    static Vector4[] Spread(Vector4[] paint, Body body)
    {
        const float Trace = 0.1f;
        var sums = Array.ConvertAll(paint, static p => new Vector4(p.AsVector3(), 1) * (1 - p.W));
        for (var i = 0; i < body.Indices.Length; i++)
        {
            var neighbour = paint[body.Indices[i % 3 == 2 ? i - 2 : i + 1]];
            sums[body.Indices[i]] += new Vector4(neighbour.AsVector3(), 1) * (1 - neighbour.W);
        }
        return [.. paint.Select((p, i) => 1 - p.W < Trace && sums[i].W > 0 ? new(sums[i].AsVector3() / sums[i].W, p.W) : p)];
    }

    /// <summary>
    /// Ambient occlusion from 0 to 1. It is baked only on the head, which does not bend. Without it, ears and nostrils look flat in shadow.
    /// </summary>
    static float Occlusion(DistanceField sdf, Vector3 p)
    {
        var normal = sdf.Normal(p, 0.05f);
        var occluded = 0f;
        var weights = 0f;
        foreach (var (distance, weight) in occlusionSamples)
        {
            occluded += weight * Math.Clamp(1 - sdf.Distance(p + normal * distance) / distance, 0, 1);
            weights += weight;
        }
        // Soft hollows are left to the light. Painted dark, they would look like dirt.
        return MathF.Max(0, occluded / weights - OpenHollow) / (1 - OpenHollow);
    }

    /// <summary>
    /// How dark the jaw's soft shade is on the neck. Without it, a face that is lit from the front would have no edge there.
    /// </summary>
    /// <param name="place">The position relative to the point between the eyes.</param>
    static float BelowJaw(DistanceField sdf, Vector3 p, Vector3 place)
    {
        const float Darkest = 0.6f;
        var share = Ease.SmoothStep((-5 - place.Y - 0.54f * place.Z) / 1.5f) * Ease.SmoothStep((place.Y + 19) / 7)
            * Ease.SmoothStep((place.Z + 3) / 3);
        if (share == 0) return 0;
        var normal = sdf.Normal(p, 1.5f);
        var toSky = Vector3.Normalize(normal + 0.8f * Vector3.UnitY);
        var occluded = 0f;
        foreach (var distance in jawSamples)
            occluded += Math.Clamp(1 - sdf.Distance(p + toSky * distance) / distance, 0, 1) / jawSamples.Length;
        return Darkest * share * MathF.Min(1, occluded + 0.5f * MathF.Max(0, -normal.Y));
    }

    /// <summary>Composites a colour over the existing overlay.</summary>
    static Vector4 Cover(Vector4 paint, Vector3 over, float share)
    {
        var transparency = paint.W * (1 - share);
        var color = (paint.AsVector3() * (1 - paint.W) * (1 - share) + over * share) / MathF.Max(1e-5f, 1 - transparency);
        return new(color, transparency);
    }

    /// <summary>How much of the skin a spot covers at a position.</summary>
    static Func<Vector3, float> Share(RecipeNode spot, SdfShape shape, Vector3 origin)
    {
        var amount = spot.Number("amount");
        var width = spot.Number("wide");
        return p =>
        {
            p -= origin;
            if ((p - shape.Center).Length() > shape.BoundingRadius + width) return 0;
            var distance = MathF.Max(0, shape.Distance(p)) / width;
            return distance < 1 ? amount * (1 - distance * distance) * (1 - distance * distance) : 0;
        };
    }
}
