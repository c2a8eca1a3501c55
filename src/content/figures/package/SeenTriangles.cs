/*
 * Draws the mesh without perspective from 128 directions and marks each triangle that is nearest
 * to the eye at some pixel. Find sets up the views and runs them in parallel, and Draw fills one
 * depth buffer per view. The views share only the result, where they store nothing but true, so
 * their order doesn't matter.
 */
using System.Numerics;

namespace Tovix.Content;

/// <summary>Finds the triangles of a solid that can be seen from outside, by drawing it from all directions.</summary>
static class SeenTriangles
{
    const int Directions = 128;
    const int SizePx = 320;

    public static bool[] Find(Vector3[] positions, int[] indices)
    {
        var low = positions.Aggregate(Vector3.Min);
        var high = positions.Aggregate(Vector3.Max);
        var center = (low + high) / 2;
        // The diagonal of the bounding box spans the picture, so the mesh fits from any direction.
        // Draw doesn't clip and relies on this. A diagonal of 0.4 gives 800 pixels per unit.
        var scale = SizePx / (high - low).Length();
        var seen = new bool[indices.Length / 3];
        Parallel.For(0, Directions, i =>
        {
            // Spread evenly over the sphere by the golden angle.
            var z = 1 - (2 * i + 1f) / Directions;
            var (sin, cos) = MathF.SinCos(2.39996f * i);
            var toEye = new Vector3(cos * MathF.Sqrt(1 - z * z), sin * MathF.Sqrt(1 - z * z), z);
            // Another axis is used near the vertical, where the cross product with UnitY would
            // shrink towards zero and have no usable direction.
            var right = Vector3.Normalize(Vector3.Cross(MathF.Abs(toEye.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX, toEye));
            var up = Vector3.Cross(toEye, right);
            var drawn = Array.ConvertAll(positions, p => new Vector3(Vector3.Dot(p - center, right) * scale + SizePx / 2f,
                Vector3.Dot(p - center, up) * scale + SizePx / 2f, Vector3.Dot(p - center, toEye)));
            foreach (var triangle in Draw(drawn, indices))
                if (triangle >= 0) seen[triangle] = true;
        });
        return seen;
    }

    /// <summary>Returns the nearest triangle at each pixel, or −1.</summary>
    static int[] Draw(Vector3[] points, int[] indices)
    {
        var nearest = new int[SizePx * SizePx];
        var heights = new float[SizePx * SizePx];
        Array.Fill(nearest, -1);
        Array.Fill(heights, float.MinValue);
        for (var i = 0; i < indices.Length; i += 3)
        {
            var a = points[indices[i]];
            var b = points[indices[i + 1]] - a;
            var c = points[indices[i + 2]] - a;
            // Twice the signed area. The sign cancels out in u and v, so triangles facing away are
            // drawn too.
            var area = b.X * c.Y - b.Y * c.X;
            if (area == 0) continue;
            var low = Vector3.Min(Vector3.Zero, Vector3.Min(b, c)) + a;
            var high = Vector3.Max(Vector3.Zero, Vector3.Max(b, c)) + a;
            for (var y = (int)MathF.Ceiling(low.Y); y <= high.Y; y++)
                for (var x = (int)MathF.Ceiling(low.X); x <= high.X; x++)
                {
                    // With corners (0, 0), (4, 0) and (0, 4), the pixel (1, 2) has u 0.25 and v
                    // 0.5, so it is inside.
                    var u = ((x - a.X) * c.Y - (y - a.Y) * c.X) / area;
                    var v = (b.X * (y - a.Y) - b.Y * (x - a.X)) / area;
                    if (u < 0 || v < 0 || u + v > 1) continue;
                    var height = a.Z + u * b.Z + v * c.Z;
                    // Greater heights are nearer to the eye. At equal height the earlier triangle
                    // stays.
                    if (height <= heights[y * SizePx + x]) continue;
                    heights[y * SizePx + x] = height;
                    nearest[y * SizePx + x] = i / 3;
                }
        }
        return nearest;
    }
}
