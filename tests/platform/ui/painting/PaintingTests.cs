/*
 * Checks what reaches the window by reading back pixels, and how much work that took by way of
 * Sheet.PixelsPainted, a running total that tests compare before and after a step. Changes need at
 * least one frame before their pixels can be read, so tests call Stage.Frames or send input, which
 * runs frames itself. Exact grey levels tell the states of a control apart. Tests that take a
 * render texture also release it.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PaintingTests
{
    [Fact]
    public void Nothing_is_painted_when_idle_and_a_hover_repaints_only_its_cell() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var a = root.Button("a").Node.At(0, 0);
        root.Button("b").Node.At(100, 0);
        Stage.Frames(3);
        var before = Sheet.PixelsPainted;
        Stage.Frames(100);
        Assert.Equal(before, Sheet.PixelsPainted);
        Ui.Move(a.Middle());
        // A cell is about 81.6 pixels wide, so one cell is roughly 6650 pixels. The upper bound
        // leaves room for its edges but not for a second cell.
        Assert.InRange(Sheet.PixelsPainted - before, 80 * 80, 87 * 87);
        Assert.True(PixelAt(5, 40).X > 0x40 / 255f);
    });

    [Fact]
    public void The_hover_highlight_leaves_a_cell_that_moves_away_from_the_resting_pointer() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var scroll = root.ScrollRow(2);
        ((RectNode)scroll.Transform).At(0, 0);
        for (var i = 0; i < 5; i++) scroll.Content!.Button($"{i}");
        Stage.Frames();
        Ui.Move(new(40, 40));
        var hovered = PixelAt(5, 40);
        // The same spot in the next button, one step to the right, serves as the colour without a
        // highlight.
        var plain = PixelAt((int)Grid.Step + 5, 40);
        Assert.NotEqual(plain, hovered);
        // Scrolls by one step under a resting pointer: the next button now lies there and must
        // take over the highlight without any pointer move.
        Ui.Send(new InputEvent { Kind = InputKind.Wheel, Position = new(40, 40), Wheel = new(0, -1) });
        Assert.Equal(hovered, PixelAt(5, 40));
        Ui.Send(new InputEvent { Kind = InputKind.Wheel, Position = new(40, 40), Wheel = new(0, 1) });
        Assert.Equal((hovered, plain), (PixelAt(5, 40), PixelAt((int)Grid.Step + 5, 40)));
        Ui.Tap(new(40, 40));
        scroll.Offset = Grid.Step;
        Stage.Frames();
        Assert.Equal(plain, PixelAt(5, 40));   // After a click, the highlight only returns when the pointer moves.
    });

    [Fact]
    public void A_window_keeps_its_colours_below_the_pointer_that_could_drag_it() => Stage.Run(() =>
    {
        var window = Ui.Canvas().New("window").Fix(100, 100).At(0, 0);
        window.AddImage(Look.Dark, hitTarget: true);
        window.Add<DragHandle>(handle => handle.Target = window);
        Ui.Move(window.Middle());
        // The window takes hits and can be dragged, but neither hovering nor pressing may tint it
        // as it would a button.
        AssertGrey(0x3D, PixelAt(10, 10));
        Ui.Press(window.Middle());
        AssertGrey(0x3D, PixelAt(10, 10));
    });

    [Fact]
    public void A_moved_node_invalidates_only_its_own_canvas() => Stage.Run(() =>
    {
        var moving = Ui.Canvas().Button("a").Node;
        var own = moving.Object.Above<Canvas>()!;
        var other = Ui.Canvas().Object.Above<Canvas>()!;
        Stage.Frames(2);
        var ownBefore = own.PlacementVersion;
        var otherBefore = other.PlacementVersion;
        moving.At(50, 0);
        // Read with no frame in between, so moving a node must change its canvas's version at
        // once.
        Assert.NotEqual(ownBefore, own.PlacementVersion);
        Assert.Equal(otherBefore, other.PlacementVersion);
    });

    [Fact]
    public void Colours_come_out_exactly_and_a_moved_cell_leaves_nothing_behind() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var toggle = root.Toggle("t");
        toggle.Node.At(0, 0);
        Stage.Frames(2);
        AssertGrey(0x3D, PixelAt(10, 10));
        Ui.Tap(toggle.Node.Middle());
        AssertGrey(0x7D, PixelAt(10, 10));
        toggle.Node.At(200, 100);
        Stage.Frames();
        // The cell has moved by (200, 100), so its old place must be cleared to black and the same
        // spot of the cell is now at (210, 110).
        AssertGrey(0, PixelAt(10, 10));
        AssertGrey(0x7D, PixelAt(210, 110));
        // Sibling order decides which one is on top.
        root.New("cover").Fill().Add<Image>(i => i.Color = Look.Black);
        Stage.Frames();
        AssertGrey(0x10, PixelAt(210, 110));
        // The last sibling is painted on top, so this lifts the toggle above the cover.
        toggle.Node.ToLast();
        Stage.Frames();
        AssertGrey(0x7D, PixelAt(210, 110));
        toggle.Object.Destroy();
        Stage.Frames();
        AssertGrey(0x10, PixelAt(210, 110));
    });

    [Fact]
    public void A_render_texture_is_composited_between_painted_layers() => Stage.Run(() =>
    {
        var picture = RenderTexture.Take(8, 8, Format.Byte);
        picture.Clear(new(1, 0, 0, 1));
        var root = Ui.Canvas();
        root.New("under").Fill().Add<Image>(i => i.Color = Look.Dark);
        root.New("camera").Fix(100, 100).Add<Image>(i => i.Texture = picture);
        root.New("over").Fix(50, 50).Add<Image>(i => i.Color = Look.Lit);
        Stage.Frames(2);
        // The three points are chosen so that each shows a different layer: only the base at (150,
        // 50), the texture at (75, 75) and the topmost image at (25, 25).
        AssertGrey(0x3D, PixelAt(150, 50));
        Assert.Equal(new Vector4(1, 0, 0, 1), PixelAt(75, 75));
        AssertGrey(0x7D, PixelAt(25, 25));
        var painted = Sheet.PixelsPainted;
        picture.Clear(new(0, 0, 1, 1));
        Stage.Frames();
        Assert.Equal(new Vector4(0, 0, 1, 1), PixelAt(75, 75));
        // New texture content shows in the window without any sheet being repainted, as the
        // texture is composited and not painted into a sheet.
        Assert.Equal(painted, Sheet.PixelsPainted);
        picture.Release();
    });

    [Fact]
    public void Nothing_stays_of_a_view_that_no_longer_fills_the_window() => Stage.Run(() =>
    {
        var red = new Vector4(1, 0, 0, 1);
        var black = new Vector4(0, 0, 0, 1);
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        var camera = new SceneObject("camera").Add<Camera>(c =>
        {
            c.Background = red;
            c.Target = target;
        });
        // The view covers the window with opaque red. Each case below uncovers pixel (1, 1) in
        // another way, by moving, rounding the corner, transparency or hiding, and black must show
        // there, not red left from an earlier frame.
        var view = Ui.Canvas().New("view").Fix(Stage.Width, Stage.Height).Add<Image>(i => i.Texture = target);
        (Action Change, Action Undo)[] cases =
        [
            (() => view.Node.At(20, 0), () => view.Node.At(0, 0)),
            (() => view.Corner = 40, () => view.Corner = 0),
            (() => view.Color = default, () => view.Color = Vector4.One),
            (() => camera.Background = default, () => camera.Background = red),
            (() => view.Object.Active = false, () => view.Object.Active = true),
        ];
        foreach (var (change, undo) in cases)
        {
            Stage.Frames(2);
            // Also checks that the previous case's undo has brought the full view back.
            Assert.Equal(red, PixelAt(1, 1));
            change();
            Stage.Frames(2);
            Assert.Equal(black, PixelAt(1, 1));
            undo();
        }
        // Detached first, so that the camera no longer refers to the texture when it is released.
        camera.Target = null;
        target.Release();
    });

    [Fact]
    public void A_translucent_image_keeps_its_colour_in_the_target_of_a_UI_camera() => Stage.Run(() =>
    {
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        var camera = new SceneObject("camera").Add<Camera>(c =>
        {
            c.Interface = true;
            c.Target = target;
            c.Background = default;
        });
        var canvas = Canvas.Make("view", c => c.Camera = camera);
        ((RectNode)canvas.Transform).New("half").Fill().Add<Image>(i => i.Color = new(0.8f, 0.4f, 0.2f, 0.5f));
        Stage.Frames(2);
        var color = target.Read()[100, 100];
        // The colour must come back as it was set, not multiplied by its alpha: that would be
        // (0.4, 0.2, 0.1, 0.5), far outside the tolerance.
        Assert.True(Vector4.Distance(new(0.8f, 0.4f, 0.2f, 0.5f), color) < 0.015f, color.ToString());
        camera.Target = null;
        target.Release();
    });

    [Theory]
    [InlineData(1280, 800)]
    [InlineData(800, 1280)]
    public void The_gallery_shows_everything_inside_the_window(int width, int height) => Stage.Run(() =>
    {
        Screen.Resize(width, height);
        Gallery.Open();
        Stage.Frames(5);
        var controls = UiTree.Read().Where(i => i.Enabled != null).ToList();
        // The window gets its usual size back before the assertions, so a failing one does not
        // leave it resized for later tests.
        Screen.Resize(Stage.Width, Stage.Height);
        Stage.Frames();
        string[] kinds =
        [
            nameof(PushButton), nameof(Toggle), nameof(TextInput), nameof(Slider), nameof(Switch), nameof(Dropdown), nameof(DragHandle),
        ];
        foreach (var kind in kinds)
            Assert.Contains(controls, c => c.Kind == kind && c.Reach);
        // Rect holds x, y, width and height. Only reachable controls are held to the window's
        // bounds.
        Assert.All(controls.Where(c => c.Reach), c =>
            Assert.True(c.Rect[0] >= 0 && c.Rect[1] >= 0 && c.Rect[0] + c.Rect[2] <= width && c.Rect[1] + c.Rect[3] <= height, c.Path));
    });

    static Vector4 PixelAt(int x, int y) => Drawing.ReadWindow()[x, y];

    /// <summary>
    /// Scales to 0 to 255 and rounds, so a grey must match to the exact byte, and the pixel must be
    /// opaque.
    /// </summary>
    static void AssertGrey(int grey, Vector4 color) => Assert.Equal(new Vector4(grey, grey, grey, 255), Vector4.Round(color * 255));
}
