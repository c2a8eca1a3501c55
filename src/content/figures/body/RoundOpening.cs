using System.Numerics;
using Complex = System.Numerics.Complex;

namespace Tovix.Content;

/// <summary>Opens closed lips to an ellipse that they surround as a ring. Positions are relative to the point between the eyes.</summary>
/// <param name="size">Half the width and half the height of the opening.</param>
/// <param name="drop">How far its centre lies below the corners of the closed mouth.</param>
/// <param name="pout">How far the lips come forward.</param>
/// <param name="curve">How far the sides rise, for each square centimetre of their distance from the middle.</param>
sealed class RoundOpening(Mouth mouth, Vector2 size, float drop, float pout, float curve)
{
    const float Open = 1.12f;   // Of the width of the mouth. Skin that stayed joined at its corners would be pinched.
    const float LipRadius = 0.45f;   // Where the lips end, on the map.
    const float Fullness = 1.2f;   // Lips become wider when they are pursed.
    const float Stretch = 0.8f;   // How much of that they lose where the corners of the mouth were.
    const float Roundness = 0.76f;   // With a full ring, lips would lose their own shape.
    const float Roll = 0.35f;   // In centimetres: how far the inner edge of the ring lies behind its front.
    const float Arch = 0.28f;   // How fast the lips recede to the sides, per centimetre.
    const float LowerLip = 0.3f;   // In centimetres: how far it comes forward. The jaw takes it back, and the ring would lean.
    const float PoutEnd = 2;
    const float End = 2.5f;
    const float EndAbove = 1f;   // The nose keeps its shape.

    /// <summary>
    /// Where a point of the lips goes: its position as seen from the front, and an offset forward. Its share in that is 1 on the lips and
    /// fades to 0 on the cheeks. Beside the ring, where the corners of the mouth were, the skin is slack.
    /// Its depth is uneven from the ring on.
    /// </summary>
    public (Vector3 Place, float Share, float Slack, float Uneven) Apply(Vector3 modelled)
    {
        // Joukowsky's map makes a unit circle of the line between the corners of the mouth, and rings around it of all that surrounds it.
        var corner = mouth.Corner * new Vector2(Open, 1);
        var fromSeam = mouth.FromSeam(modelled) / corner.X;
        var p = new Complex(MathF.Abs(fromSeam.X), MathF.Abs(fromSeam.Y));
        var mapped = p + Complex.Sqrt(p - 1) * Complex.Sqrt(p + 1);
        var fromSlit = new Vector2(MathF.Max(0, (float)p.Real - 1), (float)p.Imaginary).Length();
        // The map would draw out the dimples beside the corners, so take the plain distance there.
        var fromRim = float.Lerp(fromSlit, (float)mapped.Magnitude - 1, 0.25f + 0.75f * Ease.SmoothStep(fromSlit / 1.2f));
        // The corners, where the lips taper off, take little of the ring.
        var up = (float)mapped.Phase;
        up -= 0.36f * MathF.Sin(2 * up) * (1 - Ease.SmoothStep((fromRim - 0.3f) / 0.5f));
        var direction = new Vector2(MathF.Cos(up) * MathF.Sign(fromSeam.X), MathF.Sin(up) * MathF.Sign(fromSeam.Y));
        var width = (fromRim + MathF.Min(fromRim, LipRadius) * (Fullness - 1 - Stretch * direction.X * direction.X)) * corner.X / 2;
        var place = direction * (size + new Vector2(width)) + new Vector2(0, corner.Y - drop);
        place.Y += curve * place.X * place.X;
        var inside = MathF.Max(0, 1 - fromRim / LipRadius);
        // The teeth stand in an arch, so what comes in comes forward, too.
        var forward = Arch * MathF.Max(0, modelled.X * modelled.X - place.X * place.X) + LowerLip * MathF.Max(0, -direction.Y)
            + pout * (1 - Ease.SmoothStep(fromRim / PoutEnd));
        var around = Ease.SmoothStep((fromRim - 0.02f) / 0.15f) * Ease.SmoothStep((2.8f - fromRim) / 2.2f);
        var beside = MathF.Pow(direction.X, 4) * around;
        var uneven = direction.X * direction.X * around;
        var end = float.Lerp(End, EndAbove, Ease.SmoothStep(0.5f + 0.5f * direction.Y));
        var share = Roundness * (1 - Ease.SmoothStep((fromRim - LipRadius) / (end - LipRadius)));
        return (new(place, forward - Roll * inside * inside), share, beside, uneven);
    }
}
