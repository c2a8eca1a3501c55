using System.Numerics;

namespace Tovix.Platform;

/// <summary>Controls in the program's look, sized in cells of the grid, as children of a row, a column or a plate.</summary>
public static class Kit
{
    const float TextInset = 4, TrackHeight = 6, KnobSize = 26;

    /// <summary>A dark plate with a gap of padding that takes its size from the rows or columns on it.</summary>
    public static RectNode Plate(this RectNode parent, bool column = true) => parent.New("plate").AsPlate(column);

    /// <summary>Makes the node itself a plate.</summary>
    public static RectNode AsPlate(this RectNode plate, bool column = true)
    {
        plate.Add<Image>(i => { i.Color = Look.Plate; i.Corner = Look.PlateCorner; i.HitTarget = true; });
        plate.Add<Stack>(s => { s.Column = column; s.Spacing = s.Padding = Grid.Gap; s.FitContent = true; });
        return plate;
    }

    public static RectNode Row(this RectNode parent, bool column = false)
    {
        var row = parent.New("row");
        row.Add<Stack>(s => { s.Column = column; s.Spacing = Grid.Gap; s.FitContent = true; });
        return row;
    }

    /// <summary>Text straight on a plate.</summary>
    public static Label Text(this RectNode parent, string text, int cells = 1, float size = Look.TextSize, Align align = Align.Middle) =>
        parent.New(text).Fix(Grid.Wide(cells), Grid.Cell).Add<Label>(l => { l.Text = text; l.Size = size; l.Align = align; });

    /// <summary>A face with text on it, and no control yet.</summary>
    public static RectNode Cell(this RectNode parent, string text, int cells = 1, int rows = 1)
    {
        var cell = parent.New(text).Fix(Grid.Wide(cells), Grid.Wide(rows));
        cell.Add<Image>(i => { i.Color = Look.Dark; i.Corner = Look.Corner; i.HitTarget = true; });
        cell.New("text").Fill(TextInset).Add<Label>(l => l.Text = text);
        return cell;
    }

    public static PushButton Button(this RectNode parent, string text, int cells = 1) => parent.Cell(text, cells).Add<PushButton>();

    /// <summary>Lit while it is on.</summary>
    public static Toggle Toggle(this RectNode parent, string text, ToggleGroup? group = null, int cells = 1)
    {
        var toggle = parent.Cell(text, cells).Add<Toggle>(t => t.Group = group);
        toggle.Changed += on => toggle.Face!.Color = on ? Look.Lit : Look.Dark;
        return toggle;
    }

    public static TextInput Field(this RectNode parent, string text, int cells = 1, int rows = 1)
    {
        var cell = parent.Cell(text, cells, rows);
        cell.Get<Image>()!.Color = Look.Black;
        return cell.New("input").Fill(TextInset).Add<TextInput>(t => { t.View = cell.Object.Below<Label>(hidden: true); t.SetSilently(text); });
    }

    public static Slider Slider(this RectNode parent, int cells, float value = 0)
    {
        var node = parent.New("slider").Fix(Grid.Wide(cells), Grid.Cell);
        node.Add<Image>(i => { i.Color = default; i.HitTarget = true; });   // the whole cell is easy to hit
        // Knob and filled part run on the same stretch, so that the knob's edges stay inside the cell.
        var track = Across(node.New("track"), KnobSize / 2, TrackHeight);
        track.Add<Image>(i => { i.Color = Look.Dark; i.Corner = TrackHeight / 2; });
        var fill = track.New("fill").Fill();
        fill.Add<Image>(i => { i.Color = Look.Lit; i.Corner = TrackHeight / 2; });
        var knob = track.New("knob");
        knob.Size = new(KnobSize, KnobSize);
        knob.Add<Image>(i => i.Corner = KnobSize / 2);
        return node.Add<Slider>(s => { s.Fill = fill; s.Knob = knob; s.Value = value; });
    }

    public static Switch Switch(this RectNode parent, bool on = false)
    {
        const float height = 40;
        var node = parent.New("switch").Fix(Grid.Cell, Grid.Cell);
        node.Add<Image>(i => { i.Color = default; i.HitTarget = true; });
        var track = Across(node.New("track"), 2, height);
        var face = track.Add<Image>(i => { i.Color = Look.Dark; i.Corner = height / 2; });
        var knob = track.New("knob");
        knob.Size = new(KnobSize, KnobSize);
        knob.Add<Image>(i => i.Corner = KnobSize / 2);
        return node.Add<Switch>(s => { s.Track = face; s.Knob = knob; s.SetSilently(on); });
    }

    public static ProgressBar Progress(this RectNode parent, int cells, float value = 0)
    {
        var node = parent.New("progress").Fix(Grid.Wide(cells), Grid.Cell);
        var track = Across(node.New("track"), 0, TrackHeight);
        track.Add<Image>(i => { i.Color = Look.Dark; i.Corner = TrackHeight / 2; });
        var fill = track.New("fill").Fill();
        fill.Add<Image>(i => i.Corner = TrackHeight / 2);
        return node.Add<ProgressBar>(p => { p.Fill = fill; p.Value = value; });
    }

    public static Dropdown Dropdown(this RectNode parent, int cells, int value, params string[] options)
    {
        var cell = parent.Cell("dropdown", cells);
        return cell.Add<Dropdown>(d => { d.View = cell.Object.Below<Label>(hidden: true); d.Options = [.. options]; d.SetSilently(value); });
    }

    /// <summary>A row that scrolls sideways behind a viewport; its content is a row to add to.</summary>
    public static ScrollView ScrollRow(this RectNode parent, int cells)
    {
        var view = parent.New("scroll").Fix(Grid.Wide(cells), Grid.Cell);
        view.Add<Image>(i => { i.Color = default; i.HitTarget = true; });   // drags between the buttons, too
        var content = view.Row().Fix(0, Grid.Cell);
        return view.Add<ScrollView>(s => { s.Viewport = view; s.Content = content; s.Horizontal = true; });
    }

    /// <summary>Greys a control out and switches it off: it recedes, and the row keeps its rhythm.</summary>
    public static void Disable(Control control)
    {
        control.Enabled = false;
        if (control.Face is { } face) face.Color = Look.Black;
        if (control.Object.Below<Label>(hidden: true) is { } label) label.Color = Look.DisabledText;
    }

    /// <summary>The white dot of a cell that opens a row.</summary>
    public static Image Dot(RectNode cell)
    {
        const float size = 9;
        var dot = cell.New("dot");
        dot.AnchorMin = dot.AnchorMax = dot.Pivot = Vector2.One;
        (dot.Size, dot.Anchored) = (new(size, size), new(-size, -size));
        return dot.Add<Image>(i => i.Corner = size / 2);
    }

    // Through the middle of its parent, from side to side.
    static RectNode Across(RectNode node, float inset, float height)
    {
        (node.AnchorMin, node.AnchorMax) = (new(0, 0.5f), new(1, 0.5f));
        (node.InsetLow, node.InsetHigh) = (new(inset, -height / 2), new(-inset, height / 2));
        return node;
    }
}
