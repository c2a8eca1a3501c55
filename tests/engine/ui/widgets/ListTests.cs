/*
 * Tests the popup lists, the selectable list on a panel and the shared colour dialog. The popups
 * and the dialog are reached through static SetShow calls that reuse one view, so content and
 * callbacks can carry over from one call to the next. Tests therefore compare against the latest
 * call, and some hide the popup at the end. Items are found by the labels and push buttons below
 * the view.
 */
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ListTests : BusTest
{
    /// <summary>
    /// Hidden labels are left out, so items remaining from a longer list do not count.
    /// </summary>
    static string[] VisibleTexts(Component list) => [.. list.Object.AllBelow<Label>().Select(static l => l.Text)];

    [Fact]
    public void The_popup_shows_the_latest_texts_and_reports_the_tapped_index() => Stage.Run(() =>
    {
        var tapped = new List<int>();
        VerticalLayoutView.SetShow(new(160, 190, 0), isPivotUp: true).SetStrArr(["a", "b", "c", "d", "e"]).SetAction(tapped.Add);
        // The same view now goes from five texts to two, and no new callback is set.
        var view = VerticalLayoutView.SetShow(new(160, 190, 0), isPivotUp: true).SetStrArr(["x", "y"]);
        Stage.Frames();
        Assert.Equal(["x", "y"], VisibleTexts(view));
        Assert.Equal(2, view.Object.AllBelow<PushButton>().Count);
        Tap(view.Object.AllBelow<PushButton>()[1]);
        Assert.Equal([1], tapped);   // The callback is kept until it is replaced.
        var first = view.Object.AllBelow<PushButton>()[0].Node.Middle();
        // The mouse is moved away first, so the touch arrives as a bare Down and Up with no hover
        // before it.
        Ui.Move(default);
        foreach (var kind in new[] { InputKind.Down, InputKind.Up }) Ui.Send(new InputEvent { Kind = kind, Position = first, Pointer = 1 });
        Assert.Equal([1, 0], tapped);

        // When the list opens upward, the first text is at the bottom.
        VerticalLayoutView.SetShow(new(160, 10, 0), isPivotUp: false).SetStrArr(["x", "y"]);
        Stage.Frames();
        // Y grows upward, so ascending order reads the list from bottom to top.
        var items = view.Object.AllBelow<PushButton>().OrderBy(static b => b.Transform.Position.Y)
            .Select(static b => b.Object.Below<Label>()!.Text);
        Assert.Equal(["x", "y"], items);
        // An empty list hides the popup.
        view.SetStrArr([]);
        Assert.False(view.Object.Active);
        VerticalLayoutView.SetHide();
    });

    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_long_popup_stays_in_the_window_scrolls_to_its_last_item_and_closes_at_a_press_elsewhere(bool hangs) => Stage.Run(() =>
    {
        var tapped = new List<int>();
        // The anchor is one pixel from the right edge, so the popup has to shift left to fit, and
        // 40 items are too many to show without scrolling.
        var view = VerticalLayoutView.SetShow(new(Screen.Size.X - 1, Screen.Size.Y / 2, 0), isPivotUp: hangs)
            .SetStrArr([.. Enumerable.Range(0, 40).Select(static i => $"item {i}")]).SetAction(tapped.Add);
        Stage.Frames();
        var scroll = view.Object.Below<ScrollView>()!;
        var frame = scroll.Viewport!;
        Assert.True(frame.ToWorld(new(frame.Box.Max, 0)).X <= Screen.Size.X + 0.01f);
        Tap(Item("item 0"));
        // A hanging list starts at the top and has its last item at the largest offset. A list
        // that opens upward has its first item at the bottom, so its last one is reached at offset
        // 0.
        scroll.Offset = hangs ? scroll.MaxOffset : 0;
        Stage.Frames();
        Tap(Item("item 39"));
        Assert.Equal([0, 39], tapped);
        // Choosing an item leaves the popup open; only the press outside closes it.
        Assert.True(view.Object.Active);

        Ui.Tap(new(5, 5));
        Assert.False(view.Object.Active);

        // Single throws unless exactly one button carries the text, so a duplicated item would
        // fail the test as well.
        PushButton Item(string text) => view.Object.AllBelow<PushButton>().Single(button => button.Object.Below<Label>()!.Text == text);
    });

    [Fact]
    public void A_list_on_a_panel_supports_single_and_multiple_selection() => Stage.Run(() =>
    {
        var taps = 0;
        var root = Root(0.2f);
        var one = DynamicLayout.Make(root).SetStrArr(["a", "b", "c"], _ => taps++);
        Stage.Frames();
        // The first item is selected from the start, without a tap.
        Assert.Equal("a", one.GetSelectItem()!.des);
        Tap(one.Object.AllBelow<PushButton>()[1]);
        Assert.Equal("b", one.GetSelectItem()!.des);
        one.SetSelectItem("c");
        Assert.Equal("c", one.GetSelectItem()!.des);
        // A text that is not in the list clears the selection.
        one.SetSelectItem("elsewhere");
        Assert.Null(one.GetSelectItem());
        one.Object.Destroy();

        var many = DynamicLayout.Make(root, isSingleSelect: false).SetStrArr(["a", "b"], _ => taps++);
        Stage.Frames();
        // Here, too, the first item starts out selected. The first tap removes it, which leaves
        // nothing selected, and the second tap selects it again.
        Tap(many.Object.AllBelow<PushButton>()[0]);
        Assert.Null(many.GetSelectItem());
        Tap(many.Object.AllBelow<PushButton>()[0]);
        Assert.Equal("a", many.GetSelectItem()!.des);
        // One tap on the first list and two on the second. The SetSelectItem calls did not run the
        // callback.
        Assert.Equal(3, taps);
    });

    [Fact]
    public void The_colour_dialog_is_shared_and_reports_to_its_latest_opener() => Stage.Run(() =>
    {
        var first = 0;
        var second = 0;
        var view = TovixColorPickerView.SetShow(_ => first++);
        // The second call returns the same dialog and replaces the callback, so the first opener
        // hears nothing of the colour set below.
        Assert.Same(view, TovixColorPickerView.SetShow(_ => second++));
        view.SetColor(new(0.2f, 0.4f, 0.6f, 1));
        Assert.Equal((0, 1), (first, second));
        Stage.Frames();
        Tap(view.colorPicker.closeBtn);
        Assert.False(view.Object.Active);
    });

    [Fact]
    public void The_row_popup_is_independent_of_the_column_popup() => Stage.Run(() =>
    {
        var tapped = new List<string>();
        var column = VerticalLayoutView.SetShow(new(40, 60, 0), isPivotUp: true).SetStrArr(["a"]).SetAction(_ => tapped.Add("column"));
        var row = HorizontalLayout.SetShow(new(160, 190, 0), isPivotUp: true).SetStrArr(["x", "y"]).SetAction(i => tapped.Add($"row {i}"));
        Stage.Frames();
        var items = row.Object.AllBelow<PushButton>();
        // The items share one height and run from left to right.
        Assert.Equal(items[0].Transform.Position.Y, items[1].Transform.Position.Y);
        Assert.True(items[0].Transform.Position.X < items[1].Transform.Position.X);
        // Hiding the column must leave the row open and its callback in place.
        VerticalLayoutView.SetHide();
        Assert.Equal((true, false), (row.Object.Active, column.Object.Active));
        Tap(items[1]);
        Assert.Equal(["row 1"], tapped);
        HorizontalLayout.SetHide();
    });
}
