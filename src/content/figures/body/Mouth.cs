using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Closes the mouth, which is modelled slightly open so that the lips do not merge. Positions are relative to the point between the eyes.
/// </summary>
/// <param name="slit">The opening from its centre to one corner: positions in XYZ, half the height in W.</param>
/// <param name="arch">The ellipse on which the teeth stand: half its width, the depth of its middle, and half its length.</param>
sealed class Mouth(Vector4[] slit, Vector3 arch)
{
    const float EarRadius = 3;

    static readonly Vector3 ear = new(7.4f, -1, -0.5f);

    /// <summary>The opening's centre height, half height and depth in the face at a distance from the mirror plane.</summary>
    (float Y, float Half, float Z) At(float x)
    {
        x = MathF.Abs(x);
        for (var i = 1; i < slit.Length; i++)
        {
            if (x > slit[i].X) continue;
            var between = Vector4.Lerp(slit[i - 1], slit[i], (x - slit[i - 1].X) / (slit[i].X - slit[i - 1].X));
            return (between.Y, between.W, between.Z);
        }
        return (slit[^1].Y, slit[^1].W * MathF.Max(0, 1 - (x - slit[^1].X) / 0.3f), slit[^1].Z);
    }

    /// <summary>The right corner of the mouth, as seen from the front.</summary>
    public Vector2 Corner => new(slit[^1].X, slit[^1].Y);

    /// <summary>How far a place lies from where the lips meet, once they are closed: to the side of their middle, and above.</summary>
    public Vector2 FromSeam(Vector3 modelled)
    {
        var (y, half, _) = At(modelled.X);
        var up = modelled.Y - y;
        return new(modelled.X, MathF.CopySign(MathF.Max(MathF.Abs(up) - half, 1e-4f), up));
    }

    /// <summary>How far a lip stands out from where it meets the other one. That fades out on the skin around it.</summary>
    public float Thickness(Vector3 modelled)
    {
        const float Lip = 0.6f;
        const float Fade = 1.4f;
        var aside = MathF.Max(0, MathF.Abs(modelled.X) - Corner.X);
        var beyond = new Vector2(aside, MathF.Max(0, MathF.Abs(FromSeam(modelled).Y) - Lip)).Length();
        return MathF.Max(0, modelled.Z - At(modelled.X).Z) * (1 - Ease.SmoothStep(beyond / Fade));
    }

    /// <summary>How far forward the upper lip lies as it slides over the teeth, which keep it from sinking in.</summary>
    /// <param name="modelled">A place on the closed lip, or above it.</param>
    /// <param name="moved">Where that goes.</param>
    public float OverTeeth(Vector3 modelled, Vector3 moved)
    {
        const float Thinnest = 0.8f;   // Stretched lips lose the rest of their thickness.
        const float Lip = 0.4f;   // Its height.
        const float Fade = 1.4f;   // Above it, the skin is more and more free.
        var up = FromSeam(modelled).Y;
        float Front(float x) => arch.Y + arch.Z * MathF.Sqrt(MathF.Max(0, 1 - x * x / (arch.X * arch.X)));
        var rest = modelled.Z - Front(modelled.X);
        var share = up > 0 ? Ease.SmoothStep(rest / 0.3f) * (1 - Ease.SmoothStep((up - Lip) / Fade)) : 0;
        return float.Lerp(moved.Z, MathF.Max(moved.Z, Front(moved.X) + rest * Thinnest), share);
    }

    /// <summary>1 where the lips meet, fading out around it.</summary>
    public float CornerShare(Vector3 modelled)
    {
        const float Radius = 1.1f;
        return 1 - Ease.SmoothStep(Vector2.Distance(new(MathF.Abs(modelled.X), modelled.Y), Corner) / Radius);
    }

    /// <summary>How far a place opens with the mouth: 1 behind the lips, less between them, and 0 on the face.</summary>
    public float Inside(Vector3 modelled)
    {
        const float Lips = 0.8f;   // Closed lips need a dark line between them.
        var (y, half, _) = At(modelled.X);
        var isBehind = modelled.Z < 7.9f && MathF.Abs(modelled.Y - y) < 2.5f && MathF.Abs(modelled.X) < 3.3f;
        return isBehind ? 1 : Lips * Ease.SmoothStep((half + 0.5f - MathF.Abs(modelled.Y - y)) / 0.4f);
    }

    public bool IsUpper(Vector3 modelled) => modelled.Y > At(modelled.X).Y;

    /// <summary>1 in the middle of the upper lip and above it, −1 for the lower, fading to 0 at the corners of the mouth.</summary>
    public float Lip(Vector3 modelled)
    {
        // The lips part before the opening ends, or its corners would tear.
        var across = modelled.X / (slit[^1].X - 0.3f);
        return (IsUpper(modelled) ? 1 : -1) * MathF.Pow(MathF.Max(0, 1 - across * across), 0.9f);
    }

    public Vector3 Close(Vector3 p)
    {
        if (p.Z < 2 || MathF.Abs(p.X) > 3.2f || MathF.Abs(p.Y + 7) > 4) return p;
        var (y, half, _) = At(p.X);
        var share = 1 - Ease.SmoothStep((MathF.Abs(p.Y - y) - half) / 1.8f);
        if (p.Z < 7) share *= Ease.SmoothStep((p.Z - 3) / 4);
        // The lips press on each other, but the skin beside them must not: it would have a crease there.
        p.Y += (p.Y > y ? -1 : 1) * (half + MathF.Min(half, 0.04f)) * share;
        return p;
    }

    /// <summary>The jaw's skin weight: 1 below the opening, fading towards the neck and ears.</summary>
    public float Jaw(Vector3 modelled)
    {
        var p = modelled;
        if (p.Y > 1 || p.Y < -16 || p.Z < -2) return 0;
        var back = MathF.Max(0, 8.7f - p.Z);
        var soft = Ease.SmootherStep(0.5f + 0.5f * (-7.05f + back * 0.62f - p.Y) / (1.3f + 0.25f * back));
        var hard = IsUpper(p) ? 0 : 1;
        // Makes the mouth open with round corners.
        var across = p.X / (slit[^1].X + 0.05f);
        var open = MathF.Pow(MathF.Max(0, 1 - across * across), 0.8f) * Ease.SmoothStep((p.Z - 4) / 2);
        var awayFromEar = Ease.SmoothStep((Vector3.Distance(p with { X = MathF.Abs(p.X) }, ear) - EarRadius) / EarRadius);
        return (soft + (hard - soft) * open) * awayFromEar * Ease.SmootherStep((p.Z + (p.Y + 9) * 0.55f) / 5 + 0.1f);
    }
}
