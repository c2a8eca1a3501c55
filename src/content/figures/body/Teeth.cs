using System.Numerics;

namespace Tovix.Content;

/// <summary>Two rows of teeth and a tongue.</summary>
static class Teeth
{
    const int Sides = 8;

    public static Piece[] Make(Entry recipe, Vector3 face)
    {
        var teeth = recipe.Get("teeth");
        return [Row(teeth, face, lower: false), Row(teeth, face, lower: true), Tongue(teeth, face)];
    }

    /// <summary>A band bent to an arch, with a groove between any two teeth.</summary>
    static Piece Row(Entry teeth, Vector3 face, bool lower)
    {
        var (color, gum) = (teeth.Color("color"), teeth.Color("gum"));
        var (arch, heights, count) = (teeth.Point("arch"), teeth.Numbers(lower ? "lower" : "upper")!, (int)teeth.Number("count"));
        var (edge, root) = lower ? (heights[0], heights[1]) : (heights[1], heights[0]);
        var (wide, steps) = (lower ? 0.94f : 1, count * 5);
        var (positions, paint) = (new List<Vector3>(), new List<Vector4>());
        for (var i = 0; i <= steps; i++)
        {
            var turn = (i / (float)steps - 0.5f) * 2.9f;
            var groove = MathF.Pow(MathF.Abs(2 * (i / (float)steps * count % 1) - 1), 6);
            for (var k = 0; k < Sides; k++)
            {
                var (up, outward) = MathF.SinCos(MathF.Tau * (k + 0.5f) / Sides);
                (up, outward) = (MathF.Sign(up) * MathF.Sqrt(MathF.Abs(up)), MathF.Sign(outward) * MathF.Sqrt(MathF.Abs(outward)));   // squarish
                var y = (edge + root) / 2 + up * (edge - root) / 2 * (up > 0 ? 1 - 0.12f * groove : 1);
                var thick = outward > 0 ? 0.17f * (1 - 0.45f * groove) : -0.17f;
                positions.Add(face + new Vector3(MathF.Sin(turn) * (arch.X * wide + thick), y, arch.Y + MathF.Cos(turn) * (arch.Z * wide + thick)));
                paint.Add(new(up < -0.5f ? gum : color * (1 - 0.12f * groove), 0));
            }
        }
        return Band(lower ? "Jaw" : "Head", steps, Sides, [.. positions], [.. paint], outside: lower);
    }

    static Piece Tongue(Entry teeth, Vector3 face)
    {
        const int rings = 12, around = 16;
        var (egg, color) = (teeth.Numbers("tongueEgg")!, new Vector4(teeth.Color("tongue"), 0));
        var positions = new List<Vector3>();
        for (var i = 0; i <= rings; i++)
            for (var k = 0; k < around; k++)
            {
                var ((away, deep), (up, side)) = (MathF.SinCos(MathF.PI * i / rings), MathF.SinCos(MathF.Tau * k / around));
                var furrow = 0.12f * MathF.Exp(-9 * away * side * away * side);
                positions.Add(face + new Vector3(egg[0] + away * side * egg[3], egg[1] + away * up * egg[4] - furrow, egg[2] + deep * egg[5]));
            }
        return Band("Jaw", rings, around, [.. positions], [.. positions.Select(_ => color)], outside: true);
    }

    static Piece Band(string bone, int length, int around, Vector3[] positions, Vector4[] paint, bool outside)
    {
        var corners = new List<int>();
        for (var i = 0; i < length; i++)
            for (var k = 0; k < around; k++)
            {
                var (a, b) = (i * around + k, i * around + (k + 1) % around);
                corners.AddRange(outside ? [a, a + around, b, b, a + around, b + around] : [a, b, a + around, b, b + around, a + around]);
            }
        return new(bone) { Positions = positions, Normals = Surfaces.Normals(positions, [.. corners]), Corners = [.. corners], Paint = paint };
    }
}
