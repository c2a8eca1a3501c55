using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Finds where long hair falls when the head is tilted. All hair below a height moves toward the ground, and flows round the head and the
/// neck like water. So layers and neighbours stay in their order, however far they fall.
/// </summary>
/// <param name="hangsFrom">From this height on, hair hangs freely.</param>
sealed class HairFall(Vector3 face, float hangsFrom)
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

    /// <returns>The offsets for each direction, which add up like the weights of a <see cref="Platform.HangingShape"/>.</returns>
    public Vector3[][] Of(Vector3[] places)
    {
        var falls = new Vector3[Directions.Length][];
        for (var side = 0; side < falls.Length; side++)
        {
            var (to, ground) = (downward[side], groundCm[side]);
            var offsets = falls[side] = new Vector3[places.Length];
            Parallel.For(0, offsets.Length, i => offsets[i] = Fall(places[i], to, ground) - places[i]);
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

    Vector3 Fall(Vector3 place, Vector3 to, float ground)
    {
        const float BendCm = 7;   // Over this length, hair turns to its new direction.
        const float Slope = 0.75f;   // How far it falls for each centimetre of its length.
        const float CushionCm = 8;   // Hair slows down so far above the skin, or its layers would be pressed to one.
        const float NapeCushionCm = 4;
        const int Steps = 16;
        const float SweptBack = 0.9f;   // Hair would fall over the face of somebody who lies on one side.
        var length = face.Y + hangsFrom - place.Y;
        if (length <= 0) return place;
        var direction = to.X == 0 ? to : Vector3.Normalize(to - SweptBack * Vector3.UnitZ);
        var way = direction * (Slope * length * Ease.SmoothStep(length / BendCm));
        // Hair that grows on the nape stays there.
        if (to.Y > 0) return place + way * Ease.SmoothStep(Outside(place).Distance / CushionCm);
        // The neck of somebody who looks down leads away from the hair, which then lies down on it.
        var looksDown = to.Z > 0;
        var cushion = looksDown ? NapeCushionCm : CushionCm;
        var fallen = place;
        for (var i = 0; i < Steps; i++)
        {
            var (distance, normal) = Outside(fallen, looksDown);
            var blocked = 1 - Math.Clamp(distance / cushion, 0, 1);
            fallen += (way - normal * MathF.Min(0, Vector3.Dot(way, normal)) * blocked) / Steps;
        }
        // Strands keep their length.
        var aside = (fallen - place) with { Y = 0 };
        fallen.Y += length - MathF.Sqrt(MathF.Max(0, length * length - aside.LengthSquared()));
        var below = Vector3.Dot(fallen - face, to) - ground;
        return below > 0 ? fallen - to * (0.85f * below) : fallen;
    }

    /// <summary>
    /// How far a place is from the head or the neck, and the horizontal direction away from them. Both are round here, because ears and
    /// the jaw would tear the hair.
    /// </summary>
    /// <param name="looksDown">Whether the neck leads forward from the back of the head.</param>
    (float Distance, Vector3 Normal) Outside(Vector3 place, bool looksDown = false)
    {
        place -= face;
        var neck = Ease.SmoothStep(((looksDown ? 2 : -3) - place.Y) / 6);
        var behind = looksDown ? 3 + 0.5f * MathF.Min(0, place.Y + 3) : 3;
        var radii = Vector2.Lerp(new(9, 9.2f), new(5, 5), neck);
        var scaled = new Vector2(place.X, place.Z + float.Lerp(1, behind, neck)) / radii;
        var away = Vector2.Normalize(scaled / radii);
        return ((scaled.Length() - 1) * radii.X, new(away.X, 0, away.Y));
    }
}
