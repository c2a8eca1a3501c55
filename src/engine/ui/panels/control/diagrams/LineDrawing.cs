using System.Globalization;
using SkiaSharp;

namespace RuruzAdi;

/// <summary>
/// A shaded pen drawing, described as text. A word names a <see cref="Pen"/> and starts a curve, which runs smoothly through the
/// points "x,y" that follow; "x,y!" is a corner. Y points down, and "#" starts a comment.
/// </summary>
sealed class LineDrawing
{
    const int SamplesPerSpan = 10;

    static readonly SKColor Ink = new(0x26, 0x22, 0x26);

    readonly List<(Pen Pen, SKPoint[] Points)> curves = [];

    /// <summary>The pens up to <see cref="Solid"/> fill a closed curve. The others draw a stroke that tapers at both ends.</summary>
    enum Pen { Outline, Shadow, Light, Tone, White, Solid, Bold, Line, Fine }

    readonly record struct Knot(SKPoint Point, bool IsCorner);

    /// <param name="text">The curves in painting order, beginning with the outline.</param>
    /// <param name="isSymmetric">The text describes one half. A curve that ends at x = 0 continues into its mirror image.</param>
    public LineDrawing(string text, bool isSymmetric)
    {
        foreach (var (pen, knots) in Parse(text))
        {
            var mirrored = knots.ConvertAll(static knot => knot with { Point = new(-knot.Point.X, knot.Point.Y) });
            if (isSymmetric && knots[^1].Point.X != 0) Add(pen, mirrored);
            else if (isSymmetric) knots.AddRange(mirrored.Where(static knot => knot.Point.X != 0).Reverse());
            Add(pen, knots);
        }
    }

    static List<(Pen, List<Knot>)> Parse(string text)
    {
        var result = new List<(Pen, List<Knot> Knots)>();
        foreach (var word in text.Split('\n').SelectMany(static line => line.Split('#')[0].Split(' ', '\r')).Where(static w => w != ""))
        {
            if (word.TrimEnd('!').Split(',') is [var x, var y]) result[^1].Knots.Add(new(new(Number(x), Number(y)), word[^1] == '!'));
            else result.Add((Enum.Parse<Pen>(word, ignoreCase: true), []));
        }
        return result;

        static float Number(string digits) => float.Parse(digits, CultureInfo.InvariantCulture);
    }

    /// <summary>Samples a Hermite spline. Tangents scale with the span, so that unevenly spaced knots cause no loops.</summary>
    void Add(Pen pen, List<Knot> knots)
    {
        var isClosed = pen <= Pen.Solid;
        var points = new List<SKPoint> { knots[0].Point };
        for (var span = 0; span < (isClosed ? knots.Count : knots.Count - 1); span++)
        {
            var from = At(span).Point;
            var chord = At(span + 1).Point - from;
            var leaving = Tangent(span, chord);
            var arriving = Tangent(span + 1, chord);
            for (var i = 1; i <= SamplesPerSpan; i++)
            {
                var t = (float)i / SamplesPerSpan;
                points.Add(from + Scaled(chord, t * t * (3 - 2 * t)) + Scaled(leaving, t * (1 - t) * (1 - t))
                    - Scaled(arriving, t * t * (1 - t)));
            }
        }
        curves.Add((pen, [.. points]));

        Knot At(int i) => knots[isClosed ? (i + knots.Count) % knots.Count : Math.Clamp(i, 0, knots.Count - 1)];

        SKPoint Tangent(int i, SKPoint chord) =>
            At(i).IsCorner ? chord : Scaled(SKPoint.Normalize(At(i + 1).Point - At(i - 1).Point), chord.Length);
    }

    /// <param name="canvas">Transformed to the drawing's coordinates.</param>
    /// <param name="skin">Fills the outline.</param>
    /// <param name="penWidth">The width of an ordinary line, in the drawing's coordinates.</param>
    /// <param name="softness">The blur radius of the shading, in the drawing's coordinates.</param>
    public void Paint(SKCanvas canvas, SKShader skin, float penWidth, float softness)
    {
        using var outline = Polygon(curves[0].Points);
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, softness);
        using var wideBlur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 2.4f * softness);
        using var fill = new SKPaint { IsAntialias = true, Shader = skin };
        using var edge = new SKPaint { IsAntialias = true, IsStroke = true, StrokeJoin = SKStrokeJoin.Round };
        canvas.DrawPath(outline, fill);
        fill.Shader = null;
        canvas.Save();
        canvas.ClipPath(outline, antialias: true);

        // A soft dark rim makes the form look round.
        edge.Color = Ink.WithAlpha(105);
        edge.StrokeWidth = 3 * softness;
        edge.MaskFilter = blur;
        canvas.DrawPath(outline, edge);

        foreach (var (pen, points) in curves.Skip(1))
        {
            var (color, width) = StyleOf(pen);
            fill.Color = color;
            fill.MaskFilter = pen switch { Pen.Shadow => blur, Pen.Light => wideBlur, _ => null };
            using var shape = Polygon(width == 0 ? points : TaperedStroke(points, width * penWidth));
            canvas.DrawPath(shape, fill);
        }
        canvas.Restore();
        edge.Color = Ink;
        edge.StrokeWidth = penWidth * 0.8f;
        edge.MaskFilter = null;
        canvas.DrawPath(outline, edge);
    }

    static (SKColor Color, float Width) StyleOf(Pen pen) => pen switch
    {
        Pen.Shadow => (Ink.WithAlpha(62), 0),
        Pen.Light => (SKColors.White.WithAlpha(80), 0),
        Pen.Tone => (Ink.WithAlpha(60), 0),
        Pen.White => (SKColors.White.WithAlpha(115), 0),
        Pen.Solid => (Ink.WithAlpha(215), 0),
        Pen.Bold => (Ink, 1.7f),
        Pen.Line => (Ink.WithAlpha(205), 1),
        _ => (Ink.WithAlpha(125), 0.8f),
    };

    static SKPoint[] TaperedStroke(SKPoint[] points, float width)
    {
        var border = new SKPoint[2 * points.Length];
        for (var i = 0; i < points.Length; i++)
        {
            var along = SKPoint.Normalize(points[Math.Min(i + 1, points.Length - 1)] - points[Math.Max(i - 1, 0)]);
            var pressure = MathF.Sqrt(MathF.Sin(MathF.PI * (i + 0.5f) / points.Length));
            var across = Scaled(new(-along.Y, along.X), pressure * width / 2);
            border[i] = points[i] + across;
            border[^(i + 1)] = points[i] - across;
        }
        return border;
    }

    static SKPath Polygon(SKPoint[] points)
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly(points, close: true);
        return builder.Detach();
    }

    static SKPoint Scaled(SKPoint vector, float factor) => new(vector.X * factor, vector.Y * factor);
}
