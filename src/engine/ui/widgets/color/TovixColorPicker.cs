/*
 * Builds a colour picker from tapes, sliders and text fields and holds the colour they show. Make
 * creates the controls and hands them to the component; Created then subscribes to them and sets
 * the first colour. Typed values, channel sliders and callers go through Color, which derives hue,
 * saturation and value anew, while the palette and the hue slider supply these themselves. Both
 * routes end in Apply, which stores the state, refreshes the controls and raises onPicker.
 */
using System.Numerics;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>Edits a colour and keeps the palette, hue slider, channel controls and hex code in sync.</summary>
public sealed class TovixColorPicker : Component
{
    const int ByteMax = 255;

    sealed record Channel(TextInput Value, Slider Slider, ColoredTape Tape);

    Vector4 color;
    // Stored separately, because greys have no hue and the knobs must not jump when the colour passes through grey.
    Vector3 hsv;

    ColorField palette = null!;
    ColoredTape paletteHue = null!;
    ColoredTape hues = null!;
    Slider hue = null!;
    Image mainColor = null!;
    Label hexColor = null!;
    /// <summary>
    /// In the order R, G, B, A, so that an index also selects the component of color.
    /// </summary>
    Channel[] channels = [];

    public PushButton closeBtn { get; private set; } = null!;

    /// <summary>Raised after every change, whether by the user or by code.</summary>
    public event Action<Vector4>? onPicker;

    public Vector4 Color
    {
        get => color;
        set
        {
            value = Vector4.Clamp(value, Vector4.Zero, Vector4.One);
            var now = Hsv.Of(value);
            if (now.Z == 0) now.Y = hsv.Y;
            if (now.Y == 0) now.X = hsv.X;
            Apply(value, now);
        }
    }

    /// <summary>
    /// The two arguments must describe the same colour, since nothing here checks them. The event
    /// comes last, so a subscriber that reads Color gets the new value.
    /// </summary>
    void Apply(Vector4 value, Vector3 asHsv)
    {
        color = value;
        hsv = asHsv;
        UpdateControls();
        onPicker?.Invoke(color);
    }

    void UpdateControls()
    {
        // Looks up the pure hue on the slider's own tape. Hue 0 maps to plus half the height and 1
        // to minus half: at height 200, hue 0.25 gives y = 50.
        var pure = hues.GetColor(new Vector2(0, (0.5f - hsv.X) * hues.Node.Size.Y));
        paletteHue.SetColors(Vector4.One, pure);
        palette.Spot = new(hsv.Y, hsv.Z);
        // Silent, because a Changed event here would run the handler from Created, which calls
        // this method again.
        hue.SetSilently(hsv.X);
        mainColor.Color = color;
        hexColor.Text = string.Concat(Enumerable.Range(0, 4).Select(i => ByteOf(i).ToString("X2")));
        for (var i = 0; i < channels.Length; i++)
        {
            channels[i].Value.SetSilently(ByteOf(i).ToString());
            channels[i].Slider.SetSilently(color[i]);
            if (i < 3) channels[i].Tape.SetColors(With(i, 0) with { W = 1 }, With(i, 1) with { W = 1 });
        }
    }

    // Truncates, so 0.5 is 7F. The epsilon keeps a typed value from coming back one lower.
    int ByteOf(int channel) => (int)(color[channel] * ByteMax + 0.001f);

    Vector4 With(int channel, float value)
    {
        var changed = color;
        changed[channel] = value;
        return changed;
    }

    /// <summary>
    /// Typing 300 gives 255 / 255 = 1, and the refresh then writes 255 back into the field.
    /// </summary>
    void OnChannelTyped(int channel, string text)
    {
        int.TryParse(text, out var value);   // An empty field counts as 0.
        Color = With(channel, Math.Clamp(value, 0, ByteMax) / (float)ByteMax);
    }

    /// <summary>
    /// Takes saturation and value from the spot and keeps the hue, rather than converting the
    /// picked colour, which has no hue if it is grey.
    /// </summary>
    void SuckColorByNonius(Vector4 picked) => Apply(picked with { W = color.W }, new(hsv.X, palette.Spot.X, palette.Spot.Y));

