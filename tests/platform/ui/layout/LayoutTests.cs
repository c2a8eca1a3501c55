/*
 * Checks where boxes end up: the canvas scale, anchors and insets, the stack's spacing and the
 * rows of a recycling list. The anchor test reads its results straight after each assignment,
 * whereas the canvas, stack and list tests run a frame or call Layout.Now first, because their
 * boxes are placed by a layout pass.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class LayoutTests
{
    /// <summary>
    /// The scale lies between the two axis ratios. For 1280 by 800 these are 1280 / 1125 = 1.138
    /// and 800 / 2436 = 0.328; for 800 by 1280 they are 0.711 and 0.525.
    /// </summary>
    [Theory]
    [InlineData(1280, 800, 0.5904f)]
    [InlineData(800, 1280, 0.6461f)]
    public void The_canvas_scale_follows_the_window_size(float width, float height, float scale) =>
        Assert.Equal(scale, Canvas.ScaleFor(new(1125, 2436), new(width, height)), 4);

    [Fact]
    public void A_canvas_covers_the_window_and_its_world_units_are_pixels() => Stage.Run(() =>
    {
        var canvas = Canvas.Make("editor", c => c.Reference = new(1125, 2436));
        Stage.Frames();
        var root = (RectNode)canvas.Transform;
        Near(new(0, 0, Stage.Width, Stage.Height), root.WorldBox);
        Near(new(0, 0, Stage.Width, Stage.Height), root.New("all").Fill().WorldBox);
    });

    [Fact]
    public void Anchors_pivot_and_insets_place_a_box()
    {
        var parent = RectNode.Make("parent").Fix(200, 100);
        var child = parent.New("child");
        child.Size = new(40, 20);
        Assert.Equal(new Vector3(100, 50, 0), child.LocalPosition);
        child.AnchorMin = new(0, 0);
        child.AnchorMax = new(1, 1);
        // With the anchors at the parent's corners the size is the parent's plus the delta: 200 +
        // 40 by 100 + 20.
        Assert.Equal(new Vector2(240, 120), child.Size);   // SizeDelta is unchanged.
        child.InsetLow = new(10, 5);
        child.InsetHigh = new(-20, -15);
        Assert.Equal(new Vector2(10, 5), child.InsetLow);
        // The insets replace the delta: 200 - 10 - 20 = 170 and 100 - 5 - 15 = 80.
        Assert.Equal(new Vector2(170, 80), child.Size);
        child.Pivot = Vector2.Zero;
        child.Position = new(7, 8, 0);
        Assert.Equal(new Vector3(7, 8, 0), child.Position);
        Assert.Equal(new Vector2(170, 80), child.Size);
        parent.Object.DestroyNow();
    }

    [Fact]
    public void A_stack_aligns_buttons_to_the_grid_regardless_of_their_pivots() => Stage.Run(() =>
    {
        var row = RectNode.Make("row").Fix(Grid.Bar, Grid.Cell);
        row.Add<Stack>(s =>
        {
            s.Spacing = Grid.Gap;
            s.Padding = Grid.Gap;
        });
        for (var i = 0; i < 3; i++)
        {
            var cell = row.New("cell");
            // Pivots of 0, 0.5 and 1 would shift the boxes if the stack placed pivots and not
            // edges.
            cell.Pivot = new(i / 2f, 1);
            cell.Size = new(Grid.Cell, Grid.Cell);
        }
        row.Children[1].Object.Active = true;
        Stage.Frames();
        // The first box starts after the padding of 10.869, and each next one starts 92.429
        // further on, a cell plus a gap.
        Assert.Equal([10.869f, 103.298f, 195.727f], row.Children.Select(c => MathF.Round(((RectNode)c).WorldBox.Min.X, 3)));
        row.Children[0].Object.Active = false;
        Layout.Now(row);
        // A hidden child takes no room, so the second box moves into the first place.
        Assert.Equal(10.869f, ((RectNode)row.Children[1]).WorldBox.Min.X, 3);
        row.Object.DestroyNow();
    });

    [Fact]
    public void A_list_that_changed_while_it_was_hidden_fills_its_rows_when_it_is_shown() => Stage.Run(() =>
    {
        var view = Ui.Canvas().New("list").Fix(100, 100);
        var content = view.New("content").Fix(100, 0);
        var template = content.New("row").Fix(100, 50);
        template.New("label").Add<Label>();
        var scroll = view.Add<ScrollView>(added => (added.Viewport, added.Content) = (view, content));
        var list = view.Add<RecyclingList>(added => (added.View, added.Row) = (scroll, template));
        list.Fill = static (row, index) => row.Object.Below<Label>()!.Text = $"{index}";
        view.Object.Active = false;
        // Set while the list is inactive, so the rows can only appear if the list catches up once
        // it is active. Two rows of 50 exactly fill the view's height of 100.
        list.Count = 2;
        view.Object.Active = true;
        Stage.Frames();
        Assert.Equal(["0", "1"], content.Object.AllBelow<Label>().Select(static label => label.Text));
    });

    static void Near(Rect a, Rect b)
    {
        Assert.True(Vector2.Distance(a.Min, b.Min) < 0.01f, $"{a} {b}");
        Assert.True(Vector2.Distance(a.Size, b.Size) < 0.01f, $"{a} {b}");
    }
}
