using System.Numerics;

namespace Tovix.Content;

/// <summary>Finds where long hair falls when the head is tilted, and slides along the head or comes to rest beside it.</summary>
sealed class HairFall(DistanceField skin, Vector3 face)
{
    /// <summary>
    /// All sides, and at last upward, for a head that hangs upside down. That one also points backward, so that it only begins when a head
    /// is bent forward beyond the horizontal. Otherwise it would stretch the hair that lies on the nape.
    /// </summary>
    public static readonly Vector3[] Directions = [Vector3.UnitX, -Vector3.UnitX, Vector3.UnitZ, -Vector3.UnitZ, new(0, 1, -1)];

    // Where the hair of each shape falls.
    static readonly Vector3[] downward = [.. Directions[..^1], Vector3.UnitY];

    // The ground or the pillow of somebody who lies is that far from the face's origin, in the order of the directions.
    static readonly float[] groundCm = [9.5f, 9.5f, 13, 10.5f, 100];

    /// <param name="hangsFrom">For the vertices of the locks, which are the last ones.</param>
    /// <returns>The offsets for each direction, which add up like the weights of a <see cref="Platform.HangingShape"/>.</returns>
    public Vector3[][] Of(RigidMesh hair, IReadOnlyList<Vector3?> hangsFrom)
    {
        var capSize = hair.Positions.Length - hangsFrom.Count;
        var falls = new Vector3[Directions.Length][];
        for (var side = 0; side < falls.Length; side++)
        {
            var (to, ground) = (downward[side], groundCm[side]);
            var offsets = falls[side] = new Vector3[hair.Positions.Length];
            Parallel.For(0, offsets.Length, i =>
            {
                var place = hair.Positions[i];
                var anchor = i < capSize ? null : hangsFrom[i - capSize];
                offsets[i] = (anchor == null ? Shrink(place, to) : Fall(place, anchor.Value, to, ground)) - place;
            });
        }
        // A head upside down has twice the last shape, and one that lies on its side already has some of it.
        var upward = falls[^1];
        for (var i = 0; i < upward.Length; i++) upward[i] /= 2;
        for (var side = 0; side < falls.Length - 1; side++)
        {
            var share = MathF.Max(0, Vector3.Dot(downward[side] + Vector3.UnitY, Directions[^1]));
            for (var i = 0; i < upward.Length; i++) falls[side][i] -= share * upward[i];
        }
        return falls;
    }

    Vector3 Fall(Vector3 place, Vector3 anchor, Vector3 to, float ground)
    {
        const float BendCm = 7;   // Over this length, hair turns to its new direction.
        const float Stiffness = 0.5f;
        const float FoldCm = 1.2f;   // Hair that turns back lies that far above where it came from.
        const float ClearanceCm = 0.7f;
        const float OverFace = 0.25f;   // Little of it falls over the face of somebody who lies on one side.
        const float SweptBack = 0.6f;
        var strand = place - anchor;
        var outward = skin.Normal(anchor, 0.5f);
        var along = strand - outward * Vector3.Dot(strand, outward);
        var length = along.Length();
        if (length < 0.1f) return place;
        along /= length;
        // Hair slides over the head, and is pressed flat where the head lies on it.
        var slide = to - outward * Vector3.Dot(to, outward);
        if (slide.Z > 0 && to.Z == 0) slide *= OverFace;
        if (to.Z > 0) slide *= FreeToFront(anchor);
        // What lies between the head and the pillow is swept back. It would show below the chin like a beard.
        if (to.X != 0) slide.Z -= SweptBack * Ease.SmoothStep(Vector3.Dot(outward, to));
        var direction = Vector3.Normalize(along * MathF.Max(Stiffness, 1 - slide.Length()) + slide);
        var turn = (direction - along) * length + outward * (FoldCm * MathF.Max(0, -Vector3.Dot(along, direction)));
        var fallen = place + turn * Ease.SmoothStep(length / BendCm);
        // Ends that curve inward would hang before the face, and through the hands that cover it.
        if (to.Z > 0) fallen.X = float.Lerp(fallen.X, anchor.X, Ease.SmoothStep(length / BendCm));
        var depth = MathF.Min(ClearanceCm, skin.Distance(place)) - skin.Distance(fallen);
        if (depth > 0) fallen += skin.Normal(fallen, 0.5f) * depth;
        var below = Vector3.Dot(fallen - face, to) - ground;
        return below > 0 ? fallen - to * (0.85f * below) : fallen;
    }

    /// <summary>The cap and short locks fill the space within the hair. They would stay there like a helmet.</summary>
    Vector3 Shrink(Vector3 place, Vector3 to)
    {
        const float ThicknessCm = 0.5f;
        const float Share = 0.85f;   // Pressed to a single layer, the inside of the locks would come through.
        var excess = Share * (skin.Distance(place) - ThicknessCm);
        if (excess <= 0 || place.Y >= face.Y) return place;
        return place - skin.Normal(place, 0.5f) * (to.Z > 0 ? excess * FreeToFront(place) : excess);
    }

    /// <summary>When the head is bent forward, hair before the ears hangs freely, and hair behind them stays on the nape.</summary>
    float FreeToFront(Vector3 place) => Ease.SmoothStep((place.Z - face.Z + 7) / 10);
}
