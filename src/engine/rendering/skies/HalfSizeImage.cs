using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>A half-resolution image that is sampled at full-resolution pixel coordinates.</summary>
sealed class HalfSizeImage(int width, int height)
{
    readonly Vector3[] pixels = new Vector3[width * height];

    public Span<Vector3> Row(int y) => pixels.AsSpan(y * width, width);

    /// <summary>Bilinear upscaling by 2. Wraps horizontally and clamps vertically.</summary>
    [MethodImpl(Hot)]
    public Vector3 SampleUpscaled(int x, int y)
    {
        int column = x / 2, nextColumn = (column + (x % 2 * 2 - 1) + width) % width;
        int row = y / 2 * width, nextRow = Math.Clamp(y / 2 + (y % 2 * 2 - 1), 0, height - 1) * width;
        return 0.5625f * pixels[row + column] + 0.1875f * (pixels[row + nextColumn] + pixels[nextRow + column])
            + 0.0625f * pixels[nextRow + nextColumn];
    }
}
