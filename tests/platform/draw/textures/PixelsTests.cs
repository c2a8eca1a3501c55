/*
 * Exercises Pixels: decoding JPEG and PNG data, scaling, and encoding to PNG. The tests build
 * their input in memory, with SkiaSharp, with the encoders of Pixels itself or, for huge pictures,
 * byte by byte in HalfWhitePng, so they need no image files. The results are sampled at single
 * pixels through the indexer, whose row 0 is the bottom one.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Numerics;
using SkiaSharp;
using Xunit;

namespace Tovix.Platform.Tests;

public class PixelsTests
{
    static readonly Vector4 red = new(1, 0, 0, 1);
    static readonly Vector4 green = new(0, 1, 0, 1);

    // For each EXIF orientation, where the two top corners of the stored image end up; (0, 0) is the lower left.
    [Theory]
    [InlineData(1, 0, 1, 1, 1)]
    [InlineData(2, 1, 1, 0, 1)]
    [InlineData(3, 1, 0, 0, 0)]
    [InlineData(4, 0, 0, 1, 0)]
    [InlineData(5, 0, 1, 0, 0)]
    [InlineData(6, 1, 1, 1, 0)]
    [InlineData(7, 1, 0, 1, 1)]
    [InlineData(8, 0, 0, 0, 1)]
    public void Decoding_applies_the_EXIF_orientation(int orientation, int redX, int redY, int greenX, int greenY)
    {
        using var stored = new SKBitmap(64, 32);
        stored.Erase(SKColors.Black);
        using (var canvas = new SKCanvas(stored))
        {
            canvas.DrawRect(0, 0, 16, 16, new() { Color = SKColors.Red });
            canvas.DrawRect(48, 0, 16, 16, new() { Color = new(0, 255, 0) });
        }
        var jpeg = stored.Encode(SKEncodedImageFormat.Jpeg, 95).ToArray();
        // An APP1 segment with a little-endian TIFF directory of one entry: tag 0x0112
        // (orientation), type 3 (16-bit), count 1, value. The length 34 counts itself (2), the
        // Exif header (6), the TIFF header (8), the entry count (2), the entry (12) and the empty
        // link to a next directory (4), so it must change with the content.
        byte[] exif = [0xFF, 0xE1, 0, 34, .. "Exif\0\0II*\0"u8, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, (byte)orientation, 0, 0, 0, 0,
            0, 0, 0];
        // The segment has to follow the two-byte start marker, hence the cut at 2.
        var picture = Pixels.Decode([.. jpeg[..2], .. exif, .. jpeg[2..]])!;

        Assert.Equal(orientation > 4 ? (32, 64) : (64, 32), (picture.Width, picture.Height));
        // Samples four pixels in from the edges, well inside the 16-pixel squares, where JPEG
        // smears little of the black around them.
        Vector4 Corner(int x, int y) => picture[x == 0 ? 4 : picture.Width - 5, y == 0 ? 4 : picture.Height - 5];
        Assert.True(Vector4.Distance(Corner(redX, redY), red) < 0.1f);
        Assert.True(Vector4.Distance(Corner(greenX, greenY), green) < 0.1f);
    }

    /// <summary>
    /// Both sides shrink by one factor: 20000 to 16384 is a factor of 1.22, which turns 100 rows
    /// into 81.92, rounded to 82. A picture within the limits keeps its size and has a Reduction of
    /// 1.
    /// </summary>
    [Theory]
    [InlineData(16000, 16000, 4096, 4096)]   // 30 KB describe a gigabyte of pixels
    [InlineData(20000, 100, 16384, 82)]
    [InlineData(3000, 2000, 3000, 2000)]
    public void A_picture_beyond_the_limits_is_scaled_down_while_it_is_read(int width, int height, int decodedWidth, int decodedHeight)
    {
        var picture = Pixels.Decode(HalfWhitePng(width, height))!;
        Assert.Equal((decodedWidth, decodedHeight), (picture.Width, picture.Height));
        Assert.Equal((float)width / decodedWidth, picture.Reduction);
        Assert.Equal((Vector4.One, new(0, 0, 0, 1)), (picture[decodedWidth / 4, decodedHeight * 3 / 4], picture[decodedWidth / 2, 5]));
    }

    [Fact]
    public void A_photograph_is_decoded_at_the_size_that_is_asked_for()
    {
        var photograph = new Pixels(1000, 500);
        // The first half of the bytes is the lower half of the picture. Alpha is filled as well,
        // so that half is transparent in the PNG; only the red channel is compared below.
        for (var i = 0; i < photograph.Bytes.Length; i++) photograph.Bytes[i] = (byte)(i < photograph.Bytes.Length / 2 ? 0 : 255);
        foreach (var file in new[] { photograph.ToPng(), photograph.ToJpeg() })
        {
            var picture = Pixels.Decode(file, maxSide: 300)!;
            Assert.Equal((300, 150), (picture.Width, picture.Height));
            Assert.Equal((0, 1), (picture[150, 5].X, picture[150, 145].X));
        }
    }

    /// <summary>A PNG with one bit per pixel, whose upper half is white.</summary>
    static byte[] HalfWhitePng(int width, int height)
    {
        var size = new byte[8];
        BinaryPrimitives.WriteInt32BigEndian(size, width);
        BinaryPrimitives.WriteInt32BigEndian(size.AsSpan(4), height);
        var rows = new MemoryStream();
        // The stream must be disposed before rows is read, because only then are the last block
        // and the checksum written.
        using (var zip = new ZLibStream(rows, CompressionLevel.Fastest, leaveOpen: true))
        {
            // One filter byte, then the pixels packed eight to a byte and rounded up. The filter
            // byte stays 0 (no filter), since the fill below starts at index 1.
            var row = new byte[1 + (width + 7) / 8];
            for (var y = 0; y < height; y++)
            {
                row.AsSpan(1).Fill((byte)(y < height / 2 ? 255 : 0));
                zip.Write(row);
            }
        }
        return
        [
            0x89, .. "PNG\r\n\u001a\n"u8,
            .. Chunk("IHDR"u8, [.. size, 1, 0, 0, 0, 0]),
            .. Chunk("IDAT"u8, rows.ToArray()),
            .. Chunk("IEND"u8, []),
        ];

        // The length counts the content alone, whereas the checksum covers the kind and the
        // content.
        static byte[] Chunk(ReadOnlySpan<byte> kind, byte[] content)
        {
            var length = new byte[4];
            BinaryPrimitives.WriteInt32BigEndian(length, content.Length);
            byte[] checkedBytes = [.. kind, .. content];
            var checksum = new byte[4];
            BinaryPrimitives.WriteUInt32BigEndian(checksum, Crc(checkedBytes));
            return [.. length, .. checkedBytes, .. checksum];
        }

        // The bitwise CRC-32 that PNG requires: it starts with all bits set, shifts right and
        // inverts the result.
        static uint Crc(byte[] bytes)
        {
            var crc = uint.MaxValue;
            foreach (var value in bytes)
            {
                crc ^= value;
                for (var bit = 0; bit < 8; bit++) crc = crc >> 1 ^ ((crc & 1) == 0 ? 0 : 0xEDB88320);
            }
            return ~crc;
        }
    }

    [Fact]
    public void Invalid_image_data_decodes_to_null()
    {
        Assert.Null(Pixels.Decode([]));
        Assert.Null(Pixels.Decode([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]));
    }

    [Fact]
    public void Downscaling_keeps_thin_lines_and_transparent_pixels_do_not_bleed()
    {
        var picture = new Pixels(64, 64);
        // The left half is opaque black with a white line in column 7; the right half is green
        // with zero alpha. Each output column covers eight input columns, so the line adds 1/8 =
        // 0.125. The sum spans four columns because a filter may spread the line into its
        // neighbors.
        for (var y = 0; y < 64; y++)
            for (var x = 0; x < 64; x++)
                picture[x, y] = x < 32 ? (x == 7 ? Vector4.One : new(0, 0, 0, 1)) : new(0, 1, 0, 0);
        var small = picture.Resize(8, 8);
        Assert.InRange(Enumerable.Range(0, 4).Sum(x => small[x, 4].X), 0.1f, 0.15f);   // an eighth of one output pixel
        Assert.Equal(0, small[4, 4].Y);
        Assert.Equal((64, 16), (picture.Resize(64, 16).Width, picture.Resize(64, 16).Height));
    }

    [Fact]
    public void PNG_encoding_clamps_and_rounds()
    {
        // 7 and -1 are clamped to 255 and 0, while 0.5 * 255 = 127.5 becomes 128 and 0.25 * 255 =
        // 63.75 becomes 64.
        var sky = new Pixels(2, 1, [(Half)7, (Half)0.5f, (Half)(-1), Half.One, (Half)0.25f, (Half)0, (Half)0, (Half)0.5f]);
        var file = Pixels.Decode(sky.ToPng())!;
        Assert.Equal([255, 128, 0, 255, 64, 0, 0, 128], file.Bytes);
    }
}
