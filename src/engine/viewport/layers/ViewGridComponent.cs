/*
 * Draws guides over a view according to a bit mask. SetShowState stores the mask, makes the
 * graphic opaque or transparent, and requests a redraw; Paint then draws the frames and grid whose
 * bits are set. The ruler numbers are separate label nodes, created when the grid is first shown
 * and afterwards only switched on or off.
 */
using System.Numerics;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Composition guides over a view: safe frames, a grid with diagonals, and rulers numbered from the centre.</summary>
public sealed class ViewGridComponent : Graphic
{
    const int gridSize = 16;
    const int InnerFrame = 2;
    const int OuterFrame = 4;
    const int Grid = 8;

    static readonly SKColor minBoxColor = new(130, 130, 130);
    static readonly SKColor maxBoxColor = new(208, 208, 208);
    static readonly SKColor gridColor = new(82, 110, 90);
    /// <summary>
    /// Shared by all painting here: Paint sets the stroke width, and each helper must set its own
    /// colour before drawing.
    /// </summary>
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

    /// <summary>
    /// Matches the initial state 0, for which SetShowState returns early without setting the
    /// colour.
    /// </summary>
    protected override void Created() => Color = default;

    // Adds a label for each row, left of the centre line, and for each column, below it.
    void AddRulers()
    {
        const float CellSize = 1f / gridSize;
        for (var i = 0; i < gridSize; i++)
        {
            // Counts down to the centre and up again: i = 0 gives 8, 7 and 8 both give 1, and 15
            // gives 8.
            var text = (i < gridSize / 2 ? gridSize / 2 - i : i + 1 - gridSize / 2).ToString();
            var anchor = (i + 0.5f) * CellSize;
            // 0.5 - 1/32 = 0.46875 is the middle of the cells beside the centre line.
            AddRuler(text, new(0.5f - CellSize / 2, anchor));
            AddRuler(text, new(anchor, 0.5f - CellSize / 2));
        }
    }

    void AddRuler(string text, Vector2 anchor)
    {
        var node = Node.New("rulerTe").Fix(40, 20);
        node.AnchorMin = anchor;
        node.AnchorMax = anchor;
        node.Pivot = new(0.5f);
        rulers.Add(node.Add<Label>(label =>
        {
            label.Text = text;
            label.Size = 13;
            label.Color = new(1, 1, 1, 0.8f);
        }));
    }

    public override void Paint(SKCanvas canvas, SKRect box)
    {
        var width = Math.Min(box.Width, box.Height) * 0.003f;
        paint.StrokeWidth = width;
        if ((gridDrawType & InnerFrame) != 0) PaintFrame(canvas, box, 0.1f, width, minBoxColor);
        if ((gridDrawType & OuterFrame) != 0) PaintFrame(canvas, box, 0.06f, width, maxBoxColor);
        if ((gridDrawType & Grid) != 0) PaintGrid(canvas, box);
    }

    static void PaintFrame(SKCanvas canvas, SKRect box, float inset, float width, SKColor color)
    {
        paint.Color = color;
        // Negative amounts shrink the box. The extra half stroke puts the line's outer edge
        // exactly at the inset: 10% of a 1000-wide box is 100. The caller's box is unchanged,
        // since SKRect is a struct.
        box.Inflate(-box.Width * inset - width / 2, -box.Height * inset - width / 2);
        canvas.DrawRect(box, paint);
    }

    static void PaintGrid(SKCanvas canvas, SKRect box)
    {
        paint.Color = gridColor;
        // Sixteen cells need seventeen lines, so the last index is included.
        for (var i = 0; i <= gridSize; i++)
        {
            var x = box.Left + box.Width * i / gridSize;
            var y = box.Top + box.Height * i / gridSize;
            canvas.DrawLine(x, box.Top, x, box.Bottom, paint);
            canvas.DrawLine(box.Left, y, box.Right, y, paint);
        }
        canvas.DrawLine(box.Left, box.Top, box.Right, box.Bottom, paint);
        canvas.DrawLine(box.Left, box.Bottom, box.Right, box.Top, paint);
    }
}
