using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// Makes a label writable. A click or <see cref="Focus"/> starts the edit with all text selected; Enter, Escape or a press
/// elsewhere ends it. Until then it only waits for clicks, and presses belong to what lies round it.
/// </summary>
public sealed class TextInput : Graphic, IControl, IPointerClick, IPointerDown, IDrag
{
    string text = "";
    TextEdit? edit;
    string before = "";

    // The label's text as it is being edited, and how far it is pushed left so that the caret stays in sight.
    readonly TextBlock block = new();
    float pushed;

    public event Action<string>? Changed;
    /// <summary>The user has finished; code never causes it.</summary>
    public event Action<string>? Ended;

    /// <summary>The field that is being typed into.</summary>
    internal static TextInput? Edited { get; private set; }
    internal bool IsEdited => edit != null;

    [Template] public bool Interactable { get; set; } = true;
    /// <summary>Shows the text.</summary>
    [Template] public Label? View { get; set { field = value; if (value != null && text.Length > 0) value.Text = text; } }
    /// <summary>Holds for what is typed and pasted, never for what code assigns.</summary>
    [Template] public TextContent Content { get; set; }
    /// <summary>In characters; 0: none.</summary>
    [Template] public int Limit { get; set; }
    /// <summary>Enter makes a new line, and Ctrl+Enter ends the edit.</summary>
    [Template] public bool Lines { get; set; }

    [Template]
    public string Text
    {
        get => text;
        set { if (Assign(value ?? "")) Listeners.Call(Changed, text); }
    }

    public Image? Face => Object.Above<Image>();

    public void SetSilently(string value) => Assign(value);

    public void DropListeners() => (Changed, Ended) = (null, null);

    bool Assign(string value)
    {
        if (text == value) return false;
        text = value;
        edit?.Replace(value);
        if (View.Alive()) View.Text = value;
        if (edit != null) ShowCaret();
        return true;
    }

    public void Focus()
    {
        if (IsEdited || !IsOn || !Interactable) return;
        Edited?.EndEdit();
        Edited = this;
        before = text;
        pushed = 0;
        edit = new(text) { Content = Content, Limit = Limit, Lines = Lines };
        if (View.Alive()) View.Editor = this;
        if (Face is { } face) face.Ring = true;
        Window.StartTyping(CaretPx());
    }

    /// <summary>As leaving the field does.</summary>
    internal void EndEdit()
    {
        if (Close()) Listeners.Call(Ended, text);
    }

    // Hidden or destroyed: whoever did that knows, so nobody is told.
    protected override void TurnedOff()
    {
        Close();
        base.TurnedOff();
    }

    bool Close()
    {
        if (edit == null) return false;
        edit = null;
        Edited = null;
        Window.StopTyping();
        if (View.Alive()) View.Editor = null;
        if (Face is { } face) face.Ring = false;
        return true;
    }

    internal void Take(in InputEvent e)
    {
        if (edit == null) return;
        switch (e.Kind)
        {
            case InputKind.Text: edit.Insert(e.Text ?? ""); break;
            case InputKind.Compose: edit.Compose(e.Text ?? "", e.Caret); break;
            case InputKind.KeyDown when edit.Composing.Length == 0: Press(e.Key, (e.Modifiers & Modifiers.Shift) != 0, (e.Modifiers & Modifiers.Ctrl) != 0); break;
        }
        if (edit == null) return;
        var typed = edit.Text;
        var changed = typed != text;
        text = typed;
        if (View.Alive()) View.Text = typed;
        ShowCaret();
        if (changed) Listeners.Call(Changed, text);
    }

    void Press(Key key, bool shift, bool ctrl)
    {
        switch (key)
        {
            case Key.Enter when Lines && !ctrl: edit!.Insert("\n"); break;
            case Key.Enter: EndEdit(); break;
            case Key.Escape:
                Text = before;
                EndEdit();
                break;
            case Key.Backspace: edit!.Delete(forward: false); break;
            case Key.Delete: edit!.Delete(forward: true); break;
            case Key.Left: edit!.Step(-1, shift); break;
            case Key.Right: edit!.Step(1, shift); break;
            case Key.Up: MoveLine(-1, shift); break;
            case Key.Down: MoveLine(1, shift); break;
            case Key.Home: edit!.MoveTo(Lines ? LineOf(edit.Caret).Start : 0, shift); break;
            case Key.End: edit!.MoveTo(Lines ? LineOf(edit.Caret).End : int.MaxValue, shift); break;
            case Key.A when ctrl: edit!.SelectAll(); break;
            case Key.C when ctrl && edit!.Selection.Length > 0: Window.Clipboard = edit.Selection; break;
            case Key.X when ctrl && edit!.Selection.Length > 0:
                Window.Clipboard = edit.Selection;
                edit.Delete(forward: true);
                break;
            case Key.V when ctrl: edit!.Insert(Window.Clipboard); break;
        }
    }

    void IPointerClick.PointerClick(PointerEvent e) => Focus();

    void IPointerDown.PointerDown(PointerEvent e)
    {
        if (edit == null) return;
        e.DragAtOnce();
        var at = IndexAt(e.Position);
        if (e.Clicks == 2) edit.SelectWord(at);
        else if (e.Clicks > 2) edit.SelectAll();
        else edit.MoveTo(at, select: false);
        ShowCaret();
    }

    void IDrag.Drag(PointerEvent e)
    {
        edit?.MoveTo(IndexAt(e.Position), select: true);
        ShowCaret();
    }

    void ShowCaret()
    {
        if (View.Alive()) View.Redraw();
        Window.PlaceCaret(CaretPx());
    }

    // Painting. Its own area shows nothing: the label shows the text, with the caret while it is edited.

