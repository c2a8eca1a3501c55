using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>Gradient noise, about -1 to 1. The seeds in skies.json were chosen by eye for exactly these numbers.</summary>
static class Noise
{
    const uint PerX = 0x8da6b343, PerY = 0xd8163841, PerZ = 0xcb1ab31f;

    // The eight corners of a cell side by side: x changes from half to half, y from pair to pair, z from one to the next.
    // Properties, which the compiler turns into constants; fields would be asked for their initialisation at every call.
    static Vector256<float> CornerX => Vector256.Create(0f, 0, 0, 0, 1, 1, 1, 1);
    static Vector256<float> CornerY => Vector256.Create(0f, 0, 1, 1, 0, 0, 1, 1);
    static Vector256<float> CornerZ => Vector256.Create(0f, 1, 0, 1, 0, 1, 0, 1);
    static Vector256<uint> HashX => Vector256.Create(0u, 0, 0, 0, PerX, PerX, PerX, PerX);
    static Vector256<uint> HashY => Vector256.Create(0u, 0, PerY, PerY, 0, 0, PerY, PerY);
    static Vector256<uint> HashZ => Vector256.Create(0u, PerZ, 0, PerZ, 0, PerZ, 0, PerZ);

    [MethodImpl(Hot)]
    public static float At(Vector3 p)
    {
        int x = (int)MathF.Floor(p.X), y = (int)MathF.Floor(p.Y), z = (int)MathF.Floor(p.Z);
        float fx = p.X - x, fy = p.Y - y, fz = p.Z - z;
        var hash = Stir((Vector256.Create((uint)x * PerX) + HashX) ^ (Vector256.Create((uint)y * PerY) + HashY) ^ (Vector256.Create((uint)z * PerZ) + HashZ));
        var corners = Along(hash, Vector256.Create(fx) - CornerX, Vector256.Create(fy) - CornerY, Vector256.Create(fz) - CornerZ);

        var overX = corners.GetLower() + (corners.GetUpper() - corners.GetLower()) * Fade(fx);
        var overY = overX.GetLower() + (overX.GetUpper() - overX.GetLower()) * Fade(fy);
        return overY[0] + (overY[1] - overY[0]) * Fade(fz);
    }

    /// <summary>How far the point lies along each corner's gradient, one of the twelve toward a cube's edges.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector256<float> Along(Vector256<uint> hash, Vector256<float> dx, Vector256<float> dy, Vector256<float> dz)
    {
        var h = hash & Vector256.Create(15u);
        var a = Vector256.ConditionalSelect(Vector256.LessThan(h, Vector256.Create(8u)).AsSingle(), dx, dy);
        var xAgain = Vector256.Equals(h & Vector256.Create(13u), Vector256.Create(12u)).AsSingle();
        var b = Vector256.ConditionalSelect(Vector256.LessThan(h, Vector256.Create(4u)).AsSingle(), dy, Vector256.ConditionalSelect(xAgain, dx, dz));
        return (a.AsUInt32() ^ h << 31).AsSingle() + (b.AsUInt32() ^ (h >> 1) << 31).AsSingle();   // the lowest two bits are the signs
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector256<uint> Stir(Vector256<uint> h)
    {
        h = (h ^ h >> 15) * 0x2c1b3c6du;
        h = (h ^ h >> 12) * 0x297a2d39u;
        return h ^ h >> 15;
    }

    /// <summary>Octaves, each half as large and half as strong.</summary>
    [MethodImpl(Hot)]
    public static float Octaves(Vector3 p, int count)
    {
        float sum = 0, strength = 1, total = 0;
        for (var i = 0; i < count; i++)
        {
            sum += At(p) * strength;
            total += strength;
            strength *= 0.5f;
            p = new Vector3(p.Y, p.Z, p.X) * 2.03f + new Vector3(17.3f, 5.1f, 9.7f);   // axes swapped, so that the lattices do not line up
        }
        return 1.6f * sum / total;
    }

    /// <summary>0 to 1, the same for the same pair.</summary>
    public static float Random(int x, int y = 0) => (Stir(Vector256.Create((uint)x * PerX ^ (uint)y * PerY ^ unchecked(77 * PerZ)))[0] >> 8) / 16777216f;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float Fade(float t) => t * t * t * (t * (t * 6 - 15) + 10);
}
