/*
 * Tests the colour picker, the colour board, the escape text and the slider. Part reaches into a
 * widget by object names, so that a test can operate one control and read the others, and Near
 * compares colours with some tolerance. The picker tests check that its controls agree on one
 * colour. The board tests follow its lifetime, which is tied to the toggle and row that opened it,
 * and the place of its marker.
 */
using System.Numerics;
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ColorTests : BusTest
{
    static readonly Vector4 Orange = new(1, 0.5f, 0.25f, 1);

    /// <summary>
    /// Each name in the path is searched at any depth below the previous match, hidden objects
    /// included, and the first hit wins. A missing name throws. If the last node lacks the
    /// component itself, one below it is returned.
    /// </summary>
    static T Part<T>(Component of, string path) where T : class
    {
        var node = of.Transform;
        foreach (var name in path.Split('/')) node = node.Object.AllBelow<RectNode>(hidden: true).First(n => n.Object.Name == name);
        return node.Object.Get<T>() ?? node.Object.Below<T>(hidden: true)!;
    }

    static void Near(Vector4 expected, Vector4 actual) =>
        Assert.True(Vector4.Distance(expected, actual) < 0.02f, $"{expected} expected, {actual} found");

    [Fact]
    public void Every_control_of_the_picker_shows_the_same_colour() => Stage.Run(() =>
    {
        var picker = TovixColorPicker.Make(Root(0.2f));
        Stage.Frames(2);
        picker.Color = Orange;
        // Channels are cut off, not rounded: 0.5 × 255 = 127.5 becomes 127 or 7F, and 0.25 × 255 =
        // 63.75 becomes 63 or 3F.
        Assert.Equal("FF7F3FFF", Part<Label>(picker, "HexColor").Text);
        Assert.Equal(["255", "127", "63", "255"],
            new[] { "R", "G", "B", "A" }.Select(c => Part<TextInput>(picker, $"RGBA/{c}/input").Text));
        Near(Orange, Part<ColorField>(picker, "ColorPalette").Color);

        var picked = new List<Vector4>();
        picker.onPicker += picked.Add;
        // Only the hue changes. Orange has a highest channel of 1 and a lowest of 0.25, and blue
        // keeps these two values.
        Part<Slider>(picker, "ColoredTapeSlider").Value = 2 / 3f;   // The hue of blue.
        Near(new(0.25f, 0.25f, 1, 1), picker.Color);
        Assert.Single(picked);
        // Grey has no hue of its own, and taking 0 for it would make the tape jump to red.
        picker.Color = new(0.5f, 0.5f, 0.5f, 1);
        Assert.Equal(2 / 3f, Part<Slider>(picker, "ColoredTapeSlider").Value, 2);   // Grey keeps the previous hue.
    });

    [Fact]
    public void Typed_channels_are_clamped_and_alpha_stays_typable_when_the_picker_was_hidden() => Stage.Run(() =>
    {
        var picker = TovixColorPicker.Make(Root(0.2f));
        picker.Object.Active = false;
        picker.Object.Active = true;
        Stage.Frames(2);
        // The rows build on each other: 300 is held at 255, then 127 gives 7F, and 64 gives 40 in
        // the alpha digits.
        foreach (var (channel, typed, code) in new[] { ("R", "300", "FFFFFFFF"), ("G", "127", "FF7FFFFF"), ("A", "64", "FF7FFF40") })
        {
            Type(Part<TextInput>(picker, $"RGBA/{channel}/input"), typed);
            Assert.Equal(code, Part<Label>(picker, "HexColor").Text);
        }
    });

    [Fact]
    public void A_drag_past_the_palettes_edge_continues_along_the_edge() => Stage.Run(() =>
    {
        var picker = TovixColorPicker.Make(Root(0.2f));
        picker.Color = new(0, 1, 0, 1);
        Stage.Frames(2);
        // Leftward is towards less saturation. The drag begins at half height and runs past the
        // left edge, where saturation is 0, while the height still counts, so the result is a grey
        // of 0.5.
        Drag(Part<ColorField>(picker, "ColorPalette"), -300);
        Near(new(0.5f, 0.5f, 0.5f, 1), picker.Color);
    });

    [Fact]
    public void The_board_reports_only_to_its_opener_and_closes_with_it() => Stage.Run(() =>
    {
        var root = Root(0.25f);
        var first = new List<Vector4>();
        var second = new List<Vector4>();
        static ButtonParams Toggle(string name) => new(name, ButtonType.SingleToggle, ButtonState.UnSelected);
        var row = ButtonGroup.Create(root, [Toggle("a"), Toggle("b")], 0);
        ((RectNode)row.Transform).At(0, 0);
        // The toggle is tapped first, so it is switched on when the board is created and the board
        // can follow its state.
        ColorBoard Open(CommonButton toggle, List<Vector4> into)
        {
            Tap(toggle);
            return ColorBoard.Create(root, Vector4.One, into.Add);
        }

        var old = Open(row.Buttons[0], first);
        // Creating a board closes the one before it, even though that one belongs to another
        // toggle.
        var board = Open(row.Buttons[1], second);
        Assert.False(old.Alive());
        Stage.Frames(2);
        Tap(Part<ColorField>(board, "image"));
        // The middle of the image is hue 0.5 at half lightness, which is cyan.
        Near(new(0, 1, 1, 1), second.Single());
        Assert.Empty(first);
        Drag(Part<ColorField>(board, "image"), 300);   // The ring stops at the edge.
        Assert.True(board.Alive());

        Tap(row.Buttons[1]);   // Turns the toggle off.
        Assert.False(board.Alive());
        board = Open(row.Buttons[1], second);
        // The board is not a child of the row, so it has to notice that its opener is gone, which
        // is given one frame.
        row.Object.Destroy();
        Stage.Frames();
        Assert.False(board.Alive());
        board = ColorBoard.Create(root, Vector4.One, first.Add);
        // With no toggle involved, the close command sent through the event bus ends the board
        // too.
        EventManager.Post(UIEvent.COLOR_BOARD_OPEARATION, true, new object[] { "关闭" });
        Assert.False(board.Alive());
    });

    /// <summary>
    /// The marker's x is the hue and its y the lightness, the mean of the highest and lowest
    /// channel. For (0.5, 1, 0.5) that is hue 1/3 and (1 + 0.5) / 2 = 0.75. White, black and other
    /// greys have no hue; the two tested here put the marker at x 0.5.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 0, 0, 0.5f)]
    [InlineData(0, 0, 0.5f, 2 / 3f, 0.25f)]
    [InlineData(0.5f, 1, 0.5f, 1 / 3f, 0.75f)]
    [InlineData(1, 1, 1, 0.5f, 1)]
    [InlineData(0, 0, 0, 0.5f, 0)]
    public void The_board_marks_the_current_colour(float r, float g, float b, float x, float y) => Stage.Run(() =>
    {
        var board = ColorBoard.Create(Root(), new(r, g, b, 1), static _ => { });
        Stage.Frames(2);
        var spot = Part<ColorField>(board, "image").Spot;
        Assert.True(Vector2.Distance(new(x, y), spot) < 0.01f, $"{spot}");
        Near(new(r, g, b, 1), Part<Image>(board, "inside").Color);
        board.Object.Destroy();
    });

    [Fact]
    public void Escapes_are_shown_as_their_characters() => Stage.Run(() =>
    {
        var text = Root().Add<UnicodeInlineText>();
        Assert.Equal("中 a", text.Shown("\\u4E2D a"));
        // Text after the backslash that is not hexadecimal stays as it was written.
        Assert.Equal("\\uxyz", text.Shown("\\uxyz"));
    });

    [Fact]
    public void A_slider_posts_only_changes_by_the_user() => Stage.Run(() =>
    {
        var key = new EventKey<float, object>("ColorTests");
        Hear(key);
        var root = Root(0.5f);   // One unit is half a pixel.
        var node = root.New("slider");
        node.Size = new(400, 80);
        node.Add<Image>(i => i.HitTarget = true);
        var knob = node.New("knob");
        var slider = node.Add<CommonSlider>(s => s.circle = knob);
        slider.SetEvent(key, "p");
        slider.SetValue(25);
        Assert.Equal(-96.47f, knob.LocalPosition.X, 2);
        Assert.Empty(Posted);
        // At half a pixel per unit, 200 pixels cover the full 400 units of the slider, so the
        // value ends at its maximum of 100.
        Drag(slider, 200);
        Assert.Equal("ColorTests 100 p", Posted[^1]);
        slider.dragable = false;
        Posted.Clear();
        Drag(slider, 20);
        Assert.Empty(Posted);
    });
}
