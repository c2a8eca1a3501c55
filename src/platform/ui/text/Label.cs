using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Where a text stands in its box.</summary>
public enum Align { UpperLeft, Upper, UpperRight, Left, Middle, Right, LowerLeft, Lower, LowerRight }

public class Label : Graphic
{
    readonly TextBlock block = new();
    (string, System.Numerics.Vector2, float, (int, int)?) laid;   // what the block was made from

    [Template] public string Text { get; set { value ??= ""; if (field != value) { field = value; Redraw(); } } } = "";
    [Template] public float Size { get; set { if (field != value) { field = value; Redraw(); } } } = Look.TextSize;
    /// <summary>The largest whole size between these at which all fits; null: <see cref="Size"/>.</summary>
    [Template] public (int Min, int Max)? BestFit { get; set { if (field != value) { field = value; Redraw(); } } }
    [Template] public Align Align { get; set { if (field != value) { field = value; Redraw(); } } } = Align.Middle;

    /// <summary>Set while the text is being typed.</summary>
    internal TextInput? Editor { get; set { field = value; Redraw(); } }

    internal override bool Blank => base.Blank || Text.Length == 0 && Editor == null;

    /// <summary>What stands for the text on the screen; another language, for instance.</summary>
    public virtual string Shown(string text) => text;

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Editor != null) { Editor.PaintEdit(c, box, this); return; }
        // By the exact size: whole pixels must not change where lines break.
        var size = Node.Size;
        var wanted = (Shown(Text), size, Size, BestFit);
        if (wanted != laid) LaySeen(block, wanted.Item1, size.X, size.Y);
        laid = wanted;
        TextPainter.Paint(c, block, box, Align, Color);
    }

    internal void LaySeen(TextBlock into, string seen, float width, float height)
    {
        var (min, max) = BestFit is { } fit ? (fit.Min, fit.Max) : (Size, Size);
        into.Fit(seen, Math.Max(1, min), Math.Max(1, max), width, height);
    }
}
