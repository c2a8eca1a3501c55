using SkiaSharp;
using Tovix3;

namespace RuruzAdi;

/// <summary>Paints a diagram's drawing and leader lines, without its buttons.</summary>
static class DiagramPainter
{
    const float PenWidth = 2.1f;   // canvas units

    /// <summary>Paints around the origin of a transparent canvas whose units are canvas units.</summary>
    public static void Paint(SKCanvas canvas, Diagram diagram)
    {
        canvas.Scale(diagram.Side == BodySide.Left ? -diagram.Scale : diagram.Scale, diagram.Scale);
        canvas.Translate(-diagram.Centre.X, -diagram.Centre.Y);
        var penWidth = PenWidth / diagram.Scale;
        using var skin = SkinOf(diagram);
        diagram.Drawing.Paint(canvas, skin, penWidth, diagram.Softness);
        if (diagram.FadeIn is var (invisibleAbove, opaqueBelow)) Fade(canvas, opaqueBelow, invisibleAbove);
        if (diagram.FadeOut is var (opaqueAbove, invisibleBelow)) Fade(canvas, opaqueAbove, invisibleBelow);
        foreach (var spot in diagram.Spots) PaintLeader(canvas, spot, penWidth);
    }

    static SKShader SkinOf(Diagram diagram)
    {
        if (diagram.Side != BodySide.Middle) return SKShader.CreateColor(diagram.Side.Skin());
        // The figure faces the viewer, so its right side is on the left.
        var blend = 9 * diagram.Softness;
        SKColor[] colors = [BodySide.Right.Skin(), BodySide.Middle.Skin(), BodySide.Left.Skin()];
        return SKShader.CreateLinearGradient(new(-blend, 0), new(blend, 0), colors, SKShaderTileMode.Clamp);
    }

    static void Fade(SKCanvas canvas, float opaqueY, float invisibleY)
    {
        SKColor[] alphas = [SKColors.Black, SKColors.Transparent];
        using var ramp = SKShader.CreateLinearGradient(new(0, opaqueY), new(0, invisibleY), alphas, SKShaderTileMode.Clamp);
        using var mask = new SKPaint { Shader = ramp, BlendMode = SKBlendMode.DstIn };
        canvas.DrawPaint(mask);
    }

    static void PaintLeader(SKCanvas canvas, Spot spot, float penWidth)
    {
        if (spot.Target is not { } target) return;
        using var paint = new SKPaint { IsAntialias = true };
        // The dark underlay keeps the line visible where it crosses the skin.
        foreach (var (color, width) in new[] { (new SKColorF(0, 0, 0, 0.3f), 1.5f), (spot.Side.Accent().ToSkia(), 0.7f) })
        {
            paint.ColorF = color;
            paint.StrokeWidth = width * penWidth;
            canvas.DrawLine(spot.Position.X, spot.Position.Y, target.X, target.Y, paint);
            canvas.DrawCircle(target.X, target.Y, (width + 1) * penWidth, paint);
        }
    }
}
