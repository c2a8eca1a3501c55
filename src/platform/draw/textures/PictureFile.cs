using System.Runtime.InteropServices;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// Decodes picture files. A few kilobytes can describe gigabytes of pixels, so a picture that is larger than needed is reduced while it
/// is read, and none occupies more than a buffer of fixed size.
/// </summary>
static unsafe class PictureFile
{
    const int MaxFilePixels = 1 << 28;
    const int MaxBufferPixels = 1 << 26;
    const int HugePixels = 1 << 25;

    /// <summary>Returns null if the data cannot be decoded.</summary>
    public static Pixels? Decode(byte[] file, int maxSide, int maxPixels)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec == null) return null;
        var stored = codec.Info.Size;
        if (stored.Width < 1 || stored.Height < 1 || (long)stored.Width * stored.Height > MaxFilePixels) return null;
        if ((long)stored.Width * stored.Height > HugePixels) Loop.Post(CHeap.Trim);   // Once the caller has used the picture.
        var wanted = Fit(stored, maxSide, maxPixels);
        var decoded = SmallestDecodedSize(codec, wanted);
        var picture = (long)decoded.Width * decoded.Height <= MaxBufferPixels ? Read(codec, decoded) : ReadReduced(codec, wanted);
        if (picture == null) return null;
        if (picture.Width > wanted.Width || picture.Height > wanted.Height) picture = picture.Resize(wanted.Width, wanted.Height);
        return ApplyOrientation(picture, codec.EncodedOrigin, (float)stored.Width / picture.Width);
    }

    static SKSizeI Fit(SKSizeI size, int maxSide, int maxPixels)
    {
        var pixels = (double)size.Width * size.Height;
        var scale = Math.Min((double)maxSide / Math.Max(size.Width, size.Height), Math.Sqrt(maxPixels / pixels));
        return scale >= 1 ? size : new(Scaled(size.Width), Scaled(size.Height));

        int Scaled(int side) => Math.Max(1, (int)Math.Round(side * scale));
    }

    /// <summary>JPEG files can be decoded at any eighth of their size, which is also faster. Most others have only one size.</summary>
    static SKSizeI SmallestDecodedSize(SKCodec codec, SKSizeI wanted)
    {
        for (var eighths = 1; eighths < 8; eighths++)
        {
            var size = codec.GetScaledDimensions(eighths / 8f);
            if (size.Width >= wanted.Width && size.Height >= wanted.Height) return size;
        }
        return codec.Info.Size;
    }

    static Pixels? Read(SKCodec codec, SKSizeI size)
    {
        var picture = new Pixels(size.Width, size.Height);
        fixed (byte* first = picture.Bytes)
            return IsUsable(codec.GetPixels(Pixels.Info(size.Width, size.Height), (nint)first)) ? picture : null;
    }

    /// <summary>
    /// Reads a huge picture in strips and averages squares of its pixels. The strips are as large as possible, because the decoder starts
    /// from the top for each of them.
    /// </summary>
    static Pixels? ReadReduced(SKCodec codec, SKSizeI wanted)
    {
        var (width, height) = (codec.Info.Width, codec.Info.Height);
        var side = Math.Max(2, Math.Min(width / wanted.Width, height / wanted.Height));
        var picture = new Pixels(Math.Max(1, width / side), Math.Max(1, height / side));
        var rowsPerStrip = MaxBufferPixels / width / side;
        if (rowsPerStrip == 0) return null;
        var strip = new byte[rowsPerStrip * side * width * 4];
        for (var top = 0; top < picture.Height; top += rowsPerStrip)
        {
            var rows = Math.Min(rowsPerStrip, picture.Height - top);
            Array.Clear(strip);   // a truncated file leaves the rest as it is
            fixed (byte* first = strip)
            {
                var options = new SKCodecOptions(SKRectI.Create(0, top * side, width, rows * side));
                var result = codec.StartIncrementalDecode(Pixels.Info(width, height), (nint)first, width * 4, options);
                if (result != SKCodecResult.Success || !IsUsable(codec.IncrementalDecode(out _))) return null;
            }
            Parallel.For(0, rows, row => AverageRow(strip, width, side, row, picture, top + row));
        }
        return picture;
    }

    static void AverageRow(byte[] strip, int width, int side, int row, Pixels picture, int toRow)
    {
        for (var x = 0; x < picture.Width; x++)
        {
            long red = 0, green = 0, blue = 0, alpha = 0;
            for (var y = 0; y < side; y++)
            {
                var from = strip.AsSpan(((row * side + y) * width + x * side) * 4, side * 4);
                for (var i = 0; i < from.Length; i += 4)
                {
                    var opacity = from[i + 3];
                    red += from[i] * opacity;
                    green += from[i + 1] * opacity;
                    blue += from[i + 2] * opacity;
                    alpha += opacity;
                }
            }
            if (alpha == 0) continue;
            var to = picture.Bytes.AsSpan((toRow * picture.Width + x) * 4, 4);
            to[0] = (byte)(red / alpha);
            to[1] = (byte)(green / alpha);
            to[2] = (byte)(blue / alpha);
            to[3] = (byte)(alpha / (side * side));
        }
    }

    static bool IsUsable(SKCodecResult result) => result is SKCodecResult.Success or SKCodecResult.IncompleteInput;

    /// <summary>Turns a picture that was read from the top upright, with its bottom row first.</summary>
    static Pixels ApplyOrientation(Pixels read, SKEncodedOrigin origin, float reduction)
    {
        var (width, height) = (read.Width, read.Height);
        var from = MemoryMarshal.Cast<byte, int>(read.Bytes.AsSpan());
        if (origin is SKEncodedOrigin.TopLeft or 0)
        {
            FlipRows(from, width);
            return new(width, height, read.Bytes) { Reduction = reduction };
        }
        var transposed = origin >= SKEncodedOrigin.LeftTop;   // the last four orientations swap width and height
        var result = transposed ? new Pixels(height, width) { Reduction = reduction } : new Pixels(width, height) { Reduction = reduction };
        var to = MemoryMarshal.Cast<byte, int>(result.Bytes.AsSpan());
        for (var y = 0; y < result.Height; y++)
        {
            var row = to.Slice((result.Height - 1 - y) * result.Width, result.Width);
            for (var x = 0; x < row.Length; x++)
            {
                var (sx, sy) = origin switch
                {
                    SKEncodedOrigin.TopRight => (width - 1 - x, y),
                    SKEncodedOrigin.BottomRight => (width - 1 - x, height - 1 - y),
                    SKEncodedOrigin.BottomLeft => (x, height - 1 - y),
                    SKEncodedOrigin.LeftTop => (y, x),
                    SKEncodedOrigin.RightTop => (y, height - 1 - x),
                    SKEncodedOrigin.RightBottom => (width - 1 - y, height - 1 - x),
                    _ => (width - 1 - y, x),
                };
                row[x] = from[sy * width + sx];
            }
        }
        return result;
    }

    static void FlipRows(Span<int> pixels, int width)
    {
        var swapped = new int[width];
        for (int top = 0, bottom = pixels.Length - width; top < bottom; top += width, bottom -= width)
        {
            pixels.Slice(top, width).CopyTo(swapped);
            pixels.Slice(bottom, width).CopyTo(pixels[top..]);
            swapped.CopyTo(pixels[bottom..]);
        }
    }
}
