/*
 * Tests how button rows, columns and combined cells are laid out, scrolled, selected and changed.
 * ButtonList supplies numbered buttons which share one event key, so a Posted line tells which
 * button spoke. Layout is checked in the root's units, while Transform.Position and drags are in
 * screen pixels, four units to one pixel for the default root. Refreshing a row swaps its contents
 * in place, and several tests rely on this to check old and new content on the same row.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class RowTests : BusTest
{
    static readonly EventKey<bool, object> Key = new();

    /// <summary>
    /// The index serves as both name and event parameter, and each button starts unselected
    /// whatever its type.
    /// </summary>
    static ButtonParams[] ButtonList(int count, ButtonType type = ButtonType.SingleButton) =>
        [.. Enumerable.Range(0, count).Select(i =>
            new ButtonParams($"{i}", type, ButtonState.UnSelected, newEvent: Key, eventParms: $"{i}"))];

    static float X(Component cell) => cell.Transform.LocalPosition.X;

    [Fact]
    public void Cells_are_one_grid_step_apart() => Stage.Run(() =>
    {
        var row = ButtonGroup.Create(Root(), ButtonList(3), 0);
        // One grid step is 103.298 - 10.869 = 92.429 units, and the first cell starts one gap,
        // 10.869, from the edge. The width is the gap plus three steps: 10.869 + 3 × 92.429 =
        // 288.156.
        Assert.Equal([10.869f, 103.298f, 195.727f], row.Buttons.Select(X), (a, b) => MathF.Abs(a - b) < 0.001f);
        Assert.Equal(288.156f, row.GetWidth(), 3);

        row.RefeshButtons([ManyButton.Create(ButtonList(2)), TextField.Create("x")]);
        // Four whole steps and a gap would be 380.585, so combined cells are not exact multiples
        // of the grid step. They also do not appear in Buttons.
        Assert.Equal(380.506f, row.GetWidth(), 2);
        Assert.Empty(row.Buttons);
        row.RefeshButtons(ButtonList(0));
        // An empty row still has the width of one gap.
        Assert.Equal(10.869f, row.GetWidth(), 3);

        var group = GroupButton.Create("x", ButtonList(3));
        Assert.Equal(358.847f, group.GetWidth(), 3);
        Assert.Equal([133.64f, 226.07f, 318.50f], Enumerable.Range(0, 3).Select(i => X(group.GetButton(i)!)),
            (a, b) => MathF.Abs(a - b) < 0.01f);
    });

    [Fact]
    public void Dragging_a_long_row_scrolls_it_without_clicking() => Stage.Run(() =>
    {
        Hear(Key);
        var row = ButtonGroup.Create(Root(), ButtonList(14), 0);
        Stage.Frames();
        var pressed = row.Buttons[8];
        var before = row.Buttons[8].Transform.Position.X;
        Drag(pressed, -100);
        Assert.Empty(Posted);
        // Two cells are 2 × 92.429 units or about 46 pixels, so the row stops there although the
        // drag covers 100.
        Assert.InRange(before - pressed.Transform.Position.X, 40, 60);   // The row overflows by two cells.
        Tap(pressed);
        Assert.Equal([$"{Key} True 8"], Posted);
    });

    [Fact]
    public void A_long_row_shows_its_selected_button_until_the_user_scrolls_on() => Stage.Run(() =>
    {
        ButtonParams[] Buttons(int selected)
        {
            // Each call returns fresh parameters, so Update cannot tell an unchanged selection by
            // comparing references.
            var buttons = ButtonList(16, ButtonType.GroupToggle);
            buttons[selected].beginState = ButtonState.Selected;
            return buttons;
        }
        var row = ButtonGroup.Create(Root(), Buttons(selected: 15), 0);
        var scroll = row.Get<ScrollView>()!;
        Assert.InRange(scroll.Offset, scroll.MaxOffset - 20, scroll.MaxOffset);
        // This stands for the user scrolling back. An update with the same selection must leave
        // the offset alone, and only a new selection may move the row.
        scroll.Offset = 0;
        row.Update(Buttons(selected: 15));
        Assert.Equal(0, scroll.Offset, 0.1f);
        row.Update(Buttons(selected: 14));
        // Button 14 is the last but one, so the row need not go to its very end to show it.
        Assert.InRange(scroll.Offset, 100, scroll.MaxOffset - 50);
    });

    [Fact]
    public void Combined_cells_scroll_only_at_the_windows_edge() => Stage.Run(() =>
    {
        static BaseButtonCombine[] Cells(int count) => [.. Enumerable.Range(0, count).Select(i => TextField.Create($"{i}"))];
        var root = Root();   // 1280 units wide
        var row = ButtonGroup.Create(root, Cells(6), 0);
        // Six cells fit into the 1280 units and nine do not, so scrolling is off at first and has
        // to come on when the row is refreshed.
        Assert.False(row.Get<ScrollView>()!.Enabled);
        row.RefeshButtons(Cells(9));
        ((RectNode)row.Transform).At(0, 0);
        Stage.Frames();
        var last = row.Combines[8];
        Drag(row.Combines[3], -200);
        // The root is 320 pixels wide. After the drag, the right edge of the last cell, its left
        // edge plus its width in pixels, must lie just inside that.
        Assert.InRange(last.Transform.Position.X + last.GetWidth() / 4, 300, 320);
    });

    [Fact]
    public void Columns_grow_upward() => Stage.Run(() =>
    {
        var column = Root().New("column").Fix(Grid.Cell, 500);
        var cells = new[] { "a", "b" }.Select(n => CommonButton.Create(column, new(n, ButtonType.SingleButton))).ToArray();
        // The height follows the same rule as a row's width: 10.869 + 2 × 92.429 = 195.727.
        Assert.Equal(195.727f, column.Add<ButtonGrid>(g => g.sortType = ButtonGrid.SortType.Vertical).Resize(cells), 3);
        Assert.True(cells[1].Transform.Position.Y > cells[0].Transform.Position.Y);
    });

    [Fact]
    public void The_old_radio_button_posts_off_before_the_new_one_posts_on() => Stage.Run(() =>
    {
        Hear(Key);
        var row = ButtonGroup.Create(Root(), ButtonList(3, ButtonType.ExtendToggle), 0);
        Tap(row.Buttons[0]);
        Tap(row.Buttons[1]);
        // A second tap on the selected button turns it off, which this type allows and
        // GroupToggle2 further down does not.
        Tap(row.Buttons[1]);
        Assert.Equal([$"{Key} True 0", $"{Key} False 0", $"{Key} True 1", $"{Key} False 1"], Posted);
        // Selecting one by code also updates the state of the previous one.
        row.Buttons[0].SwitchState(ButtonState.Selected);
        // The first argument finds the button by name. The null name in the new parameters leaves
        // the caption as it is, and only the state changes.
        row.RefeshButton("2", new(null, beginState: ButtonState.Selected));
        Assert.Equal([ButtonState.UnSelected, ButtonState.UnSelected, ButtonState.Selected], row.Buttons.Select(b => b.CurrentState()));

        row.RefeshButtons(ButtonList(2, ButtonType.GroupToggle2));
        Posted.Clear();
        Tap(row.Buttons[0]);
        Tap(row.Buttons[0]);   // It cannot be turned off.
        Assert.Equal([$"{Key} True 0", $"{Key} True 0"], Posted);
    });

    [Fact]
    public void Buttons_are_found_by_their_whole_name() => Stage.Run(() =>
    {
        ButtonParams[] buttons =
            [new("0/0/1", ButtonType.SwitchButton, ButtonState.Enable), new("0", ButtonType.SingleButton, ButtonState.Enable)];
        var row = ButtonGroup.Create(Root(), buttons, 0);
        // The switch shows just 0, the same as the other button's name. The search must use the
        // full string it was created with, or it could disable the wrong button.
        row.RefeshButton("0/0/1", new(null, beginState: ButtonState.Disable));
        Assert.Equal([ButtonState.Disable, ButtonState.Enable], row.Buttons.Select(b => b.CurrentState()));
    });

    [Fact]
    public void A_triple_button_rejects_any_other_number_of_buttons() => Stage.Run(() =>
    {
        // The error has to be announced before the row is built, because the constructor call
        // below logs it.
        LoggedErrors.Expect("TripleButton只能接受三个");
        Hear(UIEvent.IMMEDIATE_COMMAND);
        var row = ButtonGroup.Create(Root(), [TripleButton.Create("x", 0, ButtonList(2))], 0);
        // The rejection itself posts one command, and the tap on the unusable cell must not add
        // another.
        Assert.Single(Posted);
        Assert.Equal(380.438f, row.GetWidth(), 3);
        Tap(row.Combines[0]);   // Its buttons are uninitialized.
        Assert.Single(Posted);
    });

    [Fact]
    public void Long_names_of_bound_objects_keep_their_end() => Stage.Run(() =>
    {
        var cell = BindingButton.Create(0, new("a", ButtonType.SingleButton), new("b", ButtonType.SingleButton), "");
        // The last label is the one that shows the bound object's name; the two buttons have
        // labels of their own.
        var label = cell.Object.AllBelow<Label>().Last();
        cell.SetText("Camera_0001");
        // Three dots and the last eight characters are kept, so the number at the end stays
        // readable. The nine characters of Camera_01 still fit unshortened.
        Assert.Equal("...era_0001", label.Text);
        cell.SetText("Camera_01");
        Assert.Equal("Camera_01", label.Text);
    });

    [Fact]
    public void Removing_a_button_closes_its_gap_and_keeps_its_object() => Stage.Run(() =>
    {
        var row = ButtonGroup.Create(Root(), ButtonList(2), 0);
        var first = row.GetButton(0)!;
        // Indexes outside the row, here -1 and 2 for two buttons, are ignored.
        row.RemoveButton(-1);
        row.RemoveButton(2);
        row.RemoveButton(0);
        Stage.Frames();
        // The removed button is only taken out of the row and is still alive a frame later, so
        // whoever holds it may go on using it.
        Assert.True(first.Alive());
        Assert.Equal(Grid.Gap, X(Assert.Single(row.Buttons)), 0.001f);
        row.RemoveButton(0);
        Assert.Equal(Grid.Gap, row.GetWidth(), 0.001f);
    });

    [Fact]
    public void An_input_area_posts_its_text_once_when_editing_ends() => Stage.Run(() =>
    {
        var key = new EventKey<string, object>("typed");
        Hear(key);
        var area = InputArea.Create("old", key, 7);
        ButtonGroup.Create(Root(), [area], 0);
        Stage.Frames();
        // Three characters are typed but one line is posted, with the finished text and the
        // parameter 7.
        Type(area, "new");
        Assert.Equal([$"{key} new 7"], Posted);
    });
}
