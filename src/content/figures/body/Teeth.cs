using System.Numerics;

namespace Tovix.Content;

/// <summary>Two rows of teeth and a tongue.</summary>
static class Teeth
{
    const int Sides = 8;

    // Where a tooth has vertices, from one groove to the next.
    static readonly float[] toothSteps = [0, 0.09f, 0.3f, 0.7f, 0.91f];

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
        var depth = teeth.Color("depth");
        var arch = teeth.Point("arch");
        var row = teeth.Get(lower ? "lower" : "upper");
        var (edge, root) = (row.Number("edge"), row.Number("root"));
        var inset = row.Number("inset", 0);
        var widths = row.Numbers("widths")!;   // from the middle to one side
        var lengths = row.Numbers("lengths")!;
        var steps = 2 * widths.Length * toothSteps.Length;
        var angles = Angles(widths, arch.X - inset, arch.Z - inset);
        var positions = new List<Vector3>();
        var paint = new List<Vector4>();
        for (var i = 0; i <= steps; i++)
        {
            var fromMiddle = Math.Abs(i - steps / 2);
            var (sin, cos) = MathF.SinCos(angles[fromMiddle] * Math.Sign(i - steps / 2));
            var tooth = Math.Min(fromMiddle / toothSteps.Length, widths.Length - 1);
            // The rows run back into the dark, and taper off. A blunt end would be a lump in the corner of an open mouth.
            var back = fromMiddle / (float)(steps / 2);
            var dark = 0.9f * Ease.SmoothStep((fromMiddle / (float)toothSteps.Length - 1.4f) / 3.5f);
            var size = 1 - Ease.SmoothStep((back - 0.75f) / 0.25f);
            var groove = (fromMiddle % toothSteps.Length) switch { 0 => 1, 1 or 4 => 0.3f, _ => 0 };
            var toothEdge = root + (edge - root) * lengths[tooth];
            for (var k = 0; k < Sides; k++)
            {
                var (up, outward) = MathF.SinCos(MathF.Tau * (k + 0.5f) / Sides);
                // Makes the cross-section nearly square.
                up = MathF.Sign(up) * MathF.Sqrt(MathF.Abs(up));
                outward = MathF.Sign(outward) * MathF.Sqrt(MathF.Abs(outward));
                var y = (toothEdge + root) / 2 + up * (toothEdge - root) / 2 * (up > 0 ? 1 - 0.2f * groove : 1);   // up to the edge
                y = float.Lerp(root, y, size);
                var thickness = size * (outward > 0 ? 0.17f * (1 - 0.25f * groove) : -0.17f) - inset;
                positions.Add(face + new Vector3(sin * (arch.X + thickness), y, arch.Y + cos * (arch.Z + thickness)));
                paint.Add(new(Vector3.Lerp(up < -0.5f ? gum : color * (1 - 0.32f * groove), depth, dark), 0));
            }
        }
        return Band(lower ? "Jaw" : "Head", steps, Sides, [.. positions], [.. paint], outside: lower);
    }

    /// <summary>Where each step lies on the ellipse, from the middle to one side.</summary>
    static float[] Angles(float[] widths, float radiusX, float radiusZ)
    {
        const float Step = 0.002f;
        var angles = new List<float>();
        var (angle, length, start) = (0f, 0f, 0f);
        void GoTo(float place)
        {
            while (length < place)
            {
                length += Step * new Vector2(MathF.Cos(angle) * radiusX, MathF.Sin(angle) * radiusZ).Length();
                angle += Step;
            }
            angles.Add(angle);
        }
        foreach (var width in widths)
        {
            foreach (var step in toothSteps) GoTo(start + step * width);
            start += width;
        }
        GoTo(start);
        return [.. angles];
    }

    static RigidMesh Tongue(RecipeNode teeth, Vector3 face)
    {
        const int Rings = 12;
        const int Segments = 16;
        var ellipsoid = teeth.Numbers("tongueEgg")!;
        var color = teeth.Color("tongue");
        var depth = teeth.Color("depth");
        var positions = new List<Vector3>();
        var paint = new List<Vector4>();
        for (var i = 0; i <= Rings; i++)
            for (var k = 0; k < Segments; k++)
            {
                var (radial, deep) = MathF.SinCos(MathF.PI * i / Rings);
                var (up, side) = MathF.SinCos(MathF.Tau * k / Segments);
                var furrow = 0.12f * radial * MathF.Exp(-9 * radial * side * radial * side);
                positions.Add(face + new Vector3(ellipsoid[0] + radial * side * ellipsoid[3],
                    ellipsoid[1] + radial * up * ellipsoid[4] - furrow, ellipsoid[2] + deep * ellipsoid[5]));
                // Darker in the furrow and below, where it meets the floor of the mouth. Its ridge fades into the dark behind it.
                var light = (0.9f + 0.1f * up) * (1 - 1.5f * furrow);
                paint.Add(new(Vector3.Lerp(color * light, depth, 0.8f * Ease.SmoothStep((0.85f - deep) / 0.9f)), 0));
            }
        return Band("Jaw", Rings, Segments, [.. positions], [.. paint], outside: true);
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
