using SkiaSharp;

namespace Tovix.Content;

/// <summary>The tools of a comic artist: pen, screen tone, speed lines and lettering.</summary>
static class Ink
{
    const float TonePitchPx = 10;

    public static SKPaint Fill(SKColor color) => new() { Color = color, IsAntialias = true };

    public static SKPaint Pen(SKColor color, float widthPx) =>
        new() { Color = color, IsAntialias = true, IsStroke = true, StrokeWidth = widthPx, StrokeCap = SKStrokeCap.Round };

    public static SKPath Polygon(params SKPoint[] corners) =>
        SKPath.ParseSvgPathData("M" + string.Join(' ', corners.Select(static corner => $"{corner.X} {corner.Y}")) + "Z");

    /// <summary>The unit vector at that fraction of a full turn, stretched to an ellipse.</summary>
    public static SKPoint OnEllipse(float turns, SKSize radii) =>
        new(MathF.Cos(turns * MathF.Tau) * radii.Width, MathF.Sin(turns * MathF.Tau) * radii.Height);

    public static float Between(this Random random, float low, float high) => float.Lerp(low, high, random.NextSingle());

    /// <summary>Draws a white shape with a black outline.</summary>
    public static void DrawOutlined(this SKCanvas canvas, SKPath shape, float lineWidthPx = 4)
    {
        canvas.DrawPath(shape, Pen(SKColors.Black, 2 * lineWidthPx));
        canvas.DrawPath(shape, Fill(SKColors.White));
    }

    /// <summary>Draws dots on a diagonal grid. <paramref name="coverage"/> gives the inked share of the paper at a point.</summary>
    public static void DrawTone(this SKCanvas canvas, SKRect area, SKColor color, Func<SKPoint, float> coverage)
    {
        using var paint = Fill(color);
        for (var row = 0; row * TonePitchPx / 2 <= area.Height; row++)
            for (var x = area.Left + row % 2 * TonePitchPx / 2; x <= area.Right; x += TonePitchPx)
            {
                var centre = new SKPoint(x, area.Top + row * TonePitchPx / 2);
                var share = coverage(centre);
                if (share > 0.01f) canvas.DrawCircle(centre, TonePitchPx * MathF.Sqrt(share / MathF.Tau), paint);
            }
    }

    /// <summary>Draws tapering lines that point at a centre and end outside an ellipse around it.</summary>
    public static void DrawSpeedLines(this SKCanvas canvas, SKPoint centre, SKSize clearRadii, int count, Random random)
    {
        for (var i = 0; i < count; i++)
        {
            var turns = (i + random.Between(-1, 1)) / count;
            var halfWidthTurns = 0.0003f + 0.0022f * MathF.Pow(random.NextSingle(), 4);
            SKPoint At(float offsetTurns, float distance) =>
                centre + OnEllipse(turns + offsetTurns, new(clearRadii.Width * distance, clearRadii.Height * distance));
            canvas.DrawPath(Polygon(At(0, random.Between(1, 1.6f)), At(-halfWidthTurns, 3), At(halfWidthTurns, 3)), Fill(SKColors.Black));
        }
    }

    /// <summary>Letters vertical columns from right to left, as a block around a centre.</summary>
    public static void DrawColumns(this SKCanvas canvas, SKPoint centre, float sizePx, params string[] columns)
    {
        var face = SKFontManager.Default.MatchCharacter(null, SKFontStyle.Bold, ["zh-Hans"], columns[0][0]) ?? SKTypeface.Default;
        using var font = new SKFont(face, sizePx);
        var firstBaseline = centre.Y - sizePx * (columns.Max(static column => column.Length) / 2f - 0.88f);
        foreach (var (index, column) in columns.Index())
        {
            var x = centre.X + ((columns.Length - 1) / 2f - index) * sizePx * 1.25f;
            foreach (var (row, letter) in column.Index())
                canvas.DrawText(letter.ToString(), x, firstBaseline + row * sizePx, SKTextAlign.Center, font, Fill(SKColors.Black));
        }
    }
}