    internal override bool Blank => true;
    internal override bool Hits(Vector2 pixel) => Node.Holds(pixel) || View.Alive() && View.IsOn && View.Node.Holds(pixel);
    public override void Paint(SKCanvas c, SKRect box) { }

    internal void PaintEdit(SKCanvas c, SKRect box, Label label)
    {
        if (edit == null) return;
        LayEdit(box.Width, box.Height, label);
        c.ClipRect(box);
        if (edit.Start != edit.End && edit.Composing.Length == 0) PaintRange(c, box, label, edit.Start, edit.End, Look.Violet with { W = 0.55f }, whole: true);
        c.Save();
        c.Translate(-pushed, 0);
        TextPainter.Paint(c, block, box, AlignOf(label, box.Width), label.Color);
        c.Restore();
        if (edit.Composing.Length > 0) PaintRange(c, box, label, edit.Start, edit.Start + edit.Composing.Length, label.Color, whole: false);
        var (x, middle) = Spot(box, label, edit.SeenCaret);
        var (half, pixel) = (block.Size * 0.56f, 1 / Brush.ScaleOf(c));
        Brush.Face(c, new(x - pixel, middle - half, x + pixel, middle + half), 0, Look.Violet);
    }

    void PaintRange(SKCanvas c, SKRect box, Label label, int start, int end, Vector4 color, bool whole)
    {
        for (var i = 0; i < block.Lines.Count; i++)
        {
            var line = block.Lines[i];
            var (from, to) = (Math.Max(start, line.Start), Math.Min(end, line.End));
            if (from >= to) continue;
            var (left, middle) = TextPainter.Place(block, i, box, AlignOf(label, box.Width));
            left -= pushed;
            var half = block.Size * 0.56f;
            Brush.Face(c, new(left + block.Offset(line, from), whole ? middle - half : middle + half - 1.5f, left + block.Offset(line, to), middle + half), 0, color);
        }
    }

    void LayEdit(float width, float height, Label label)
    {
        var seen = edit!.Seen;
        if (Lines) { label.LaySeen(block, seen, width, height); pushed = 0; return; }
        var (min, max) = label.BestFit is { } fit ? (fit.Min, fit.Max) : (label.Size, label.Size);
        block.Lay(seen, max, float.MaxValue);
        if (block.Width > width && min < max) block.Lay(seen, Math.Max(min, MathF.Floor(max * width / block.Width)), float.MaxValue);
        if (block.Width <= width) { pushed = 0; return; }
        var caret = block.Offset(block.Lines[0], edit.SeenCaret);
        pushed = Math.Clamp(pushed, Math.Max(0, caret - width + 2), Math.Max(0, Math.Min(caret, block.Width - width + 2)));
    }

    // What is pushed begins at the left edge.
    Align AlignOf(Label label, float width) => !Lines && block.Width > width ? (Align)((int)label.Align / 3 * 3) : label.Align;

    (float X, float Middle) Spot(SKRect box, Label label, int index)
    {
        var at = LineIndex(index);
        var (x, middle) = TextPainter.Place(block, at, box, AlignOf(label, box.Width));
        return (x - pushed + block.Offset(block.Lines[at], index), middle);
    }

    int LineIndex(int index)
    {
        for (var i = block.Lines.Count - 1; i > 0; i--)
            if (index >= block.Lines[i].Start) return i;
        return 0;
    }

    TextBlock.Line LineOf(int index) => block.Lines.Count == 0 ? new(0, text.Length, 0) : block.Lines[LineIndex(index)];

    void MoveLine(int by, bool select)
    {
        if (!Lines || block.Lines.Count == 0) { edit!.MoveTo(by < 0 ? 0 : int.MaxValue, select); return; }
        var at = LineIndex(edit!.Caret);
        var to = at + by;
        if (to < 0 || to >= block.Lines.Count) { edit.MoveTo(to < 0 ? 0 : int.MaxValue, select); return; }
        edit.MoveTo(IndexOn(block.Lines[to], block.Offset(block.Lines[at], edit.Caret)), select);
    }

    int IndexOn(TextBlock.Line line, float way)
    {
        var at = line.Start;
        while (at < line.End && block.Text[at] != '\n' && way > block.Advance(at) / 2)
        {
            way -= block.Advance(at++);
            if (at < line.End && char.IsLowSurrogate(block.Text[at])) at++;
        }
        return at;
    }

    int IndexAt(Vector2 pixel)
    {
        if (!View.Alive() || block.Lines.Count == 0) return text.Length;
        var node = View.Node;
        var local = node.ToLocal(new(pixel, 0));
        var box = new SKRect(0, 0, node.Size.X, node.Size.Y);
        var (x, y) = (local.X - node.Box.Min.X, node.Box.Max.Y - local.Y);
        var (_, first) = TextPainter.Place(block, 0, box, AlignOf(View, box.Width));
        var row = Math.Clamp((int)MathF.Round((y - first) / (block.Size * TextBlock.LineHeight)), 0, block.Lines.Count - 1);
        var (left, _) = TextPainter.Place(block, row, box, AlignOf(View, box.Width));
        return IndexOn(block.Lines[row], x - left + pushed);
    }

    Rect CaretPx()
    {
        if (!View.Alive()) return Node.WorldBox;
        var node = View.Node;
        var box = new SKRect(0, 0, node.Size.X, node.Size.Y);
        LayEdit(box.Width, box.Height, View);
        var (x, middle) = Spot(box, View, edit!.SeenCaret);
        var half = block.Size * 0.6f;
        var (low, high) = (node.Box.Min.X + x, node.Box.Max.Y - middle);
        var (a, b) = (node.ToWorld(new(low, high - half, 0)), node.ToWorld(new(low + 1, high + half, 0)));
        return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
    }
}
