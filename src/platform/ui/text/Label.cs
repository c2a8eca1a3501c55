using SkiaSharp;

namespace Tovix.Platform;

/// <summary>The alignment of text within its box.</summary>
public enum Align { UpperLeft, Upper, UpperRight, Left, Middle, Right, LowerLeft, Lower, LowerRight }

public class Label : Graphic
{
    readonly TextBlock block = new();
    (string, System.Numerics.Vector2, float, (int, int)?) layoutKey;   // The inputs of the cached text layout.

    [Template] public string Text { get; set => SetAndRedraw(ref field, value ?? ""); } = "";
    [Template] public float Size { get; set => SetAndRedraw(ref field, value); } = Look.TextSize;
    /// <summary>If set, the largest whole font size in this range at which the text fits is used instead of <see cref="Size"/>.</summary>
    [Template] public (int Min, int Max)? BestFit { get; set => SetAndRedraw(ref field, value); }
    [Template] public Align Align { get; set => SetAndRedraw(ref field, value); } = Align.Middle;

    internal (float Min, float Max) SizeRange => BestFit is { } fit ? fit : (Size, Size);

    /// <summary>The text input that is currently editing this label, if any.</summary>
    internal TextInput? Editor
    {
        get;
        set
        {
            field = value;
            Redraw();
        }
    }

    internal override bool Blank => base.Blank || Text.Length == 0 && Editor == null;

    /// <summary>Maps the text to what is displayed, for example its translation.</summary>
    public virtual string Shown(string text) => text;

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Editor != null)
        {
            Editor.PaintEdit(c, box, this);
            return;
        }
        // Uses the exact size rather than the snapped box, so that pixel snapping cannot change line breaks.
        var size = Node.Size;
        var wanted = (Shown(Text), size, Size, BestFit);
        if (wanted != layoutKey)
        {
            var (min, max) = SizeRange;
            block.Fit(wanted.Item1, Math.Max(1, min), Math.Max(1, max), size.X, size.Y);
        }
        layoutKey = wanted;
        TextPainter.Paint(c, block, box, Align, Color);
    }
}