    protected override void Created()
    {
        palette.Picked += SuckColorByNonius;
        hue.Changed += value =>
        {
            hsv.X = value;
            // Repaints the palette in the new hue before palette.Color is read below; Apply then
            // refreshes again with the resulting colour.
            UpdateControls();
            Apply(palette.Color with { W = color.W }, hsv);
        };
        for (var i = 0; i < channels.Length; i++)
        {
            // Each handler needs its own copy: a for loop has one shared i, which is 4 when the
            // handlers run.
            var channel = i;
            channels[i].Slider.Changed += value => Color = With(channel, value);
            channels[i].Value.Changed += text => OnChannelTyped(channel, text);
        }
        Color = Vector4.One;
    }

    /// <summary>Builds the picker: a preview on top, the palette and hue slider on the left, and the channels on the right.</summary>
    public static TovixColorPicker Make(RectNode parent)
    {
        const int PaletteCells = 4;
        var node = parent.Row(column: true);
        var head = node.Row();
        var main = head.New("MainColor").Fix(Grid.Wide(5), Grid.Cell).Add<Image>(i => i.Corner = Look.Corner);
        var hex = head.Cell("HexColor", 4);
        hex.Get<Image>()!.Color = Look.Black;
        var close = head.Button("关闭", 2);

        var body = node.Row();
        var area = body.New("ColorPalette").Fix(Grid.Wide(4), Grid.Wide(PaletteCells));
        // UpdateControls recolours this tape to run from white to the current hue; the next one
        // lays a fade to black over it.
        var first = ColoredTape.Make(area, E_DrawDirection.Horizontal, (0, 1), Vector4.One, Vector4.UnitW);
        var darkening = ColoredTape.Make(area, E_DrawDirection.Vertical, (0, 1), Vector4.Zero, Vector4.UnitW);
        var palette = ColorField.Make(area, followsOutside: true, first, darkening);
        var hue = Strip(body, "ColoredTapeSlider", new(1, PaletteCells), SliderDirection.TopToBottom, ColoredTape.Hues);

        var rgba = body.Row(column: true);
        rgba.Object.Name = "RGBA";
        var channels = Array.ConvertAll(["R", "G", "B", "A"], name =>
        {
            var row = rgba.Row();
            row.Object.Name = name;
            row.Text(name);
            // Only A keeps this fade from clear to opaque white; UpdateControls recolours the
            // tapes of R, G and B.
            var (slider, tape) = Strip(row, "Slider", new(4, 1), SliderDirection.LeftToRight, [new(1, 1, 1, 0), Vector4.One]);
            var value = row.Field("");
            value.Content = TextContent.Integer;
            value.Limit = 3;
            return new Channel(value, slider, tape);
        });
        return node.Add<TovixColorPicker>(p =>
        {
            p.palette = palette;
            p.paletteHue = first;
            p.hue = hue.Slider;
            p.hues = hue.Tape;
            p.mainColor = main;
            p.hexColor = hex.Object.Below<Label>(hidden: true)!;
            p.closeBtn = close;
            p.channels = channels;
        });
    }

    static (Slider Slider, ColoredTape Tape) Strip(RectNode parent, string name, Vector2 cells, SliderDirection direction, Vector4[] colors)
    {
        const float Thickness = 36;
        var vertical = direction == SliderDirection.TopToBottom;
        var node = parent.New(name).Fix(Grid.Wide((int)cells.X), Grid.Wide((int)cells.Y));
        // Invisible, but lets the whole strip take presses, including the margin beside the tape.
        node.AddImage(Vector4.Zero, hitTarget: true);
        var track = node.New("track").Fill();
        // The gradient extends past both ends of the knob's travel, so that the knob stays on it at the rounded ends.
        var overhang = vertical ? new Vector2(0, Thickness / 2) : new(Thickness / 2, 0);
        // Centres the tape across the strip: a cell of 50 would leave (50 - 36) / 2 = 7 on each
        // side.
        var margin = vertical ? new Vector2((Grid.Cell - Thickness) / 2, 0) : new(0, (Grid.Cell - Thickness) / 2);
        track.InsetLow = margin + overhang;
        track.InsetHigh = -(margin + overhang);
        var strip = track.New("strip").Fill();
        strip.InsetLow = -overhang;
        strip.InsetHigh = overhang;
        var tape = ColoredTape.Make(strip, vertical ? E_DrawDirection.Vertical : E_DrawDirection.Horizontal, (0, 1), colors);
        tape.Corner = Thickness / 2;
        var (knob, _) = ColorField.Ring(track, 28);
        var slider = node.Add<Slider>(s =>
        {
            s.Direction = direction;
            s.Knob = knob;
        });
        return (slider, tape);
    }
}
