/*
 * Multiplies and transposes matrices whose row counts follow from the span lengths and a width.
 * Multiply cuts the second factor into panels two vectors wide and packs each one into a buffer.
 * MultiplyPanel then combines that panel with four rows of the first factor, and Store writes the
 * finished sums.
 */
using System.Numerics;
using static System.Runtime.InteropServices.MemoryMarshal;

namespace Tovix.Lifter;

/// <summary>Matrices in row-major order.</summary>
static class Matrix
{
    // Each row of the second factor is loaded once for this many rows of the first one.
    const int RowsAtOnce = 4;

    /// <summary>Overwrites the product. It needs at least four rows, and its width must be a multiple of two vectors.</summary>
    public static void Multiply(ReadOnlySpan<float> a, ReadOnlySpan<float> b, Span<float> product, int width)
    {
        // The second factor has inner rows of width columns, and the first has rows of inner
        // columns. The divisions must come out even.
        var inner = b.Length / width;
        var rows = a.Length / inner;
        var panelWidth = 2 * Vector<float>.Count;
        Span<Vector<float>> panel = new Vector<float>[inner * 2];
        for (var column = 0; column < width; column += panelWidth)
        {
            // Row k of the panel becomes vectors 2k and 2k + 1, so the inner loop reads memory in
            // sequence instead of jumping by a whole row.
            for (var k = 0; k < inner; k++) b.Slice(k * width + column, panelWidth).CopyTo(Cast<Vector<float>, float>(panel[(k * 2)..]));
            // With 10 rows, the blocks start at 0, 4 and 6. Rows 6 and 7 are computed twice, which
            // is harmless because Store overwrites instead of adding. Fewer than four rows would
            // make the start negative.
            for (var row = 0; row < rows; row += RowsAtOnce)
            {
                // The last rows may be computed twice.
                var first = Math.Min(row, rows - RowsAtOnce);
                MultiplyPanel(a[(first * inner)..], panel, product[(first * width + column)..], width);
            }
        }
    }

    public static void Transpose(ReadOnlySpan<float> matrix, Span<float> transposed, int width)
    {
        var rows = matrix.Length / width;
        // In a matrix of 2 rows and 3 columns, the element at row 0, column 2 moves from index 2
        // to 2 * 2 + 0 = 4. The spans must not overlap.
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < width; column++)
                transposed[column * rows + row] = matrix[row * width + column];
    }

    static void MultiplyPanel(ReadOnlySpan<float> a, ReadOnlySpan<Vector<float>> panel, Span<float> product, int width)
    {
        var inner = panel.Length / 2;
        var a0 = a[..inner];
        var a1 = a.Slice(inner, inner);
        var a2 = a.Slice(2 * inner, inner);
        var a3 = a.Slice(3 * inner, inner);
        // The sums stay in local variables until all inner terms are added, so the product is
        // written once per block.
        Vector<float> left0 = default, left1 = default, left2 = default, left3 = default;
        Vector<float> right0 = default, right1 = default, right2 = default, right3 = default;
        for (var k = 0; k < inner; k++)
        {
            var left = panel[2 * k];
            var right = panel[2 * k + 1];
            var factor = new Vector<float>(a0[k]);
            left0 = Vector.FusedMultiplyAdd(left, factor, left0);
            right0 = Vector.FusedMultiplyAdd(right, factor, right0);
            factor = new(a1[k]);
            left1 = Vector.FusedMultiplyAdd(left, factor, left1);
            right1 = Vector.FusedMultiplyAdd(right, factor, right1);
            factor = new(a2[k]);
            left2 = Vector.FusedMultiplyAdd(left, factor, left2);
            right2 = Vector.FusedMultiplyAdd(right, factor, right2);
            factor = new(a3[k]);
            left3 = Vector.FusedMultiplyAdd(left, factor, left3);
            right3 = Vector.FusedMultiplyAdd(right, factor, right3);
        }
        Store(product, left0, right0);
        Store(product[width..], left1, right1);
        Store(product[(2 * width)..], left2, right2);
        Store(product[(3 * width)..], left3, right3);
    }

    static void Store(Span<float> target, Vector<float> left, Vector<float> right)
    {
        left.CopyTo(target);
        right.CopyTo(target[Vector<float>.Count..]);
    }
}
