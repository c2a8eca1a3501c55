using SkiaSharp;
using Tovix3;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix.Content;

/// <summary>Builds a layer tree on white paper. Positions are pixels from the upper left, as in Skia; paths are bare file names.</summary>
sealed class PageBuilder
{
    public const int Multiply = 2;
    public const int Overlay = 11;

    readonly List<(string File, Action<SKCanvas> Paint)> pictures = [];
    readonly SKImageInfo size;

    public PageBuilder(int width, int height)
    {
        size = new(width, height);
        Corners = [new(0, height), new(width, height), new(width, 0), new(0, 0)];
        AddPanel(Corners).BgColor = new() { R = 255, G = 255, B = 255, A = 255 };
    }

    public TovixLayer2D Root { get; } = new() { Visible = true };

    /// <summary>The corners of the paper. The third is the upper right one, whose mask values are the size of the page.</summary>
    public SKPoint[] Corners { get; }

    /// <summary>The place of the 3D image among the layers of a panel.</summary>
    public static TovixLayer2D Render => new() { LayerType = LayerType.Render, Visible = true, Opacity = 1 };

    public TovixLayer2D AddPanel(SKPoint[] corners, params TovixLayer2D[] layers)
    {
        var panel = new TovixLayer2D { Shape = ShapeType.Quad, Visible = true, Opacity = 1, Nodes = { layers } };
        foreach (var corner in corners) panel.Mask.Add([corner.X, size.Height - corner.Y]);
        Root.Nodes.Add(panel);
        return panel;
    }

    public TovixLayer2D Layer(string name, Action<SKCanvas> paint, int blendMode = 0)
    {
        pictures.Add((name + ".png", paint));
        return new() { Path = name + ".png", LayerType = LayerType.Normal, BlendMode = blendMode, Visible = true, Opacity = 1 };
    }

    public IEnumerable<(string File, byte[] Png)> PaintPictures() => pictures.AsParallel().Select(picture =>
    {
        using var surface = SKSurface.Create(size);
        picture.Paint(surface.Canvas);
        using var pixels = surface.PeekPixels();
        using var png = pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.None, zLibLevel: 3))!;
        return (picture.File, png.ToArray());
    });
}
