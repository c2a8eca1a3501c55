using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>
/// Estimates the depths of a body from the lengths of its bones and the way its joints bend. It is less exact than
/// <see cref="DepthLifter"/>, but as it has not learned from examples, it also understands poses that are unlike all of them, such as a
/// backflip.
/// </summary>
static class AnatomicalLifter
{
    const float ScaleQuantile = 0.8f;   // of the apparent lengths: a bone may look shorter than it is, but hardly longer
    const float HeadMeters = 0.2f;   // above the shoulders
    const float HalfEarDistance = 0.07f;
    const float SureLook = 0.08f;   // metres in the picture between the ears and the nose of a head that is clearly turned

    // How far a limb may point behind the body before that counts as unlikely, as a part of its length.
    const float ThighBehind = 0.4f;
    const float UpperArmBehind = 0.3f;
    const float ForearmBehind = 0.2f;

    // The cosine between the spine and the line of the shoulders. Beyond it, the points are wrong.
    const float MaxSkew = 0.6f;

    static readonly float[] Signs = [-1, 1];

    /// <summary>The joints in the unit of the points, which are where the picture shows them. Null if no trunk looks like that.</summary>
    public static Vector3[]? Lift(KeyPoint[] points)
    {
        var scale = Scale(points);
        var flat = Array.ConvertAll(points, point => point.Position / scale);
        var best = Signs.SelectMany(lean => Signs.Select(side => new Trunk(flat, lean, side))).MinBy(trunk => Strain(flat, trunk))!;
        if (best.Skew > MaxSkew) return null;
        var joints = Array.ConvertAll(flat, static point => new Vector3(point, 0));
        for (var side = 0; side < 2; side++)
        {
            var outwards = side == 0 ? -1 : 1;   // the left one comes first
            joints[LinkModel.Shoulder + side].Z = best.Spine.Z + best.Shoulders.Z / 2 * outwards;
            joints[LinkModel.Hip + side].Z = best.Hips.Z / 2 * outwards;
            joints[LinkModel.Ear + side] += best.Right * HalfEarDistance * outwards;
            PlaceLimb(LinkModel.Shoulder + side);
            PlaceLimb(LinkModel.Hip + side);
        }
        for (var i = 0; i < LinkModel.Shoulder; i++) joints[i].Z += best.Spine.Z + best.Up.Z * HeadMeters;
        return Array.ConvertAll(joints, joint => joint * scale);

        void PlaceLimb(int root)
        {
            var limb = BestLimb(flat, best, root);
            joints[root + 2].Z = joints[root].Z + limb.Upper.Z;
            joints[root + 4].Z = joints[root + 2].Z + limb.Lower.Z;
        }
    }

    static float Scale(KeyPoint[] points)
    {
        // Without the lines across the body, which are short in any view from the side.
        var sizes = LinkModel.Body.Links.Where(link => link.From < link.To - 1 && link.From >= LinkModel.Shoulder && link.IsVisible(points))
            .Select(link => link.In(points).Length() / link.Meters).Order().ToArray();
        return MathF.Max(1, sizes.ElementAtOrDefault((int)(sizes.Length * ScaleQuantile)));
    }

    /// <summary>How unlikely a body with that trunk is.</summary>
    static float Strain(Vector2[] flat, Trunk trunk)
    {
        var look = flat[LinkModel.Nose] - (flat[LinkModel.Ear] + flat[LinkModel.Ear + 1]) / 2;
        var sureness = MathF.Min(1, look.Length() / SureLook) / MathF.Max(look.Length(), 1e-3f);
        var strain = trunk.Skew - Vector2.Dot(trunk.Front.AsVector2(), look) * sureness;
        for (var side = 0; side < 2; side++)
            strain += BestLimb(flat, trunk, LinkModel.Shoulder + side).Strain + BestLimb(flat, trunk, LinkModel.Hip + side).Strain;
        return strain;
    }

    static Limb BestLimb(Vector2[] flat, Trunk trunk, int root)
    {
        var isLeg = root >= LinkModel.Hip;
        var (upperMeters, lowerMeters) = isLeg ? (0.42f, 0.41f) : (0.28f, 0.25f);
        return Signs.SelectMany(upper => Signs.Select(lower =>
        {
            var first = Raise(flat[root + 2] - flat[root], upperMeters, upper);
            var second = Raise(flat[root + 4] - flat[root + 2], lowerMeters, lower);
            return new Limb(first, second, isLeg ? StrainOfLeg(trunk, first, second) : StrainOfArm(trunk, first, second));
        })).MinBy(static limb => limb.Strain);
    }

    static float StrainOfLeg(Trunk trunk, Vector3 thigh, Vector3 shin)
    {
        var swing = Maths.FromTo(-trunk.Up, thigh);
        var kneecap = Vector3.Transform(trunk.Front, swing);
        return MathF.Max(0, -Vector3.Dot(Maths.Normal(thigh), trunk.Front) - ThighBehind)
            + 2 * MathF.Max(0, Vector3.Dot(Maths.Normal(shin), kneecap))   // A knee never bends forwards.
            + 0.2f * (1 + Vector3.Dot(Maths.Normal(thigh), trunk.Up));
    }

    static float StrainOfArm(Trunk trunk, Vector3 upperArm, Vector3 forearm) =>
        0.5f * MathF.Max(0, -Vector3.Dot(Maths.Normal(upperArm), trunk.Front) - UpperArmBehind)
        + 0.5f * MathF.Max(0, -Vector3.Dot(Maths.Normal(forearm), trunk.Front) - ForearmBehind);

    /// <summary>Gives a line the depth that it needs to be as long as that.</summary>
    static Vector3 Raise(Vector2 line, float meters, float sign) =>
        new(line, sign * MathF.Sqrt(MathF.Max(0, meters * meters - line.LengthSquared())));

    readonly record struct Limb(Vector3 Upper, Vector3 Lower, float Strain);

    /// <param name="lean">Whether the shoulders are farther away than the hips, or nearer.</param>
    /// <param name="side">The same for the right side and the left one.</param>
    sealed class Trunk(Vector2[] flat, float lean, float side)
    {
        public Vector3 Spine { get; } = Raise(Middle(flat, LinkModel.Shoulder) - Middle(flat, LinkModel.Hip), 0.5f, lean);
        public Vector3 Shoulders { get; } = Raise(flat[LinkModel.Shoulder + 1] - flat[LinkModel.Shoulder], 0.35f, side);
        public Vector3 Hips { get; } = Raise(flat[LinkModel.Hip + 1] - flat[LinkModel.Hip], 0.21f, side);

        public Vector3 Up => Maths.Normal(Spine);
        public Vector3 Right => Maths.Normal(Across - Up * Vector3.Dot(Across, Up));
        public Vector3 Front => Vector3.Cross(Up, Right);
        public float Skew => MathF.Abs(Vector3.Dot(Maths.Normal(Shoulders), Up));

        Vector3 Across => Maths.Normal(Shoulders) + Maths.Normal(Hips);

        static Vector2 Middle(Vector2[] flat, int left) => (flat[left] + flat[left + 1]) / 2;
    }
}
