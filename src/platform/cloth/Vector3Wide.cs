using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using System.Runtime.Intrinsics.X86;

namespace Tovix.Platform;

/// <summary>Eight vectors by coordinate, so that a processor computes with all of them at a time.</summary>
readonly struct Vector3Wide(Vector256<float> x, Vector256<float> y, Vector256<float> z)
{
    public const int Count = 8;

    /// <summary>Where the vectors are in an array.</summary>
    [InlineArray(Count)]
    public struct Places
    {
        int first;
    }

    readonly Vector256<float> x = x;
    readonly Vector256<float> y = y;
    readonly Vector256<float> z = z;

    public Vector256<float> LengthSquared => Dot(this, this);

    public static Vector3Wide operator +(in Vector3Wide a, in Vector3Wide b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3Wide operator -(in Vector3Wide a, in Vector3Wide b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static Vector3Wide operator *(in Vector3Wide a, Vector256<float> factor) => new(a.x * factor, a.y * factor, a.z * factor);
    public static Vector256<float> Dot(in Vector3Wide a, in Vector3Wide b) => a.x * b.x + a.y * b.y + a.z * b.z;

    /// <summary>Loads vectors of which W does not count.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static unsafe Vector3Wide Load(Vector4* from, in Places at)
    {
        if (!Avx.IsSupported) return LoadEach(from, at);
        var a = Vector256.Create(from[at[0]].AsVector128(), from[at[4]].AsVector128());
        var b = Vector256.Create(from[at[1]].AsVector128(), from[at[5]].AsVector128());
        var c = Vector256.Create(from[at[2]].AsVector128(), from[at[6]].AsVector128());
        var d = Vector256.Create(from[at[3]].AsVector128(), from[at[7]].AsVector128());
        var (ac, bd) = (Avx.UnpackLow(a, c), Avx.UnpackLow(b, d));
        return new(Avx.UnpackLow(ac, bd), Avx.UnpackHigh(ac, bd), Avx.UnpackLow(Avx.UnpackHigh(a, c), Avx.UnpackHigh(b, d)));
    }

    /// <summary>Stores the vectors with 0 as W.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public unsafe void Store(Vector4* to, in Places at)
    {
        if (!Avx.IsSupported)
        {
            for (var i = 0; i < Count; i++) to[at[i]] = new(x[i], y[i], z[i], 0);
            return;
        }
        var (xz, y0) = (Avx.UnpackLow(x, z), Avx.UnpackLow(y, Vector256<float>.Zero));
        Put(Avx.UnpackLow(xz, y0), at[0], at[4]);
        Put(Avx.UnpackHigh(xz, y0), at[1], at[5]);
        (xz, y0) = (Avx.UnpackHigh(x, z), Avx.UnpackHigh(y, Vector256<float>.Zero));
        Put(Avx.UnpackLow(xz, y0), at[2], at[6]);
        Put(Avx.UnpackHigh(xz, y0), at[3], at[7]);

        void Put(Vector256<float> both, int lower, int upper)
        {
            to[lower] = both.GetLower().AsVector4();
            to[upper] = both.GetUpper().AsVector4();
        }
    }

    static unsafe Vector3Wide LoadEach(Vector4* from, in Places at)
    {
        var values = stackalloc float[3 * Count];
        for (var i = 0; i < Count; i++)
        {
            values[i] = from[at[i]].X;
            values[i + Count] = from[at[i]].Y;
            values[i + 2 * Count] = from[at[i]].Z;
        }
        return new(Vector256.Load(values), Vector256.Load(values + Count), Vector256.Load(values + 2 * Count));
    }
}
