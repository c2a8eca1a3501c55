using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The guides for composing over a view: safe frames, grid with diagonals, and rulers counted from the middle.</summary>
public sealed class ViewGridComponent : Graphic
{
    const int gridSize = 16;
    const int InnerFrame = 2, OuterFrame = 4, Grid = 8;

    static readonly SKColor minBoxColor = new(130, 130, 130), maxBoxColor = new(208, 208, 208), gridColor = new(82, 110, 90);
    static readonly SKPaint paint = new() { IsAntialias = true, IsStroke = true };

    readonly List<Label> rulers = [];

    public int gridDrawType { get; private set; }

    /// <summary>Bit 1: the inner safe frame; bit 2: the outer one; bit 3: grid and rulers.</summary>
    public void SetShowState(int state)
    {
        if (gridDrawType == state) return;
        gridDrawType = state;
        Color = Vector4.One with { W = (state & (InnerFrame | OuterFrame | Grid)) == 0 ? 0 : 1 };
        if ((state & Grid) != 0 && rulers.Count == 0) AddRulers();
        foreach (var label in rulers) label.Object.Active = (state & Grid) != 0;
        Redraw();
    }

    protected override void Created() => Color = default;

    // One for each row, beside the middle, and one for each column, under it.
    void AddRulers()
    {
        const float cell = 1f / gridSize;
        for (var i = 0; i < gridSize; i++)
        {
            var (text, at) = ((i < gridSize / 2 ? gridSize / 2 - i : i + 1 - gridSize / 2).ToString(), (i + 0.5f) * cell);
            AddRuler(text, new(0.5f - cell / 2, at));
            AddRuler(text, new(at, 0.5f - cell / 2));
        }
    }

    void AddRuler(string text, Vector2 at)
    {
        var node = Node.New("rulerTe").Fix(40, 20);
        (node.AnchorMin, node.AnchorMax, node.Pivot) = (at, at, new(0.5f));
        rulers.Add(node.Add<Label>(label => (label.Text, label.Size, label.Color) = (text, 13, new(1, 1, 1, 0.8f))));
    }

    public override void Paint(SKCanvas c, SKRect box)
    {
        var width = Math.Min(box.Width, box.Height) * 0.003f;
        paint.StrokeWidth = width;
        if ((gridDrawType & InnerFrame) != 0) PaintFrame(c, box, 0.1f, width, minBoxColor);
        if ((gridDrawType & OuterFrame) != 0) PaintFrame(c, box, 0.06f, width, maxBoxColor);
        if ((gridDrawType & Grid) != 0) PaintGrid(c, box);
    }

    static void PaintFrame(SKCanvas c, SKRect box, float inset, float width, SKColor color)
    {
        paint.Color = color;
        box.Inflate(-box.Width * inset - width / 2, -box.Height * inset - width / 2);
        c.DrawRect(box, paint);
    }

    static void PaintGrid(SKCanvas c, SKRect box)
    {
        paint.Color = gridColor;
        for (var i = 0; i <= gridSize; i++)
        {
            var (x, y) = (box.Left + box.Width * i / gridSize, box.Top + box.Height * i / gridSize);
            c.DrawLine(x, box.Top, x, box.Bottom, paint);
            c.DrawLine(box.Left, y, box.Right, y, paint);
        }
        c.DrawLine(box.Left, box.Top, box.Right, box.Bottom, paint);
        c.DrawLine(box.Left, box.Bottom, box.Right, box.Top, paint);
    }
}
