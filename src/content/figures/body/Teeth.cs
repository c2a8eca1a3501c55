using System.Numerics;

namespace Tovix.Content;

/// <summary>Two rows of teeth and a tongue.</summary>
static class Teeth
{
    const int Sides = 8;

    public static RigidMesh[] Make(RecipeNode recipe, Vector3 face)
    {
        var teeth = recipe.Get("teeth");
        return [Row(teeth, face, lower: false), Row(teeth, face, lower: true), Tongue(teeth, face)];
    }

    /// <summary>A band bent into an arch, with a groove between neighbouring teeth.</summary>
    static RigidMesh Row(RecipeNode teeth, Vector3 face, bool lower)
    {
        var color = teeth.Color("color");
        var gum = teeth.Color("gum");
        var arch = teeth.Point("arch");
        var heights = teeth.Numbers(lower ? "lower" : "upper")!;
        var count = (int)teeth.Number("count");
        var (edge, root) = lower ? (heights[0], heights[1]) : (heights[1], heights[0]);
        var widthScale = lower ? 0.94f : 1;
        var steps = count * 5;
        var end = lower ? 1.2f : 1.85f;   // radians
        var positions = new List<Vector3>();
        var paint = new List<Vector4>();
        for (var i = 0; i <= steps; i++)
        {
            var angle = (2 * i / (float)steps - 1) * end;
            // The rows run back into the dark, and taper off. A blunt end would be a lump in the corner of an open mouth.
            var light = 1 - 0.9f * Ease.SmoothStep((MathF.Abs(angle) - 0.7f) / 0.9f);
            var size = 1 - Ease.SmoothStep((MathF.Abs(angle) - end + 0.7f) / 0.7f);
            var groove = MathF.Pow(MathF.Abs(2 * (i / (float)steps * count % 1) - 1), 6);
            for (var k = 0; k < Sides; k++)
            {
                var (up, outward) = MathF.SinCos(MathF.Tau * (k + 0.5f) / Sides);
                // Makes the cross-section nearly square.
                up = MathF.Sign(up) * MathF.Sqrt(MathF.Abs(up));
                outward = MathF.Sign(outward) * MathF.Sqrt(MathF.Abs(outward));
                var y = (edge + root) / 2 + up * (edge - root) / 2 * (up > 0 ? 1 - 0.12f * groove : 1);
                y = float.Lerp(root, y, size);
                var thickness = size * (outward > 0 ? 0.17f * (1 - 0.45f * groove) : -0.17f);
                positions.Add(face + new Vector3(MathF.Sin(angle) * (arch.X * widthScale + thickness), y,
                    arch.Y + MathF.Cos(angle) * (arch.Z * widthScale + thickness)));
                paint.Add(new((up < -0.5f ? gum : color * (1 - 0.12f * groove)) * light, 0));
            }
        }
        return Band(lower ? "Jaw" : "Head", steps, Sides, [.. positions], [.. paint], outside: lower);
    }

    static RigidMesh Tongue(RecipeNode teeth, Vector3 face)
    {
        const int Rings = 12;
        const int Segments = 16;
        var ellipsoid = teeth.Numbers("tongueEgg")!;
        var color = new Vector4(teeth.Color("tongue"), 0);
        var positions = new List<Vector3>();
        for (var i = 0; i <= Rings; i++)
            for (var k = 0; k < Segments; k++)
            {
                var (radial, deep) = MathF.SinCos(MathF.PI * i / Rings);
                var (up, side) = MathF.SinCos(MathF.Tau * k / Segments);
                var furrow = 0.12f * MathF.Exp(-9 * radial * side * radial * side);
                positions.Add(face + new Vector3(ellipsoid[0] + radial * side * ellipsoid[3],
                    ellipsoid[1] + radial * up * ellipsoid[4] - furrow, ellipsoid[2] + deep * ellipsoid[5]));
            }
        return Band("Jaw", Rings, Segments, [.. positions], [.. positions.Select(_ => color)], outside: true);
    }

    static RigidMesh Band(string bone, int length, int around, Vector3[] positions, Vector4[] paint, bool outside)
    {
        var indices = new List<int>();
        for (var i = 0; i < length; i++)
            for (var k = 0; k < around; k++)
            {
                var a = i * around + k;
                var b = i * around + (k + 1) % around;
                indices.AddRange(outside ? [a, a + around, b, b, a + around, b + around] : [a, b, a + around, b, b + around, a + around]);
            }
        return new(bone)
        {
            Positions = positions,
            Normals = Surfaces.Normals(positions, [.. indices]),
            Indices = [.. indices],
            Paint = paint
        };
    }
}
