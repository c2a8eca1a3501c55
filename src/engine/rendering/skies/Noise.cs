using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>Gradient noise in the range of about -1 to 1. The seeds in SkyDesigns were tuned for this exact implementation.</summary>
static class Noise
{
    const uint MultiplierX = 0x8da6b343;
    const uint MultiplierY = 0xd8163841;
    const uint MultiplierZ = 0xcb1ab31f;

    // One SIMD lane for each of the eight corners of a cell; the lane index is 4x + 2y + z. These are properties because the JIT folds
    // them into constants, while static fields would need an initialization check on every call.
    static Vector256<float> CornerX => Vector256.Create(0f, 0, 0, 0, 1, 1, 1, 1);
    static Vector256<float> CornerY => Vector256.Create(0f, 0, 1, 1, 0, 0, 1, 1);
    static Vector256<float> CornerZ => Vector256.Create(0f, 1, 0, 1, 0, 1, 0, 1);
    static Vector256<uint> HashX => Vector256.Create(0u, 0, 0, 0, MultiplierX, MultiplierX, MultiplierX, MultiplierX);
    static Vector256<uint> HashY => Vector256.Create(0u, 0, MultiplierY, MultiplierY, 0, 0, MultiplierY, MultiplierY);
    static Vector256<uint> HashZ => Vector256.Create(0u, MultiplierZ, 0, MultiplierZ, 0, MultiplierZ, 0, MultiplierZ);

    [MethodImpl(Hot)]
    public static float At(Vector3 p)
    {
        int x = (int)MathF.Floor(p.X), y = (int)MathF.Floor(p.Y), z = (int)MathF.Floor(p.Z);
        float fx = p.X - x, fy = p.Y - y, fz = p.Z - z;
        var hash = Mix((Vector256.Create((uint)x * MultiplierX) + HashX) ^ (Vector256.Create((uint)y * MultiplierY) + HashY)
            ^ (Vector256.Create((uint)z * MultiplierZ) + HashZ));
        var corners = GradientDot(hash, Vector256.Create(fx) - CornerX, Vector256.Create(fy) - CornerY, Vector256.Create(fz) - CornerZ);

        var overX = corners.GetLower() + (corners.GetUpper() - corners.GetLower()) * Fade(fx);
        var overY = overX.GetLower() + (overX.GetUpper() - overX.GetLower()) * Fade(fy);
        return overY[0] + (overY[1] - overY[0]) * Fade(fz);
    }

    /// <summary>The dot product of the offset with each corner's gradient, which points to one of the twelve edges of a cube.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector256<float> GradientDot(Vector256<uint> hash, Vector256<float> dx, Vector256<float> dy, Vector256<float> dz)
    {
        var h = hash & Vector256.Create(15u);
        var a = Vector256.ConditionalSelect(Vector256.LessThan(h, Vector256.Create(8u)).AsSingle(), dx, dy);
        var useX = Vector256.Equals(h & Vector256.Create(13u), Vector256.Create(12u)).AsSingle();
        var b = Vector256.ConditionalSelect(Vector256.LessThan(h, Vector256.Create(4u)).AsSingle(), dy,
            Vector256.ConditionalSelect(useX, dx, dz));
        return (a.AsUInt32() ^ h << 31).AsSingle() + (b.AsUInt32() ^ (h >> 1) << 31).AsSingle();   // the lowest two bits are the signs
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector256<uint> Mix(Vector256<uint> h)
    {
        h = (h ^ h >> 15) * 0x2c1b3c6du;
        h = (h ^ h >> 12) * 0x297a2d39u;
        return h ^ h >> 15;
    }

    /// <summary>Fractal noise: each octave has twice the frequency and half the amplitude of the previous one.</summary>
    [MethodImpl(Hot)]
    public static float Octaves(Vector3 p, int count)
    {
        float sum = 0, amplitude = 1, total = 0;
        for (var i = 0; i < count; i++)
        {
            sum += At(p) * amplitude;
            total += amplitude;
            amplitude *= 0.5f;
            p = new Vector3(p.Y, p.Z, p.X) * 2.03f + new Vector3(17.3f, 5.1f, 9.7f);   // swap axes so that the lattices do not line up
        }
        return 1.6f * sum / total;
    }

    /// <summary>A deterministic hash of the two numbers, from 0 to 1.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Random(int x, int y = 0) =>
        (Mix(Vector256.Create((uint)x * MultiplierX ^ (uint)y * MultiplierY ^ unchecked(77 * MultiplierZ)))[0] >> 8) / 16777216f;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Fade(float t) => t * t * t * (t * (t * 6 - 15) + 10);
}
