using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// An image in memory: sRGB with straight alpha, bottom row first. HDR images use half floats, or if they are opaque, as skies are, a
/// <see cref="SharedExponent"/>. They extend the sRGB curve above 1.
/// </summary>
public sealed class Pixels
{
    // Twice what a 4K view can show.
    const int MaxDecodedPixels = 4096 * 4096;

    public Pixels(int width, int height, byte[]? rgba = null)
    {
        Width = width;
        Height = height;
        Bytes = rgba ?? new byte[width * height * 4];
        Check(Bytes.Length);
    }

    public Pixels(int width, int height, Half[] rgba)
    {
        Width = width;
        Height = height;
        Halves = rgba;
        Check(rgba.Length);
    }

    /// <param name="opaqueHdr">Colours packed with <see cref="SharedExponent"/>.</param>
    public Pixels(int width, int height, uint[] opaqueHdr)
    {
        Width = width;
        Height = height;
        OpaqueHdr = opaqueHdr;
        Check(opaqueHdr.Length * 4);
    }

    public int Width { get; }
    public int Height { get; }
    /// <summary>How many times larger the file is that this image was decoded from. 1 unless it had to be scaled down.</summary>
    public float Reduction { get; init; } = 1;
    public Format Format => Bytes.Length > 0 ? Format.Byte : Format.Half;

    /// <summary>Four bytes per pixel; empty if the image is HDR.</summary>
    public byte[] Bytes { get; } = [];
    public Half[]? Halves { get; }
    public uint[]? OpaqueHdr { get; }

    void Check(int length)
    {
        if (Width < 1 || Height < 1 || length != Width * Height * 4)
            throw new ArgumentException($"{length} values do not match an image of {Width} x {Height}");
    }

    /// <summary>RGBA from 0 to 1. Only half-float images can exceed 1.</summary>
    public Vector4 this[int x, int y]
    {
        get
        {
            if (OpaqueHdr is { } hdr) return new(SharedExponent.Unpack(hdr[y * Width + x]), 1);
            var i = (y * Width + x) * 4;
            return Halves is { } h
                ? new((float)h[i], (float)h[i + 1], (float)h[i + 2], (float)h[i + 3])
                : new Vector4(Bytes[i], Bytes[i + 1], Bytes[i + 2], Bytes[i + 3]) / 255;
        }
        set
        {
            if (OpaqueHdr is { } hdr)
            {
                hdr[y * Width + x] = SharedExponent.Pack(value.AsVector3());
                return;
            }
            var i = (y * Width + x) * 4;
            if (Halves is { } h)
            {
                h[i] = (Half)value.X;
                h[i + 1] = (Half)value.Y;
                h[i + 2] = (Half)value.Z;
                h[i + 3] = (Half)value.W;
                return;
            }
            value = Vector4.Clamp(value, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
            Bytes[i] = (byte)value.X;
            Bytes[i + 1] = (byte)value.Y;
            Bytes[i + 2] = (byte)value.Z;
            Bytes[i + 3] = (byte)value.W;
        }
    }

    /// <summary>Samples bilinearly, with coordinates from 0 to 1 and clamping at the edges.</summary>
    public Vector4 Sample(float u, float v)
    {
        var (x, y) = (u * Width - 0.5f, v * Height - 0.5f);
        var (left, bottom) = ((int)MathF.Floor(x), (int)MathF.Floor(y));
        var (x0, x1) = (Math.Clamp(left, 0, Width - 1), Math.Clamp(left + 1, 0, Width - 1));
        var (y0, y1) = (Math.Clamp(bottom, 0, Height - 1), Math.Clamp(bottom + 1, 0, Height - 1));
        return Vector4.Lerp(
            Vector4.Lerp(this[x0, y0], this[x1, y0], x - left),
            Vector4.Lerp(this[x0, y1], this[x1, y1], x - left), y - bottom);
    }

    public Pixels Resize(int width, int height)
    {
        var result = Empty(width, height);
        Resampler.Run(this, result);
        return result;
    }

    /// <summary>Returns an image of another size that stores its pixels in the same way.</summary>
    public Pixels Empty(int width, int height) => this switch
    {
        { OpaqueHdr: not null } => new(width, height, new uint[width * height]),
        { Halves: not null } => new(width, height, new Half[width * height * 4]),
        _ => new(width, height),
    };

    /// <summary>Draws another image over this one, stretched to a rectangle. Both must have 8 bits per channel.</summary>
    public unsafe void Draw(Pixels image, Rect place)
    {
        // Skia takes the bottom row for the top one in both images, so nothing has to be flipped.
        using var source = SKImage.FromPixelCopy(Info(image.Width, image.Height), image.Bytes);
        fixed (byte* first = Bytes)
        {
            using var surface = SKSurface.Create(Info(Width, Height), (nint)first);
            var target = SKRect.Create(place.Min.X, place.Min.Y, place.Size.X, place.Size.Y);
            surface.Canvas.DrawImage(source, target, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        }
    }

    /// <summary>Encodes the image as PNG, clamping and rounding to 8 bits.</summary>
    public byte[] ToPng() => Encode(static (map, file) => map.Encode(file, new SKPngEncoderOptions(SKPngEncoderFilterFlags.Up, 1)));

    /// <summary>Encodes the image as JPEG, which drops its alpha.</summary>
    public byte[] ToJpeg() => Encode(static (map, file) => map.Encode(file, new SKJpegEncoderOptions(quality: 90)));

    unsafe byte[] Encode(Func<SKPixmap, Stream, bool> encode)
    {
        var rows = new byte[Width * Height * 4];
        for (var y = 0; y < Height; y++)
        {
            var row = rows.AsSpan((Height - 1 - y) * Width * 4, Width * 4);
            if (Format == Format.Byte)
            {
                Bytes.AsSpan(y * Width * 4, Width * 4).CopyTo(row);
                continue;
            }
            for (var x = 0; x < Width; x++)
            {
                var color = Vector4.Clamp(this[x, y], Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
                for (var channel = 0; channel < 4; channel++) row[x * 4 + channel] = (byte)color[channel];
            }
        }
        fixed (byte* first = rows)
        {
            using var map = new SKPixmap(Info(Width, Height), (nint)first, Width * 4);
            var file = new MemoryStream();   // Skia's own buffer would stay in the C heap of this thread.
            if (!encode(map, file)) throw new InvalidOperationException($"A picture of {Width} x {Height} could not be encoded");
            return file.ToArray();
        }
    }

    /// <summary>
    /// Decodes PNG, JPEG and other common formats and applies the EXIF orientation. A larger picture than asked for, or than the device
    /// draws, is scaled down. Returns null if the data cannot be decoded.
    /// </summary>
    public static Pixels? Decode(byte[] file, int maxSide = RenderTexture.MaxSize, int maxPixels = MaxDecodedPixels) =>
        PictureFile.Decode(file, maxSide, maxPixels);

    internal static SKImageInfo Info(int width, int height) =>
        new(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul, SKColorSpace.CreateSrgb());
}
