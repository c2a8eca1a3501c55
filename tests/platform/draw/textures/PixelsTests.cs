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
        byte[] exif = [0xFF, 0xE1, 0, 34, .. "Exif\0\0II*\0"u8, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, (byte)orientation, 0, 0, 0, 0,
            0, 0, 0];
        var picture = Pixels.Decode([.. jpeg[..2], .. exif, .. jpeg[2..]])!;

        Assert.Equal(orientation > 4 ? (32, 64) : (64, 32), (picture.Width, picture.Height));
        Vector4 Corner(int x, int y) => picture[x == 0 ? 4 : picture.Width - 5, y == 0 ? 4 : picture.Height - 5];
        Assert.True(Vector4.Distance(Corner(redX, redY), red) < 0.1f);
        Assert.True(Vector4.Distance(Corner(greenX, greenY), green) < 0.1f);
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
        var sky = new Pixels(2, 1, [(Half)7, (Half)0.5f, (Half)(-1), Half.One, (Half)0.25f, (Half)0, (Half)0, (Half)0.5f]);
        var file = Pixels.Decode(sky.ToPng())!;
        Assert.Equal([255, 128, 0, 255, 64, 0, 0, 128], file.Bytes);
    }
}
