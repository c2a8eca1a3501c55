using SkiaSharp;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>The whole window, drawn as finely as it can be, as a file.</summary>
static class Pictures
{
    sealed class Photographer : Component
    {
        public IEnumerator<Wait> Steps()
        {
            Window.WantPicture();
            yield return Platform.Wait.Picture;
        }
    }

    static Photographer? photographer;

    public static IEnumerable<Driver.Frame> Take(string path)
    {
        if (!path.EndsWith(".png", StringComparison.OrdinalIgnoreCase)) throw new LineException($"{path}: pictures are PNG files and end in .png");
        photographer ??= new SceneObject("Photographer") { Persistent = true }.Add<Photographer>();
        var taken = photographer.Start(photographer.Steps());
        while (!taken.Ended) yield return Driver.Frame.Passes;
        if (Window.Picture is not { } pixels) throw new LineException("nothing was drawn");
        if (!Files.Write(Path.GetFullPath(path), Encode(pixels))) throw new LineException($"{path} could not be written");
    }

    static byte[] Encode(byte[] pixels)
    {
        var (w, h) = ((int)Screen.Size.X, (int)Screen.Size.Y);
        var row = w * 4;
        using var bitmap = new SKBitmap(new SKImageInfo(w, h, SKColorType.Rgba8888, SKAlphaType.Opaque));
        var to = bitmap.GetPixelSpan();
        for (var y = 0; y < h; y++) pixels.AsSpan((h - 1 - y) * row, row).CopyTo(to[(y * row)..]);
        using var pixmap = bitmap.PeekPixels();
        using var data = pixmap.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Up, 1));
        return data!.ToArray();
    }
}
