using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>A picture of half the size, read at the pixels of the whole one.</summary>
sealed class SoftPicture(int width, int height)
{
    readonly Vector3[] pixels = new Vector3[width * height];

    public Span<Vector3> Row(int y) => pixels.AsSpan(y * width, width);

    /// <summary>Each pixel lies a quarter away from the middle of its large one. Wraps across, ends upward.</summary>
    [MethodImpl(Hot)]
    public Vector3 Between(int x, int y)
    {
        int here = x / 2, beside = (here + (x % 2 * 2 - 1) + width) % width;
        int row = y / 2 * width, next = Math.Clamp(y / 2 + (y % 2 * 2 - 1), 0, height - 1) * width;
        return 0.5625f * pixels[row + here] + 0.1875f * (pixels[row + beside] + pixels[next + here]) + 0.0625f * pixels[next + beside];
    }
}
