/*
 * Computes with eight 3D vectors at once by keeping all X, all Y and all Z together. Callers load
 * vectors from memory, combine them with operators in which number i of one value only meets
 * number i of the other, then store the results or sum them up. For vectors that memory holds as
 * Vector4, loading and storing have to regroup the numbers, and both end in a private method that
 * takes eight pointers. Loading can return the fourth number, W, but storing overwrites it with 0.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using System.Runtime.Intrinsics.X86;

namespace Tovix.Platform;

/// <summary>Eight vectors by coordinate, so that a processor computes with all of them at a time.</summary>
readonly struct Vector3Wide(Vector256<float> x, Vector256<float> y, Vector256<float> z)
{
    /// <summary>
    /// As many floats as fit into 256 bits. The loads and stores spell out eight elements, so they
    /// do not follow a change of this number.
    /// </summary>
    public const int Count = 8;

    /// <summary>Where the vectors are in an array, in bytes. A processor would have to compute that from each index.</summary>
    [InlineArray(Count)]
    public struct Places
    {
        /// <summary>
        /// An inline array declares one field, which the runtime repeats Count times. It is reached
        /// by index, as at[0] to at[7].
        /// </summary>
        int first;
    }

    /// <summary>
    /// Vector i is made of element i of x, y and z.
    /// </summary>
    readonly Vector256<float> x = x;
    readonly Vector256<float> y = y;
    readonly Vector256<float> z = z;

    public Vector256<float> LengthSquared => Dot(this, this);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3Wide Create(Vector3 all) => new(Vector256.Create(all.X), Vector256.Create(all.Y), Vector256.Create(all.Z));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3Wide operator +(in Vector3Wide a, in Vector3Wide b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3Wide operator -(in Vector3Wide a, in Vector3Wide b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3Wide operator *(in Vector3Wide a, Vector256<float> factor) => new(a.x * factor, a.y * factor, a.z * factor);
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector3Wide operator *(in Vector3Wide a, float factor) => a * Vector256.Create(factor);
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector256<float> Dot(in Vector3Wide a, in Vector3Wide b) => a.x * b.x + a.y * b.y + a.z * b.z;

    /// <summary>Loads vectors from three lists.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static unsafe Vector3Wide Load(float* x, int stride) =>
        new(Vector256.Load(x), Vector256.Load(x + stride), Vector256.Load(x + 2 * stride));

    /// <summary>Returns the sum of all vectors, with that of other values as W.</summary>
    public Vector4 Sum(Vector256<float> w)
    {
        return new(Sum(x), Sum(y), Sum(z), Sum(w));

        // In the same order on all computers.
        static float Sum(Vector256<float> values)
        {
            // Float sums depend on their order, so it is spelled out. For 1 to 8, the halves add
            // up to 6, 8, 10 and 12, then 14 + 22 gives 36.
            var half = values.GetLower() + values.GetUpper();
            return half[0] + half[1] + (half[2] + half[3]);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static unsafe Vector3Wide Load(Vector4* from, in Places at) => Load(
        Place(from, at[0]), Place(from, at[1]), Place(from, at[2]), Place(from, at[3]),
        Place(from, at[4]), Place(from, at[5]), Place(from, at[6]), Place(from, at[7]), out _);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static unsafe Vector3Wide Load(Vector4* from) => Load(from, out _);

    /// <summary>Loads eight vectors that follow each other.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static unsafe Vector3Wide Load(Vector4* from, out Vector256<float> w) =>
        Load(from, from + 1, from + 2, from + 3, from + 4, from + 5, from + 6, from + 7, out w);

    /// <summary>
    /// The offset counts bytes, not elements: a Vector4 has 16, so the one at index 3 is at 48. The
    /// cast widens it without a sign, so it must not be negative.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static unsafe Vector4* Place(Vector4* first, int bytes) => (Vector4*)((byte*)first + (uint)bytes);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static unsafe Vector3Wide Load(Vector4* a, Vector4* b, Vector4* c, Vector4* d, Vector4* e, Vector4* f, Vector4* g, Vector4* h,
        out Vector256<float> w)
    {
        if (!Avx.IsSupported)
        {
            w = Vector256.Create(a->W, b->W, c->W, d->W, e->W, f->W, g->W, h->W);
            return new(Vector256.Create(a->X, b->X, c->X, d->X, e->X, f->X, g->X, h->X),
                Vector256.Create(a->Y, b->Y, c->Y, d->Y, e->Y, f->Y, g->Y, h->Y),
                Vector256.Create(a->Z, b->Z, c->Z, d->Z, e->Z, f->Z, g->Z, h->Z));
        }
        // Unpacking works within each 128-bit half. So vectors that are four apart share a
        // register, which puts a to d in the lower half of the results and e to h in the upper
        // one.
        var ae = Vector256.Create(a->AsVector128(), e->AsVector128());
        var bf = Vector256.Create(b->AsVector128(), f->AsVector128());
        var cg = Vector256.Create(c->AsVector128(), g->AsVector128());
        var dh = Vector256.Create(d->AsVector128(), h->AsVector128());
        // The lower halves are now aX cX aY cY and bX dX bY dY. Interleaving them once more gives
        // aX bX cX dX, then the same for Y.
        var (evenXy, oddXy) = (Avx.UnpackLow(ae, cg), Avx.UnpackLow(bf, dh));
        var (evenZw, oddZw) = (Avx.UnpackHigh(ae, cg), Avx.UnpackHigh(bf, dh));
        w = Avx.UnpackHigh(evenZw, oddZw);
        return new(Avx.UnpackLow(evenXy, oddXy), Avx.UnpackHigh(evenXy, oddXy), Avx.UnpackLow(evenZw, oddZw));
    }

    /// <summary>
    /// The eight places must differ. Of two vectors with the same place only one remains, and which
    /// one depends on the branch: for 1 and 4, it is 1 with AVX and 4 without.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public unsafe void Store(Vector4* to, in Places at) => Store(
        Place(to, at[0]), Place(to, at[1]), Place(to, at[2]), Place(to, at[3]),
        Place(to, at[4]), Place(to, at[5]), Place(to, at[6]), Place(to, at[7]));

    /// <summary>Stores the vectors one after the other.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public unsafe void Store(Vector4* to) => Store(to, to + 1, to + 2, to + 3, to + 4, to + 5, to + 6, to + 7);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    unsafe void Store(Vector4* a, Vector4* b, Vector4* c, Vector4* d, Vector4* e, Vector4* f, Vector4* g, Vector4* h)
    {
        if (!Avx.IsSupported)
        {
            *a = new(x[0], y[0], z[0], 0);
            *b = new(x[1], y[1], z[1], 0);
            *c = new(x[2], y[2], z[2], 0);
            *d = new(x[3], y[3], z[3], 0);
            *e = new(x[4], y[4], z[4], 0);
            *f = new(x[5], y[5], z[5], 0);
            *g = new(x[6], y[6], z[6], 0);
            *h = new(x[7], y[7], z[7], 0);
            return;
        }
        // The lower halves are x0 z0 x1 z1 and y0 0 y1 0, which interleave to x0 y0 z0 0 and x1 y1
        // z1 0.
        var (xz, y0) = (Avx.UnpackLow(x, z), Avx.UnpackLow(y, Vector256<float>.Zero));
        Put(Avx.UnpackLow(xz, y0), a, e);
        Put(Avx.UnpackHigh(xz, y0), b, f);
        (xz, y0) = (Avx.UnpackHigh(x, z), Avx.UnpackHigh(y, Vector256<float>.Zero));
        Put(Avx.UnpackLow(xz, y0), c, g);
        Put(Avx.UnpackHigh(xz, y0), d, h);

        // The upper half holds the vector four after that in the lower one.
        static void Put(Vector256<float> both, Vector4* lower, Vector4* upper)
        {
            *lower = both.GetLower().AsVector4();
            *upper = both.GetUpper().AsVector4();
        }
    }
}
