/*
 * Builds one slider row with a track, a number field and a key button that is switched off. A drag
 * is posted by the inner CommonSlider, a typed number by OnTyped, and both use the same key and
 * caption, so a listener need not tell them apart. SetValue is the only place that changes Value,
 * and it brings the knob and the field into line with it.
 */
using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A captioned slider from 0 to 100 whose value can also be typed. It posts the value and its caption.</summary>
sealed class ControlPanelSlider : Component
{
    public const float Height = 58;
    const float Width = 550;
    const float TitleWidth = 96;
    const float FieldWidth = 92;
    const float KeyWidth = 52;
    const float TrackLength = 258;
    const float TrackHeight = 6;
    const float KnobSize = 26;

    CommonSlider slider = null!;
    TextInput input = null!;
    EventKey<float, object> valueKey = null!;

    public float Value { get; private set; }

    /// <summary>Raised before a drag or a typed number changes the value.</summary>
    public event Action? EditBegan;

    /// <param name="row">The place in the parent, counted upward.</param>
    public static ControlPanelSlider Create(RectNode parent, string title, int row, EventKey<float, object> valueKey)
    {
        var node = parent.New(title).Fix(Width, Height);
        node.Anchored = new(0, row * Height);
        node.New("title").Fix(TitleWidth, Height).Add<Label>(label => label.Text = title);
        var cell = node.Add<ControlPanelSlider>();
        cell.valueKey = valueKey;
        cell.slider = AddSlider(node);
        cell.slider.SetEvent(valueKey, title);
        cell.slider.Pressed += () => cell.EditBegan?.Invoke();
        cell.input = node.Field("");
        cell.input.Content = TextContent.Decimal;
        cell.input.Ended += cell.OnTyped;
        // The text input sits inside a box, and it is the box that has to be placed.
        var field = (RectNode)cell.input.Transform.Parent!;
        field.Place(Width - KeyWidth - Grid.Gap / 2 - FieldWidth, Grid.Gap / 2, FieldWidth, Height - Grid.Gap);
        var keyBtn = node.Button("key");
        keyBtn.Node.Place(Width - KeyWidth, Grid.Gap / 2, KeyWidth, Height - Grid.Gap);
        keyBtn.Interactable = false;   // Sliders cannot be animated.
        keyBtn.Face!.Color = ButtonDefines.disableColor;
        keyBtn.Object.Below<Label>()!.Color = ButtonDefines.disableTextColor;
        // Needs slider and input, so it must come after both are assigned.
        cell.SetValue(0);
        return cell;
    }

    static CommonSlider AddSlider(RectNode cell)
    {
        var node = cell.New("slider");
        node.Size = new(TrackLength + KnobSize + Grid.Gap, Height - Grid.Gap);
        // The offset runs from the row's centre to the plate's centre: TitleWidth plus half the
        // plate minus half the row puts the plate's left edge right after the title.
        node.Anchored = new(TitleWidth + (node.Size.X - Width) / 2, 0);
        node.AddImage(Look.Plate with { W = 0.4f }, Look.Corner, hitTarget: true);
        var track = node.New("track");
        track.Size = new(TrackLength, TrackHeight);
        track.AddImage(Look.Lit, TrackHeight / 2);
        var knob = node.New("knob");
        knob.Size = new(KnobSize);
        knob.AddImage(Look.White, KnobSize / 2);
        return node.Add<CommonSlider>(added =>
        {
            added.circle = knob;
            // The knob's centre travels from -129 to 129. The plate is wider than the track by a
            // knob and a gap, so the knob stays on it at both ends.
            added.minPosX = -TrackLength / 2;
            added.maxPosX = TrackLength / 2;
        });
    }

    /// <summary>Shows the value without posting it.</summary>
    public void SetValue(float percent)
    {
        Value = percent;
        slider.SetValue(percent);
        input.Follow(percent.ToString("0.00", CultureInfo.InvariantCulture));
    }

    void OnTyped(string text)
    {
        var typed = Text.Number(text);
        if (typed is < 0 or > 100) RangeTip.Show(0, 100);
        // Text that is not a number brings back the last Value, and 130 becomes 100 after the tip.
        SetValue(Math.Clamp(typed ?? Value, 0, 100));
        if (typed == null) return;
        // Raised ahead of the post, so its listeners run before the number goes out.
        EditBegan?.Invoke();
        EventManager.Post(valueKey, Value, (object)Object.Name);
    }
}
