using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>
/// Makes a label editable. A click or <see cref="Focus"/> starts editing with all text selected; Enter, Escape, Tab or a press
/// elsewhere ends it. While it is not being edited it handles only clicks, and presses go to its ancestors.
/// </summary>
public sealed class TextInput : Graphic, IControl, IPointerClick, IPointerDown, IDrag
{
    string text = "";
    TextEdit? edit;
    string committed = "";

    // The layout of the text being edited, and how far it is scrolled left to keep the caret visible.
    readonly TextBlock block = new();
    float scrollX;

    public TextInput() => Entered = Focus;

    /// <summary>
    /// Raised whenever the text changes. What is reported while it is typed is undone by the program, anything else by the input itself.
    /// </summary>
    public event Action<string>? Changed;
    /// <summary>
    /// Raised when the user finishes editing, never for changes made by code. Also before somebody else uses the scene, such as a shortcut
    /// that saves it, so that it includes the typed text.
    /// </summary>
    public event Action<string>? Ended;

    /// <summary>The input that keys are meant for, if any. One that vanishes while it is edited keeps them until the next press.</summary>
    internal static TextInput? Focused { get; set; }
    public bool IsEdited => edit != null;
    /// <summary>Starts editing when Tab leads here from another field. If it does not, Tab leads on to the next one.</summary>
    public Action Entered { private get; set; }
    internal object? TypedStep => edit?.TypedStep;

    [Template] public bool Interactable { get; set; } = true;

    /// <summary>The label that displays the text.</summary>
    [Template]
    public Label? View
    {
        get;
        set
        {
            field = value;
            if (value != null && text.Length > 0) value.Text = text;
        }
    }

    /// <summary>Restricts typed and pasted characters. Text assigned by code is not filtered.</summary>
    [Template] public TextContent Content { get; set; }
    /// <summary>The maximum length in characters, or 0 for no limit.</summary>
    [Template] public int Limit { get; set; }

    [Template]
    public string Text
    {
        get => text;
        set { if (Assign(value ?? "")) Guard.Raise(Changed, text); }
    }

    public Image? Face => Object.Above<Image>();

    public void SetSilently(string value) => Assign(value);

    /// <summary>Shows what the text's owner holds now, unless the owner does not know yet what is being typed.</summary>
    public void Follow(string value)
    {
        if ((!IsEdited || Changed != null) && Assign(value)) committed = value;
    }

    public void DropListeners()
    {
        Changed = null;
        Ended = null;
    }

    bool Assign(string value)
    {
        if (text == value) return false;
        text = value;
        if (edit?.Text != value) edit?.Replace(value);
        if (View.Alive()) View.Text = value;
        if (edit != null) ShowCaret();
        return true;
    }

    public void Focus()
    {
        if (IsEdited || !IsOn || !Interactable) return;
        Focused?.EndEdit();
        Focused = this;
        committed = text;
        scrollX = 0;
        edit = new(text) { Content = Content, Limit = Limit };
        if (View.Alive()) View.Editor = this;
        if (Face is { } face) face.FocusRing = true;
        Window.StartTyping(CaretPx());
    }

    /// <summary>Ends editing as if the user had left the field.</summary>
    internal void EndEdit()
    {
        Focused = null;
        if (Drop()) Guard.Raise(Ended, text);
    }

    /// <summary>Passes on what has been typed so far, and editing goes on. Returns false if there is nothing new.</summary>
    internal bool Commit()
    {
        if (edit == null || text == committed) return false;
        edit.EndStep();
        committed = text;
        Guard.Raise(Ended, text);
        return true;
    }

    // Hiding or destroying the input ends editing without raising Ended.
    protected override void TurnedOff()
    {
        Drop();
        base.TurnedOff();
    }

    /// <summary>Ends editing without raising <see cref="Ended"/>.</summary>
    internal bool Drop()
    {
        if (edit == null) return false;
        edit = null;
        Window.StopTyping();
        if (View.Alive()) View.Editor = null;
        if (Face is { } face) face.FocusRing = false;
        return true;
    }

    /// <returns>False for a shortcut that means nothing to the text, such as Ctrl+S.</returns>
    internal bool Take(in InputEvent e)
    {
        var isCtrl = (e.Modifiers & Modifiers.Ctrl) != 0;
        if (edit == null) return !isCtrl;
        var isUsed = true;
        switch (e.Kind)
        {
            case InputKind.Text: edit.Insert(e.Text ?? ""); break;
            case InputKind.Compose: edit.Compose(e.Text ?? "", e.Caret); break;
            case InputKind.KeyDown when edit.Composing.Length == 0:
                isUsed = Press(e.Key, (e.Modifiers & Modifiers.Shift) != 0, isCtrl);
                break;
        }
        if (edit?.Text == text) ShowCaret();
        else if (edit != null) Text = edit.Text;
        return isUsed;
    }

