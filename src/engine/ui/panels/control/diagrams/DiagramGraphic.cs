using SkiaSharp;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows a diagram in the middle of its node.</summary>
sealed class DiagramGraphic : Graphic
{
    // The blurred shading is too slow to repeat whenever a button above it changes. Stale when the diagram or the pixel size changes.
    SKImage? raster;

    public Diagram? Diagram
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            DropRaster();
            Redraw();
        }
    }

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Diagram == null) return;
        var pixels = SKRectI.Round(c.TotalMatrix.MapRect(box));
        if (pixels.Width <= 0 || pixels.Height <= 0) return;
        if (raster?.Width != pixels.Width || raster.Height != pixels.Height)
        {
            DropRaster();
            using var surface = SKSurface.Create(new SKImageInfo(pixels.Width, pixels.Height));
            surface.Canvas.Translate(pixels.Width / 2f, pixels.Height / 2f);
            surface.Canvas.Scale(pixels.Height / box.Height);
            DiagramPainter.Paint(surface.Canvas, Diagram);
            raster = surface.Snapshot();
        }
        c.DrawImage(raster, box, SKSamplingOptions.Default);
    }

    protected override void Destroyed() => DropRaster();

    void DropRaster()
    {
        raster?.Dispose();
        raster = null;
    }
}
