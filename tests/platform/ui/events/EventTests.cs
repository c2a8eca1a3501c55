/*
 * Drives the UI's event handling with simulated input and checks who receives an event, who is
 * selected and what the controls report. A typical test builds controls on a fresh canvas, places
 * them at known pixels, sends input through Ui and then reads recorded events, control values or
 * the UI tree. Input runs frames by itself, while direct changes to the tree are often followed by
 * Stage.Frames before positions are used.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class EventTests
{
    /// <summary>Records the pointer events that it receives.</summary>
    sealed class PointerRecorder : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit
    {
        /// <summary>
        /// Replaceable, so that a test can hand in its own list and keep hold of the record.
        /// </summary>
        public List<string> Received = [];
        public Action? AtDown;
        public Action? AtUp;

        void Say(string what) => Received.Add($"{Object.Name} {what}");
        public void PointerDown(PointerEvent e)
        {
            Say("down");
            AtDown?.Invoke();
        }
        public void PointerUp(PointerEvent e)
        {
            Say("up");
            AtUp?.Invoke();
        }
        public void PointerClick(PointerEvent e) => Say("click");
        public void PointerEnter(PointerEvent e) => Say("enter");
        public void PointerExit(PointerEvent e) => Say("exit");
    }

    /// <summary>
    /// Counts before it throws, so the count shows that a key arrived even though its handling
    /// failed.
    /// </summary>
    sealed class BrokenControl : Component, IKeyDown
    {
        public int Keys;

        public bool KeyDown(Key key)
        {
            Keys++;
            throw new InvalidOperationException("no such key");
        }
    }

    [Fact]
    public void An_event_at_which_a_control_fails_does_not_end_the_frame() => Stage.Run(() =>
    {
        LoggedErrors.Expect("no such key");
        var control = Ui.Canvas().Plate().Object.Add<BrokenControl>();
        UiEvents.Selected = (RectNode)control.Transform;
        Ui.Key(Key.Up);
        Ui.Key(Key.Down);
        // The second key must still arrive after the first one threw. The key-up events add
        // nothing, as the control only handles key down.
        Assert.Equal(2, control.Keys);
    });

    [Fact]
    public void A_press_bubbles_to_the_first_handler() => Stage.Run(() =>
    {
        var received = new List<string>();
        var cell = Ui.Canvas().Cell("cell").At(0, 0);
        cell.Add<PointerRecorder>(e => e.Received = received);
        // This child covers the cell and takes the hit but has no handlers, so the events must
        // climb to the cell. The second tap lands outside and adds only the exit.
        cell.New("deaf").Fill().Add<Image>(i => i.HitTarget = true);
        Ui.Tap(new(40, 40));
        Ui.Tap(new(300, 180));
        Assert.Equal(["cell enter", "cell down", "cell up", "cell click", "cell exit"], received);
    });

    [Fact]
    public void Events_consumed_by_the_UI_do_not_reach_the_scene() => Stage.Run(() =>
    {
        var button = Ui.Canvas().Button("a").Node.At(0, 0);
        bool Taken(Action act)
        {
            act();
            // The events of the last frame can still be read after it has run. Assert.Single also
            // makes sure that the action sent exactly one.
            return Assert.Single(Input.Events.ToArray()).Taken;
        }
        var on = button.Middle();
        var off = new Vector2(300, 180);
        Ui.Move(off);
        Assert.False(Taken(() => Ui.Move(on)));   // The scene must see the pointer leave.
        Assert.True(Taken(() => Ui.Move(on + Vector2.One)));
        Assert.True(Taken(() => Ui.Press(on)));
        // The press began on the button, so the UI keeps the pointer until the release, even away
        // from the button.
        Assert.True(Taken(() => Ui.Move(off)));
        Assert.True(Taken(() => Ui.Release(off)));
        // The reverse case: a press on empty ground belongs to the scene, and so do the move over
        // the button and the release there.
        Assert.False(Taken(() => Ui.Press(off)));
        Assert.False(Taken(() => Ui.Move(on)));
        Assert.False(Taken(() => Ui.Release(on)));
    });

    [Fact]
    public void A_press_selects_a_control_and_a_press_elsewhere_clears_the_selection() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var button = root.Button("a").Node.At(0, 0);
        // Covers 200 to 250 by 100 to 150, so the later press at (310, 190) misses the plate as
        // well as the button.
        root.Plate().At(200, 100).Size = new(50, 50);
        Ui.Press(new(40, 40));
        Assert.Same(button, UiEvents.Selected);
        Ui.Release(new(40, 40));
        Assert.Same(button, UiEvents.Selected);
        // The selection is already cleared in the frame in which a touch begins in the viewport.
        Ui.Press(new(310, 190));
        Assert.Null(UiEvents.Selected);
        Assert.Equal(TouchPhase.Began, Input.Touches[0].Phase);
        Ui.Release(new(310, 190));
    });

    [Fact]
    public void The_old_toggle_of_a_group_reports_off_before_the_new_one_reports_on() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var group = root.Add<ToggleGroup>();
        var a = root.Toggle("A", group);
        var b = root.Toggle("B", group);
        (a.Node.At(0, 0), b.Node.At(100, 0)).ToString();
        a.IsOn = true;
        var said = new List<string>();
        // Each handler notes its own new state and the other toggle's state at that moment. "A
        // False True" therefore proves that both states have changed before the first event goes
        // out.
        a.Changed += on => said.Add($"A {on} {b.IsOn}");
        b.Changed += on => said.Add($"B {on} {a.IsOn}");
        Ui.Tap(b.Node.Middle());
        Assert.Equal(["A False True", "B True False"], said);
        said.Clear();
        Ui.Tap(b.Node.Middle());   // It stays on and raises its event again.
        // Lights a and puts b out without an event, so the list still holds only the entry from
        // the tap before.
        a.SetSilently(true);
        Assert.Equal(["B True False"], said);
        Assert.False(b.IsOn);
        // Now a tap on the lit toggle may put it out, which leaves the group with no lit toggle.
        group.AllowNone = true;
        Ui.Tap(a.Node.Middle());
        Assert.Equal((false, null), (a.IsOn, group.Lit));
    });

    [Fact]
    public void A_click_may_destroy_its_own_row() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var row = root.Plate().At(0, 0);
        var button = row.Button("away");
        button.Clicked += () =>
        {
            // The handler goes on to use the button after destroying the row that holds it. That
            // must not throw, and neither the text nor a painted pixel may remain afterwards.
            row.Object.Destroy();
            button.Face!.Color = Look.Lit;
        };
        Stage.Frames();
        Ui.Tap(button.Node.Middle());
        Assert.DoesNotContain(UiTree.Read(), i => i.Text == "away");
        Assert.Equal(Vector4.Zero, Pixel(root, 40, 40));
    });

    [Fact]
    public void Dragging_a_long_row_scrolls_it_and_clicks_nothing() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var scroll = root.ScrollRow(3);
        ((RectNode)scroll.Transform).At(0, 0);
        var clicks = 0;
        for (var i = 0; i < 14; i++) scroll.Content!.Button($"{i}").Clicked += () => clicks++;
        Stage.Frames();
        Ui.Drag(new(200, 40), new(100, 40));
        // Dragging 100 pixels to the left scrolls by 100. The press began on a button, but
        // scrolling cancels its click.
        Assert.Equal((100, 0), ((int)MathF.Round(scroll.Offset), clicks));
        Ui.Send(new InputEvent { Kind = InputKind.Wheel, Position = new(100, 40), Wheel = new(0, -1) });
        Assert.Equal(100 + Grid.Step, scroll.Offset, 2);
        // The two drags ask for up to 600 pixels back, and the offset stops at 0.
        Ui.Drag(new(10, 40), new(310, 40));
        Ui.Drag(new(10, 40), new(310, 40));
        Assert.Equal(0, scroll.Offset, 3);   // Clamped at the end.
        // An ordinary tap after the drags clicks again, so only the drags lost their clicks.
        Ui.Tap(new(40, 40));
        Assert.Equal(1, clicks);
    });

    [Fact]
    public void A_value_cell_opens_by_a_tap_and_not_by_a_drag() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var scroll = root.ScrollRow(3);
        ((RectNode)scroll.Transform).At(0, 0);
        for (var i = 0; i < 9; i++) scroll.Content!.Cell("");
        var field = scroll.Content!.Field("50");
        var cell = (RectNode)field.Transform.Parent!;
        // The cell was added after nine others; moving it to the front puts it under the pointer
        // positions used below.
        cell.ToFirst();
        // Like a value cell, it disables editing and scrolling while pressed.
        cell.Add<PointerRecorder>(e =>
        {
            // Both are switched off only between down and up, so they are enabled again when the
            // tap is over and editing can open.
            e.AtDown = () => field.Enabled = scroll.Enabled = false;
            e.AtUp = () => field.Enabled = scroll.Enabled = true;
        });
        Stage.Frames();
        Ui.Drag(new(30, 40), new(60, 40));
        Assert.False(UiEvents.Editing);
        Assert.Equal(0, scroll.Offset);
        Ui.Tap(new(30, 40));
        Assert.True(UiEvents.Editing);
    });

    [Fact]
    public void A_shaky_tap_still_clicks_a_button() => Stage.Run(() =>
    {
        var clicks = 0;
        var scroll = Ui.Canvas().ScrollRow(2);   // The content fits, so nothing scrolls.
        ((RectNode)scroll.Transform).At(0, 0);
        var button = scroll.Content!.Button("a");
        Stage.Frames();
        button.Clicked += () => clicks++;
        // The pointer travels about 57 pixels but is released on the same button, which still
        // counts as a click.
        Ui.Drag(new(20, 20), new(60, 60));
        Assert.Equal(1, clicks);
        Ui.Drag(new(20, 20), new(200, 100));   // Released outside the button.
        button.Interactable = false;
        Ui.Tap(new(20, 20));
        // Neither the release outside nor the tap on the disabled button has added to the one
        // click.
        Assert.Equal(1, clicks);
    });

    [Fact]
    public void The_wheel_and_other_buttons_are_consumed_only_over_the_UI() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        root.Button("a").Node.At(0, 0);
        Ui.Tap(new(20, 20));
        Ui.Send(new InputEvent { Kind = InputKind.Wheel, Position = new(20, 20), Wheel = new(0, 1) });
        Assert.True(Input.Events[0].Taken);
        // The wheel over the button leaves the selection made by the tap alone; over empty ground
        // it goes to the scene and clears the selection.
        Assert.NotNull(UiEvents.Selected);
        Ui.Send(new InputEvent { Kind = InputKind.Wheel, Position = new(300, 150), Wheel = new(0, 1) });
        Assert.False(Input.Events[0].Taken);
        Assert.Null(UiEvents.Selected);
        Stage.Frames(10);
    });

    [Fact]
    public void A_slider_accounts_for_the_canvas_scale() => Stage.Run(() =>
    {
        var slider = Ui.Canvas(scale: 0.5f).Slider(4);
        slider.Node.At(0, 0);
        var track = (RectNode)slider.Knob!.Parent!;
        Ui.Tap(track.Middle());
        Assert.Equal(0.5f, slider.Value, 3);
        slider.Direction = SliderDirection.RightToLeft;
        // From right to left the value grows towards the left, so a quarter of the track to the
        // right of the middle gives 0.5 - 0.25 = 0.25. WorldBox is in pixels and so already
        // includes the canvas scale.
        Ui.Drag(slider.Knob.Middle(), track.Middle() + new Vector2(track.WorldBox.Size.X / 4, 0));
        Assert.Equal(0.25f, slider.Value, 3);
        Ui.Drag(slider.Knob.Middle(), slider.Knob.Middle() + new Vector2(2, 0));   // Below the usual drag threshold.
        // Two pixels to the right lower the value by 2 over the track width; on a track 100 pixels
        // wide that would be 0.02.
        Assert.Equal(0.25f - 2 / track.WorldBox.Size.X, slider.Value, 3);
    });

    [Fact]
    public void A_dropdown_closes_at_a_press_elsewhere_and_takes_the_option_pressed() => Stage.Run(() =>
    {
        var dropdown = Ui.Canvas(scale: 0.25f).Dropdown(2, 0, "a", "b", "c");
        // These are canvas units: at a scale of 0.25 the node lands at pixel (5, 125).
        dropdown.Node.At(20, 500);
        var said = new List<int>();
        dropdown.Changed += said.Add;
        Ui.Tap(dropdown.Node.Middle());
        Assert.Contains(UiTree.Read(), i => i.Text == "c" && i.Reach);
        Ui.Tap(new(310, 5));
        Assert.DoesNotContain(UiTree.Read(), i => i.Text == "c");
        Ui.Tap(dropdown.Node.Middle());
        UiTree.Tap("c");
        Stage.Frames(2);
        // The single entry is the index of "c". Opening the list and closing it by a press
        // elsewhere have reported nothing.
        Assert.Equal([2], said);
        Assert.Equal("c", dropdown.View!.Text);
    });

    [Fact]
    public void Copies_refer_to_their_own_children_and_raise_no_events() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var row = root.Row();
        var group = root.Add<ToggleGroup>();
        var said = 0;
        var toggle = row.Toggle("t", group);
        toggle.IsOn = true;
        toggle.Changed += _ => said++;
        row.Slider(3, 0.5f).Changed += _ => said++;
        row.Field("text", 2).Changed += _ => said++;
        var copy = (RectNode)row.Object.Copy(root).Transform;
        Stage.Frames();
        var slider = copy.Object.Below<Slider>()!;
        var field = copy.Object.Below<TextInput>()!;
        Assert.Equal((0.5f, "text", 0), (slider.Value, field.Text, said));
        // A group lights one toggle at a time, so the original stays on and its copy comes out
        // off.
        Assert.Equal((true, false), (toggle.IsOn, copy.Object.Below<Toggle>()!.IsOn));
        // References to nodes inside the row must point at the copied nodes; otherwise moving the
        // copy's slider would move the original's knob.
        Assert.True(slider.Knob!.IsWithin(copy) && field.View!.Transform.IsWithin(copy));
        Assert.Equal(row.Size, copy.Size);
        slider.Value = 1;
        Assert.Equal(0.5f, row.Object.Below<Slider>()!.Value);
    });

    /// <summary>Reads a premultiplied pixel directly from the painted sheets.</summary>
    static Vector4 Pixel(RectNode node, int x, int y)
    {
        // Returns the first layer's pixel with any alpha and blends nothing. Layers without a
        // sheet are skipped, and zero means that no sheet has paint there.
        foreach (var layer in node.Object.Above<Canvas>()!.Sheets.Layers)
            if (layer.Sheet?[x, y] is { W: > 0 } color) return color;
        return default;
    }
}
