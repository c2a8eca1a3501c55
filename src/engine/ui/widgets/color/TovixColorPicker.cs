using System.Numerics;
using Tovix.Platform;

namespace ColorUiTools;

/// <summary>Holds a colour and keeps palette, hue, channels and code in step with it, whichever of them was used.</summary>
public sealed class TovixColorPicker : Component
{
    const int Most = 255;

    sealed record Channel(TextInput Value, Slider Slider, ColoredTape Tape);

    Vector4 color;
    // Kept beside the colour: greys have no hue of their own, and the knobs must not jump when one passes through them.
    Vector3 hsv;

    ColorField palette = null!;
    ColoredTape paletteHue = null!, hues = null!;
    Slider hue = null!;
    Image mainColor = null!;
    Label hexColor = null!;
    Channel[] channels = [];

    public PushButton closeBtn { get; private set; } = null!;

    /// <summary>After every change, by the user or by code.</summary>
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
            Take(value, now);
        }
    }

    void Take(Vector4 value, Vector3 asHsv)
    {
        (color, hsv) = (value, asHsv);
        Show();
        onPicker?.Invoke(color);
    }

    void Show()
    {
        var pure = hues.GetColor(new(0, (0.5f - hsv.X) * hues.Node.Size.Y));
        paletteHue.SetColors(Vector4.One, pure);
        palette.Spot = new(hsv.Y, hsv.Z);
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

    // Cut, not rounded: a half is 7F. The small addition keeps typed numbers from losing one.
    int ByteOf(int channel) => (int)(color[channel] * Most + 0.001f);

    Vector4 With(int channel, float value)
    {
        var changed = color;
        changed[channel] = value;
        return changed;
    }

    void Typed(int channel, string text)
    {
        int.TryParse(text, out var value);   // nothing typed yet is 0
        Color = With(channel, Math.Clamp(value, 0, Most) / (float)Most);
    }

    protected override void Created()
    {
        palette.Picked += picked => Take(picked with { W = color.W }, new(hsv.X, palette.Spot.X, palette.Spot.Y));
        hue.Changed += value =>
        {
            hsv.X = value;
            Show();
            Take(palette.Color with { W = color.W }, hsv);
        };
        for (var i = 0; i < channels.Length; i++)
        {
            var channel = i;
            channels[i].Slider.Changed += value => Color = With(channel, value);
            channels[i].Value.Changed += text => Typed(channel, text);
        }
        Color = Vector4.One;
    }

    /// <summary>Palette and hue at the left, the channels beside them, the colour itself above.</summary>
    public static TovixColorPicker Make(RectNode parent)
    {
        const int high = 4;
        var node = parent.Row(column: true);
        var head = node.Row();
        var main = head.New("MainColor").Fix(Grid.Wide(5), Grid.Cell).Add<Image>(i => i.Corner = Look.Corner);
        var hex = head.Cell("HexColor", 4);
        hex.Get<Image>()!.Color = Look.Black;
        var close = head.Button("关闭", 2);

        var body = node.Row();
        var area = body.New("ColorPalette").Fix(Grid.Wide(4), Grid.Wide(high));
        var first = ColoredTape.Make(area, E_DrawDirection.Horizontal, (0, 1), Vector4.One, Vector4.UnitW);
        var palette = ColorField.Make(area, keepsFollowing: true, first, ColoredTape.Make(area, E_DrawDirection.Vertical, (0, 1), Vector4.Zero, Vector4.UnitW));
        var hue = Strip(body, "ColoredTapeSlider", new(1, high), SliderDirection.TopToBottom, ColoredTape.Hues);

        var rgba = body.Row(column: true);
        rgba.Object.Name = "RGBA";
        var channels = Array.ConvertAll(["R", "G", "B", "A"], name =>
        {
            var row = rgba.Row();
            row.Object.Name = name;
            row.Text(name);
            var (slider, tape) = Strip(row, "Slider", new(4, 1), SliderDirection.LeftToRight, [new(1, 1, 1, 0), Vector4.One]);
            var value = row.Field("");
            (value.Content, value.Limit) = (TextContent.Integer, 3);
            return new Channel(value, slider, tape);
        });
        return node.Add<TovixColorPicker>(p => (p.palette, p.paletteHue, p.hue, p.hues, p.mainColor, p.hexColor, p.closeBtn, p.channels) =
            (palette, first, hue.Slider, hue.Tape, main, hex.Object.Below<Label>(hidden: true)!, close, channels));
    }

    static (Slider Slider, ColoredTape Tape) Strip(RectNode parent, string name, Vector2 cells, SliderDirection direction, Vector4[] colors)
    {
        const float width = 36;
        var upright = direction == SliderDirection.TopToBottom;
        var node = parent.New(name).Fix(Grid.Wide((int)cells.X), Grid.Wide((int)cells.Y));
        node.Add<Image>(i => (i.Color, i.HitTarget) = (default, true));
        var track = node.New("track").Fill();
        // The strip reaches past the knob's way on both sides, so that its ends are round and the knob stays on it.
        if (upright) (track.InsetLow, track.InsetHigh) = (new((Grid.Cell - width) / 2, width / 2), new((width - Grid.Cell) / 2, -width / 2));
        else (track.InsetLow, track.InsetHigh) = (new(width / 2, (Grid.Cell - width) / 2), new(-width / 2, (width - Grid.Cell) / 2));
        var strip = track.New("strip").Fill(-width / 2);
        if (upright) (strip.InsetLow, strip.InsetHigh) = (new(0, -width / 2), new(0, width / 2));
        else (strip.InsetLow, strip.InsetHigh) = (new(-width / 2, 0), new(width / 2, 0));
        var tape = ColoredTape.Make(strip, upright ? E_DrawDirection.Vertical : E_DrawDirection.Horizontal, (0, 1), colors);
        tape.Corner = width / 2;
        var (knob, _) = ColorField.Ring(track, 28);
        return (node.Add<Slider>(s => (s.Direction, s.Knob) = (direction, knob)), tape);
    }
}
