using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Makes the lashes that stand out from the upper eyelids, as one band. From the front it is a line that tapers at both ends. From the
/// side, an eye is hardly seen without it.
/// </summary>
static class Lashes
{
    const int Columns = 24;
    const int Rows = 3;
    const float Darkness = 0.75f;   // Their own shadows would show on a lighter band.
    const float BelowRim = 0.5f;   // In degrees on the eyeball.
    const float AboveRim = 2;   // Surely on the upper lid, whose rim is round.
    const float Clear = 0.09f;   // In centimetres: the least distance of their ends from the skin.
    const float Aside = 0.4f;   // They would hide in the lid's outer half if they pointed straight away from the eye.

    /// <param name="eye">The centre of the right eye.</param>
    public static RigidMesh Make(RecipeNode eyes, Eyelids lids, Vector3 eye, Vector3 color, DistanceField sdf)
    {
        var radius = eyes.Number("radius");
        var length = eyes.Number("lash");
        var positions = new List<Vector3>();
        var roots = new List<Vector3>();
        for (var i = 0; i < Columns; i++)
        {
            var along = i / (Columns - 1f);
            var (rim, width) = lids.LashesAt(along);
            var root = EyeballShape.Unflatten(rim - new Vector2(0, BelowRim)) * radius;
            var direction = Vector3.Normalize(new(root.X * (root.X > 0 ? Aside : 1), 0, root.Z));
            var inner = Ease.SmoothStep((along - 0.14f) / 0.18f);
            var middle = Ease.SmoothStep(1.6f * along) * Ease.SmoothStep(2.2f * (1 - along));
            var beforeLid = (ThicknessOfLid(rim) * radius / Vector3.Dot(root, direction) + Clear) * inner;
            // They rise only in front of the lid, or its lower half would hide them when the eye closes.
            var hairs = direction * (length * middle * inner);
            var front = root + direction * beforeLid + hairs;
            // The ends are only strips before the lid. Their lower side would be a block where an eye turns away.
            var end = MathF.Max(Ease.SmoothStep((along - 0.75f) / 0.25f), 1 - Ease.SmoothStep((along - 0.25f) / 0.2f));
            root = Vector3.Lerp(root, front, end);
            foreach (var p in (ReadOnlySpan<Vector3>)[root, front, front - hairs / 2 + new Vector3(0, width, 0)])
            {
                positions.Add(eye + p);
                var beyond = EyeballShape.Unflatten(EyeballShape.Flatten(p) + new Vector2(0, AboveRim));
                roots.Add(eye + beyond * MathF.Min(p.Length(), 1.09f * radius));
            }
        }
        var indices = Enumerable.Range(0, Rows * (Columns - 1)).Where(static a => a % Rows < Rows - 1)
            .SelectMany(static a => new[] { a, a + 1, a + Rows, a + Rows, a + 1, a + Rows + 1 }).ToArray();
        var mirror = new Vector3(-1, 1, 1);
        return new("Head")
        {
            Positions = [.. positions, .. positions.Select(p => p * mirror)],
            // In the shadow of the lid, they must not shine.
            Normals = [.. Enumerable.Repeat(-Vector3.UnitY, 2 * positions.Count)],
            // They are seen from above and from below.
            Indices = [.. new[] { 0, positions.Count }.SelectMany(first => indices.Concat(indices.Reverse()).Select(i => first + i))],
            Paint = [.. Enumerable.Repeat(new Vector4(color * Darkness, 0), 2 * positions.Count)],
            Roots = [.. roots, .. roots.Select(p => p * mirror)],
        };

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
