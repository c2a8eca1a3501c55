using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// Makes the lashes that stand out from the upper eyelids, as one curved band. From the side, an eye is hardly seen without them.
/// </summary>
static class Lashes
{
    const int Columns = 15;
    const float First = 0.2f;   // Where they begin, from the inner to the outer corner of the eye.
    const float Darkness = 0.75f;   // Their own shadows would show on a lighter band.

    // How far out each row stands, as a part of the length, and how far it has curled up and to the side, in degrees on the eyeball.
    static readonly (float Length, Vector2 Curl)[] rows = [(-0.3f, default), (0.6f, new(1, 0.5f)), (1, new(4, 4))];

    /// <param name="eye">The centre of the right eye.</param>
    public static RigidMesh Make(RecipeNode eyes, Eyelids lids, Vector3 eye, Vector3 color, DistanceField sdf)
    {
        var length = eyes.Number("lash");
        var positions = new List<Vector3>();
        for (var i = 0; i < Columns; i++)
        {
            var outward = i / (Columns - 1f);
            var rim = lids.UpperRim(float.Lerp(First, 1, outward));
            var skin = sdf.Project(eye + EyeballShape.Unflatten(rim) * eyes.Number("radius") * 1.15f, 0.3f, 0.1f, 6);
            var longest = length * Ease.SmoothStep(2.5f * outward) * Ease.SmoothStep(2.5f * (1 - outward));
            foreach (var (share, curl) in rows)
                positions.Add(eye + EyeballShape.Unflatten(rim + curl * outward) * (Vector3.Distance(skin, eye) + longest * share));
        }
        var indices = Enumerable.Range(0, rows.Length * (Columns - 1)).Where(static a => a % rows.Length < rows.Length - 1)
            .SelectMany(static a => new[] { a, a + 1, a + rows.Length, a + rows.Length, a + 1, a + rows.Length + 1 }).ToArray();
        var normals = positions.Select(p => Vector3.Normalize(p - eye)).ToArray();
        var mirror = new Vector3(-1, 1, 1);
        return new("Head")
        {
            Positions = [.. positions, .. positions.Select(p => p * mirror)],
            Normals = [.. normals, .. normals.Select(n => n * mirror)],
            // They are seen from above and from below.
            Indices = [.. new[] { 0, positions.Count }.SelectMany(first => indices.Concat(indices.Reverse()).Select(i => first + i))],
            Paint = [.. Enumerable.Repeat(new Vector4(color * Darkness, 0), 2 * positions.Count)],
            IsOnLids = true,
        };
    }
}