    bool Press(Key key, bool shift, bool ctrl)
    {
        switch (key)
        {
            case Key.Z or Key.Y when ctrl && Window.DropComposition(): break;
            case Key.Enter or Key.KeypadEnter: EndEdit(); break;
            case Key.Escape:
                // A text that was reported while it was typed stays, because undo could not return it.
                if (Content != TextContent.Free || Changed == null) Text = committed;
                EndEdit();
                break;
            case Key.Tab: GoOn(forward: !shift); break;
            case Key.Backspace: edit!.Delete(forward: false, ctrl); break;
            case Key.Delete: edit!.Delete(forward: true, ctrl); break;
            case Key.Left: edit!.Step(forward: false, shift, ctrl); break;
            case Key.Right: edit!.Step(forward: true, shift, ctrl); break;
            case Key.Home or Key.Up: edit!.MoveTo(0, shift); break;
            case Key.End or Key.Down: edit!.MoveTo(int.MaxValue, shift); break;
            case Key.A when ctrl: edit!.SelectAll(); break;
            case Key.C when ctrl && edit!.Selection.Length > 0: Window.Clipboard = edit.Selection; break;
            case Key.X when ctrl && edit!.Selection.Length > 0:
                Window.Clipboard = edit.Selection;
                edit.Delete(forward: true, word: false);
                break;
            case Key.C or Key.X when ctrl: break;   // nothing is selected
            case Key.V when ctrl: edit!.Insert(Window.Clipboard); break;
            case Key.Z when ctrl && Changed == null && (shift ? edit!.Redo() : edit!.Undo()): break;
            case Key.Y when ctrl && edit!.Redo(): break;
            // A number is complete, and the field does not show what undo changes elsewhere. Any other text can go on after the shortcut.
            case >= Key.A and <= Key.Z when ctrl:
                if (Content != TextContent.Free || Changed == null && key is Key.Y or Key.Z) EndEdit();
                else Commit();
                return false;
        }
        return true;
    }

    void GoOn(bool forward)
    {
        var fields = Object.Above<Canvas>()!.Object.AllBelow<TextInput>();
        if (!forward) fields.Reverse();
        var at = fields.IndexOf(this);
        EndEdit();
        foreach (var next in fields[(at + 1)..].Concat(fields[..at]))
        {
            if (!next.Alive()) continue;   // The end of an edit can rebuild its surroundings.
            next.Entered();
            if (!next.IsEdited) continue;
            next.Object.Above<ScrollView>()?.Reveal(next.Node);
            return;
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
        else edit.MoveTo(at, select: (e.Modifiers & Modifiers.Shift) != 0);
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

    // The input paints nothing itself. During editing, its label calls PaintEdit to draw the text, selection and caret.

    internal override bool Blank => true;
    internal override bool Hits(Vector2 pixel) => Node.ContainsPixel(pixel) || View.Alive() && View.IsOn && View.Node.ContainsPixel(pixel);
    public override void Paint(SKCanvas c, SKRect box) { }

    internal void PaintEdit(SKCanvas c, SKRect box, Label label)
    {
        if (edit == null) return;
        var (left, middle) = LayOutEdit(box, label);
        var top = middle - block.Size * 0.56f;
        var bottom = middle + block.Size * 0.56f;
        c.ClipRect(box);
        if (edit.Start != edit.End && edit.Composing.Length == 0) PaintRange(edit.Start, edit.End, top, Look.Violet with { W = 0.55f });
        TextPainter.Paint(c, block, new(left, box.Top, left + block.Width, box.Bottom), label.Align, label.Color);
        if (edit.Composing.Length > 0) PaintRange(edit.Start, edit.Start + edit.Composing.Length, bottom - 1.5f, label.Color);
        var caret = left + OffsetOf(edit.DisplayCaret);
        var pixel = 1 / Brush.ScaleOf(c);
        Brush.Face(c, new(caret - pixel, top, caret + pixel, bottom), 0, Look.Violet);

        void PaintRange(int start, int end, float top, Vector4 color) =>
            Brush.Face(c, new(left + OffsetOf(start), top, left + OffsetOf(end), bottom), 0, color);
    }

    /// <summary>Returns the left edge and the vertical centre of the text, which may begin left of the box.</summary>
    (float Left, float Middle) LayOutEdit(SKRect box, Label label)
    {
        var displayText = edit!.DisplayText.Replace('\n', ' ');   // only code can set a text with several lines
        var (min, max) = label.SizeRange;
        block.Wrap(displayText, max, float.MaxValue);
        if (block.Width > box.Width && min < max)
            block.Wrap(displayText, Math.Max(min, MathF.Floor(max * box.Width / block.Width)), float.MaxValue);
        var (left, middle) = TextPainter.Place(block, 0, box, label.Align);
        if (block.Width <= box.Width)
        {
            scrollX = 0;
            return (left, middle);
        }
        var caret = OffsetOf(edit.DisplayCaret);
        var end = Math.Max(block.Width, caret);   // the block does not count spaces at the end
        scrollX = Math.Max(Math.Min(scrollX, Math.Min(caret, end - box.Width + 2)), Math.Max(0, caret - box.Width + 2));
        return (box.Left - scrollX, middle);
    }

    float OffsetOf(int index) => block.Offset(block.Lines[0], index);

    int IndexAt(Vector2 pixel)
    {
        if (!View.Alive()) return text.Length;
        var node = View.Node;
        var (left, _) = LayOutEdit(new(0, 0, node.Size.X, node.Size.Y), View);
        var distance = node.ToLocal(new(pixel, 0)).X - node.Box.Min.X - left;
        var at = 0;
        while (at < block.Text.Length && distance > block.Advance(at) / 2)
        {
            distance -= block.Advance(at++);
            if (at < block.Text.Length && char.IsLowSurrogate(block.Text[at])) at++;
        }
        return at;
    }

    Rect CaretPx()
    {
        if (!View.Alive()) return Node.WorldBox;
        var node = View.Node;
        var (left, middle) = LayOutEdit(new(0, 0, node.Size.X, node.Size.Y), View);
        var half = block.Size * 0.6f;
        var low = node.Box.Min.X + left + OffsetOf(edit!.DisplayCaret);
        var high = node.Box.Max.Y - middle;
        var a = node.ToWorld(new(low, high - half, 0));
        var b = node.ToWorld(new(low + 1, high + half, 0));
        return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
    }
}
