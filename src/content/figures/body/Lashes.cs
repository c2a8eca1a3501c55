using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Makes the upper lashes: a dark line along the rim of the lid, which tapers at both ends, and single hairs that stand out from it.
/// From the side, an eye is hardly seen without them.
/// </summary>
static class Lashes
{
    const int Columns = 24;
    const int Rows = 3;
    const int Hairs = 36;
    const float HairWidth = 0.02f;   // Half of it, in centimetres.
    const float Curl = 0.22f;   // How far the hairs rise, as a part of their length. Seen from the front, they lie before the line.
    const float Darkness = 0.75f;   // Their own shadows would show on a lighter band.
    const float BelowRim = 0.5f;   // In degrees on the eyeball.
    const float AboveRim = 2;   // Surely on the upper lid, whose rim is round.
    const float Clear = 0.22f;   // In centimetres: the distance of the line from the skin.
    const float Aside = 0.4f;   // They would hide in the lid's outer half if they pointed straight away from the eye.

    const float ClosedHeight = 0.26f;   // In centimetres: that of the line of closed eyes, which gets thinner towards both ends.
    const float Fall = 0.8f;   // How far the tips fall then, as a part of their length.

    // They differ, or they would look like a comb.
    static readonly float[] lengths = [1, 0.8f, 0.95f, 0.7f, 1.05f, 0.85f, 0.75f];

    /// <param name="eye">The centre of the right eye.</param>
    public static RigidMesh Make(RecipeNode eyes, Eyelids lids, Vector3 eye, Vector3 color, DistanceField sdf)
    {
        var radius = eyes.Number("radius");
        var length = eyes.Number("lash");
        var positions = new List<Vector3>();
        var roots = new List<Vector4>();
        var paint = new List<Vector4>();
        var indices = new List<int>();
        for (var i = 0; i < Columns; i++)
        {
            var (root, front, _, width) = At(i / (Columns - 1f));
            Add(root, bare: 0.5f);   // The side of the lid, which is thicker than it seems from the front.
            Add(front);
            Add(front + new Vector3(0, width, 0), fall: width - ClosedHeightAt(i / (Columns - 1f), width));
        }
        for (var a = 0; a < Rows * (Columns - 1); a++)
            if (a % Rows < Rows - 1) indices.AddRange([a, a + 1, a + Rows, a + Rows, a + 1, a + Rows + 1]);
        for (var i = 0; i < Hairs; i++)
        {
            var along = (i + 0.5f) / Hairs;
            var (_, front, direction, width) = At(along);
            var across = Vector3.Normalize(At(along + 0.01f).Front - At(along - 0.01f).Front) * HairWidth;
            var middle = Ease.SmoothStep(4 * along - 1) * Ease.SmoothStep(4 * (1 - along));
            var hair = length * lengths[i % lengths.Length] * middle * (direction + new Vector3(0, Curl, 0));
            front.Y += width / 2;
            indices.AddRange([positions.Count, positions.Count + 1, positions.Count + 2]);
            Add(front - across, RigidMesh.UndrawnHair);
            Add(front + across, RigidMesh.UndrawnHair);
            Add(front + hair, RigidMesh.UndrawnHair, fall: Fall * hair.Length());
        }
        indices.AddRange(indices.ToArray().Reverse());   // They are seen from above and from below.
        var mirror = new Vector3(-1, 1, 1);
        return new("Head")
        {
            Positions = [.. positions, .. positions.Select(p => p * mirror)],
            // In the shadow of the lid, they must not shine.
            Normals = [.. Enumerable.Repeat(-Vector3.UnitY, 2 * positions.Count)],
            Indices = [.. indices, .. indices.Select(i => positions.Count + i)],
            Paint = [.. paint, .. paint],
            Roots = [.. roots, .. roots.Select(static r => r with { X = -r.X })],
        };

        // The lower side of the line, its front before the lid, the direction of the hairs there, and how high the line is.
        (Vector3 Root, Vector3 Front, Vector3 Direction, float Width) At(float along)
        {
            var (rim, width) = lids.LashesAt(along);
            var root = EyeballShape.Unflatten(rim - new Vector2(0, BelowRim)) * radius;
            var direction = Vector3.Normalize(new(root.X * (root.X > 0 ? Aside : 1), 0, root.Z));
            var inner = Ease.SmoothStep((along - 0.14f) / 0.18f);
            var outward = Vector3.Normalize(root with { Y = 0 });
            var front = root + outward * ((ThicknessOfLid(rim) * radius / Vector3.Dot(root, outward) + Clear) * inner);
            // The ends are only strips before the lid. Their lower side would be a block where an eye turns away.
            var end = MathF.Max(Ease.SmoothStep((along - 0.75f) / 0.25f), 1 - Ease.SmoothStep((along - 0.25f) / 0.2f));
            return (Vector3.Lerp(root, front, end), front, direction, width);
        }

        static float ClosedHeightAt(float along, float width) =>
            MathF.Min(2 * width, ClosedHeight * Ease.SmoothStep(along / 0.5f) * Ease.SmoothStep((0.97f - along) / 0.35f));

        void Add(Vector3 p, float bare = 0, float fall = 0)
        {
            paint.Add(new(color * Darkness, bare));
            positions.Add(eye + p);
            var beyond = EyeballShape.Unflatten(EyeballShape.Flatten(p) + new Vector2(0, AboveRim));
            roots.Add(new(eye + beyond * Math.Clamp(p.Length(), 1.03f * radius, 1.09f * radius), fall));
        }

        float ThicknessOfLid(Vector2 rim)
        {
            const float Step = 0.01f;
            const float Max = 0.4f;
            var direction = EyeballShape.Unflatten(rim + new Vector2(0, AboveRim));
            var thickness = Max;
            while (thickness > 0 && sdf.Distance(eye + direction * (radius + thickness)) > 0) thickness -= Step;
            return thickness;
        }
    }
}
