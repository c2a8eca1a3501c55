using System.Numerics;

namespace Tovix.Platform;

/// <summary>Factory methods that add themed controls to a row, column or panel. Sizes are in grid cells.</summary>
public static class Kit
{
    const float TextInset = 4;
    const float TrackHeight = 6;
    const float KnobSize = 26;

    /// <summary>Adds a dark, padded panel that sizes itself to its children.</summary>
    public static RectNode Plate(this RectNode parent, bool column = true) => parent.New("plate").AsPlate(column);

    /// <summary>Turns the node itself into such a panel.</summary>
    public static RectNode AsPlate(this RectNode plate, bool column = true)
    {
        plate.AddImage(Look.Plate, Look.PlateCorner, hitTarget: true);
        plate.Add<Stack>(s =>
        {
            s.Column = column;
            s.Spacing = s.Padding = Grid.Gap;
            s.FitContent = true;
        });
        return plate;
    }

    public static RectNode Row(this RectNode parent, bool column = false)
    {
        var row = parent.New("row");
        row.Add<Stack>(s =>
        {
            s.Column = column;
            s.Spacing = Grid.Gap;
            s.FitContent = true;
        });
        return row;
    }

    /// <summary>Adds a plain rectangle to the node itself. A transparent hit target makes an area clickable.</summary>
    public static Image AddImage(this RectNode node, Vector4 color, float corner = 0, bool hitTarget = false) => node.Add<Image>(image =>
    {
        image.Color = color;
        image.Corner = corner;
        image.HitTarget = hitTarget;
    });

    /// <summary>Adds a label without a background.</summary>
    public static Label Text(this RectNode parent, string text, int cells = 1, float size = Look.TextSize, Align align = Align.Middle) =>
        parent.New(text).Fix(Grid.Wide(cells), Grid.Cell).Add<Label>(l =>
        {
            l.Text = text;
            l.Size = size;
            l.Align = align;
        });

    /// <summary>Adds a captioned background without any behaviour.</summary>
    public static RectNode Cell(this RectNode parent, string text, int cells = 1, int rows = 1)
    {
        var cell = parent.New(text).Fix(Grid.Wide(cells), Grid.Wide(rows));
        cell.AddImage(Look.Dark, Look.Corner, hitTarget: true);
        cell.New("text").Fill(TextInset).Add<Label>(l => l.Text = text);
        return cell;
    }

    public static PushButton Button(this RectNode parent, string text, int cells = 1) => parent.Cell(text, cells).Add<PushButton>();

    /// <summary>Adds a toggle that is highlighted while it is on.</summary>
    public static Toggle Toggle(this RectNode parent, string text, ToggleGroup? group = null, int cells = 1) =>
        parent.Cell(text, cells).Add<Toggle>(t =>
        {
            t.Group = group;
            t.LightsFace = true;
        });

    public static TextInput Field(this RectNode parent, string text, int cells = 1, int rows = 1)
    {
        var cell = parent.Cell(text, cells, rows);
        cell.Get<Image>()!.Color = Look.Black;
        return cell.New("input").Fill(TextInset).Add<TextInput>(t =>
        {
            t.View = cell.Object.Below<Label>(hidden: true);
            t.SetSilently(text);
        });
    }

    public static Slider Slider(this RectNode parent, int cells, float value = 0)
    {
        var node = parent.New("slider").Fix(Grid.Wide(cells), Grid.Cell);
        node.AddImage(Vector4.Zero, hitTarget: true);   // The whole cell is clickable, not just the track.
        // The track is inset by half a knob, so that the knob stays inside the cell at both ends.
        var track = Across(node.New("track"), KnobSize / 2, TrackHeight);
        track.AddImage(Look.Dark, TrackHeight / 2);
        var fill = track.New("fill").Fill();
        fill.AddImage(Look.Lit, TrackHeight / 2);
        var knob = track.New("knob");
        knob.Size = new(KnobSize, KnobSize);
        knob.Add<Image>(i => i.Corner = KnobSize / 2);
        return node.Add<Slider>(s =>
        {
            s.Fill = fill;
            s.Knob = knob;
            s.Value = value;
        });
    }

    public static Switch Switch(this RectNode parent, bool on = false)
    {
        const float Height = 40;
        var node = parent.New("switch").Fix(Grid.Cell, Grid.Cell);
        node.AddImage(Vector4.Zero, hitTarget: true);
        var track = Across(node.New("track"), 2, Height);
        var face = track.AddImage(Look.Dark, Height / 2);
        var knob = track.New("knob");
        knob.Size = new(KnobSize, KnobSize);
        knob.Add<Image>(i => i.Corner = KnobSize / 2);
        return node.Add<Switch>(s =>
        {
            s.Track = face;
            s.Knob = knob;
            s.SetSilently(on);
        });
    }

    public static ProgressBar Progress(this RectNode parent, int cells, float value = 0)
    {
        var node = parent.New("progress").Fix(Grid.Wide(cells), Grid.Cell);
        var track = Across(node.New("track"), 0, TrackHeight);
        track.AddImage(Look.Dark, TrackHeight / 2);
        var fill = track.New("fill").Fill();
        fill.Add<Image>(i => i.Corner = TrackHeight / 2);
        return node.Add<ProgressBar>(p =>
        {
            p.Fill = fill;
            p.Value = value;
        });
    }

    public static Dropdown Dropdown(this RectNode parent, int cells, int value, params string[] options)
    {
        var cell = parent.Cell("dropdown", cells);
        return cell.Add<Dropdown>(d =>
        {
            d.View = cell.Object.Below<Label>(hidden: true);
            d.Options = [.. options];
            d.SetSilently(value);
        });
    }

    /// <summary>Adds a horizontally scrolling row. Add the items to its <see cref="ScrollView.Content"/>.</summary>
    public static ScrollView ScrollRow(this RectNode parent, int cells)
    {
        var view = parent.New("scroll").Fix(Grid.Wide(cells), Grid.Cell);
        view.AddImage(Vector4.Zero, hitTarget: true);   // The gaps between buttons can be dragged, too.
        var content = view.Row().Fix(0, Grid.Cell);
        return view.Add<ScrollView>(s =>
        {
            s.Viewport = view;
            s.Content = content;
            s.Horizontal = true;
        });
    }

    /// <summary>Disables and greys out a control. It stays in place, so the row does not shift.</summary>
    public static void Disable(Control control)
    {
        control.Enabled = false;
        if (control.Face is { } face) face.Color = Look.Black;
        if (control.Object.Below<Label>(hidden: true) is { } label) label.Color = Look.DisabledText;
    }

    /// <summary>Adds the white dot that marks a cell with a submenu.</summary>
    public static Image Dot(RectNode cell)
    {
        const float Size = 9;
        var dot = cell.New("dot");
        dot.AnchorMin = dot.AnchorMax = dot.Pivot = Vector2.One;
        dot.Size = new(Size, Size);
        dot.Anchored = new(-Size, -Size);
        return dot.Add<Image>(i => i.Corner = Size / 2);
    }

    // Stretches the node across its parent's width, centred vertically.
    static RectNode Across(RectNode node, float inset, float height)
    {
        node.AnchorMin = new(0, 0.5f);
        node.AnchorMax = new(1, 0.5f);
        node.InsetLow = new(inset, -height / 2);
        node.InsetHigh = new(-inset, height / 2);
        return node;
    }
}
