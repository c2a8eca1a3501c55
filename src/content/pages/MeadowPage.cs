/*
 * Composes a single full-page panel whose layers are stacked from the sky up to a glow of
 * sunlight. Build registers the painters, and PaintPictures later runs each on its own canvas, so
 * they may not depend on each other's drawing. The sky and the sunlight share the sun's position,
 * which keeps the glow centred on the disc.
 */
using SkiaSharp;
using static Tovix.Content.Ink;

namespace Tovix.Content;

/// <summary>An illustration: sky and hills behind the 3D image, grass and sunlight in front of it.</summary>
static class MeadowPage
{
    const int Width = 1600;
    const int Height = 1000;

    static readonly SKPoint sun = new(1230, 380);

    public static PageBuilder Build()
    {
        var page = new PageBuilder(Width, Height);
        page.AddPanel(page.Corners,
            page.Layer("sky", PaintSky),
            page.Layer("hills", PaintHills),
            PageBuilder.Render,
            page.Layer("grass", PaintGrass),
            page.Layer("sunlight", PaintSunlight, PageBuilder.Overlay));
        return page;
    }

    static void PaintSky(SKCanvas canvas)
    {
        SKColor[] colors = [new(0xff6fa3d6), new(0xffc9d9e6), new(0xffffdcae)];
        canvas.DrawPaint(new() { Shader = SKShader.CreateLinearGradient(default, new(0, 560), colors, SKShaderTileMode.Clamp) });
        canvas.DrawCircle(sun, 64, Fill(new(0xfffff8e0)));
    }

    static void PaintHills(SKCanvas canvas)
    {
        SKColor[] farToNear = [new(0xffa9b8cc), new(0xff8fb0a8), new(0xff86ad78), new(0xff9dbd68)];
        foreach (var (index, color) in farToNear.Index())
        {
            float Wave(int x) => MathF.Sin(x / 168f + index * 2) + MathF.Sin(x / 72f + index) / 3;
            // Each nearer ridge lies 62 pixels lower and is flatter, and covers the one before.
            // The extra point at x = Width takes the ridge to the right edge before the outline
            // closes along the bottom.
            var ridge = Enumerable.Range(0, Width + 1).Select(x => new SKPoint(x, 470 + index * 62 + (46 - index * 10) * Wave(x)));
            canvas.DrawPath(Polygon([.. ridge, new(Width, Height), new(0, Height)]), Fill(color));
        }
    }

    static void PaintGrass(SKCanvas canvas)
    {
        var random = new Random(1);
        for (var i = 0; i < 900; i++)
        {
            var x = random.Between(0, Width);
            // Blades may grow up to 160 pixels taller towards the sides, which keeps the middle
            // low in front of the 3D image.
            var height = random.Between(50, 130) + MathF.Abs(x - Width / 2) * random.Between(0, 0.2f);
            var lean = random.Between(-30, 50);
            // The first curve rises to the tip at x + lean; the second returns to x + 12, so each
            // blade is 12 pixels wide at its foot.
            var blade = SKPath.ParseSvgPathData(
                $"M{x} {Height}q0 {-height / 2} {lean} {-height}q{-lean * 0.7f} {height / 2} {12 - lean} {height}Z");
            canvas.DrawPath(blade, Fill(SKColor.FromHsl(random.Between(85, 115), 38, random.Between(24, 44))));
            if (i % 24 == 0) canvas.DrawCircle(x + lean, Height - height, 8, Fill(new(0xfffff3c4)));
        }
    }

    static void PaintSunlight(SKCanvas canvas) => canvas.DrawPaint(new()
    {
        Shader = SKShader.CreateRadialGradient(sun, 900, [new SKColor(0x80ffc878), new SKColor(0x00ffc878)], SKShaderTileMode.Clamp),
    });
}
