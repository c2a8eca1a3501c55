/*
 * Exercises the button types through simulated input and checks what they show and what they post.
 * Most tests build a button with Make, register an event key with Hear, send taps, drags or typed
 * text, and then compare the Posted lines, each made of the key, the value and any parameter. Keys
 * that were not registered leave no line. The keys are static and shared by the tests, so a
 * listener added by hand has to be removed again.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ButtonTests : BusTest
{
    static readonly EventKey<bool> Click = new();
    static readonly EventKey<bool> OtherClick = new();
    static readonly EventKey<bool, object> LabelledClick = new();
    static readonly EventKey<bool, object> RowClick = new();
    static readonly EventKey<int> Value = new();
    static readonly EventKey<int, object> LabelledValue = new();
    static readonly EventKey<string> Text = new();

    /// <summary>
    /// Puts the button in a new cell at the origin of a fresh root. The name doubles as the initial
    /// content: a number for value buttons, or parts separated by slashes for toggles, switches and
    /// bounded inputs.
    /// </summary>
    static CommonButton Make(
        IWidgetKey key, string name, ButtonType type, ButtonState state = ButtonState.Enable, object? parameter = null) =>
        CommonButton.Create(Root().New("cell").Fix(0, 0), new(name, type, state, newEvent: key, eventParms: parameter));

    [Fact]
    public void A_value_follows_the_total_drag_distance_and_posts_each_number_once() => Stage.Run(() =>
    {
        Hear(LabelledValue);
        var button = Make(LabelledValue, "50", ButtonType.ValueButton, parameter: "p");
        Drag(button, 30);   // Six pixels per frame, which is less than one step.
        // Ten pixels make one step, so 30 pixels lead from 50 to 53. The movement has to add up
        // across frames, because a single frame's six pixels would round down to no step at all.
        Assert.Equal([$"{LabelledValue} 51 p", $"{LabelledValue} 52 p", $"{LabelledValue} 53 p"], Posted);
        Posted.Clear();
        // This is 200 steps down from 53, so the value stops at its lower bound 0.
        Drag(button, -2000);
        Assert.Equal($"{LabelledValue} 0 p", Posted[^1]);
        Assert.Equal("0", button.view.GetText());
    });

    [Fact]
    public void A_second_finger_ends_the_drag_of_the_first() => Stage.Run(() =>
    {
        var button = Make(Value, "50", ButtonType.ValueButton);
        var at = ((RectNode)button.Transform).Middle();
        var dragged = at + new Vector2(20, 0);
        Ui.Send(new InputEvent { Kind = InputKind.Down, Position = at, Pointer = 1 });
        Ui.Send(new InputEvent { Kind = InputKind.Move, Position = dragged, Pointer = 1 });
        // The first finger has moved 20 pixels, which is two steps. The second finger lands at the
        // starting point, and if it took over the drag the value would fall back to 50.
        Ui.Send(new InputEvent { Kind = InputKind.Down, Position = at, Pointer = 2 });
        Ui.Send(new InputEvent { Kind = InputKind.Up, Position = dragged, Pointer = 1 });
        Ui.Send(new InputEvent { Kind = InputKind.Up, Position = at, Pointer = 2 });
        Assert.Equal("52", button.view.GetText());
    });

    [Fact]
    public void A_press_ends_when_the_button_is_hidden() => Stage.Run(() =>
    {
        var button = Make(Value, "50", ButtonType.ValueButton);
        var at = ((RectNode)button.Transform).Middle();
        Ui.Press(at);
        Ui.Move(at + new Vector2(20, 0));
        button.Object.Active = false;
        // The press ended when the button was hidden, so this release 200 pixels away must not add
        // 20 more steps to 52.
        Ui.Release(at + new Vector2(200, 0));
        button.Object.Active = true;
        Assert.NotEqual(ButtonState.Pressing, button.CurrentState());
        Tap(button);
        Assert.Equal("52", button.view.GetText());
    });

    /// <summary>
    /// A null in the last column means that nothing is posted. Text that is out of range, empty or
    /// equal to the old value leaves 53 in place, and of these only 150 also shows a tip. Both
    /// bounds are inclusive, as the case of 100 shows for the upper one.
    /// </summary>
    [Theory]
    [InlineData("150", "53", null)]
    [InlineData("", "53", null)]
    [InlineData("53", "53", null)]
    [InlineData("7", "7", "7")]
    [InlineData("100", "100", "100")]
    public void A_typed_value_is_posted_when_editing_ends(string typed, string shown, string? posted) => Stage.Run(() =>
    {
        Hear(Value);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        var button = Make(Value, "53", ButtonType.ValueButton);
        Tap(button);
        // The tap leaves the old text to be replaced by the first character typed, so 7 gives 7
        // and not 537. With nothing to type, a key press has to clear the text instead.
        if (typed == "") Ui.Key(Key.Backspace);
        foreach (var c in typed) Ui.Type(c.ToString());
        // Typing alone posts nothing; the value goes out when Enter ends the edit.
        Assert.Empty(Posted);
        Ui.Key(Key.Enter);
        Assert.Equal(posted == null ? [] : [$"{Value} {posted}"], Posted);
        Assert.Equal(shown, button.view.GetText());
        Assert.Equal(typed == "150" ? ["可输入 0 到 100 之间的数值"] : [], tips);
    });

    [Fact]
    public void Values_set_by_code_are_never_posted() => Stage.Run(() =>
    {
        Hear(Value);
        var button = Make(Value, "50", ButtonType.ValueButton);
        // Only the text is given here, and the button keeps its type and event: the drag of 10
        // pixels then counts from 20 and posts 21.
        button.Refesh(new("20"));
        Drag(button, 10);
        Assert.Equal([$"{Value} 21"], Posted);
        button.Refesh(new("30", ButtonType.ValueButton, ButtonState.Enable, newEvent: Value));
        Type(button, "40");
        Assert.Equal([$"{Value} 21", $"{Value} 40"], Posted);   // Only once: the old behaviour's listeners are gone.
        button.Refesh(new("30"));
        // A disabled value button ignores both typing and dragging, so the text stays 30 and the
        // number of posts stays at two.
        button.SwitchState(ButtonState.Disable);
        Type(button, "5");
        Drag(button, 50);
        Assert.Equal("30", button.view.GetText());
        Assert.Equal(2, Posted.Count);
    });

    [Fact]
    public void Decimals_stay_within_their_bounds() => Stage.Run(() =>
    {
        Hear(Text);
        // The three parts are the start value, the minimum and the maximum.
        var button = Make(Text, "0.5/0/1", ButtonType.InputButton);
        Tap(button);
        // Escape leaves the edit without posting.
        Ui.Key(Key.Escape);
        Assert.Empty(Posted);
        // Each pixel is worth 0.01, so 25 pixels raise 0.5 to 0.75. The next drag would reach 3.25
        // and is held at 1.
        Drag(button, 25);
        Assert.Equal($"{Text} 0.75", Posted[^1]);
        Drag(button, 250);
        Assert.Equal($"{Text} 1.00", Posted[^1]);
        // A typed value below the minimum is replaced by the bound and posted, whereas a value
        // button rejects such input. The bound appears as 0, without the two decimals that a drag
        // produces.
        Type(button, "-5");
        Assert.Equal($"{Text} 0", Posted[^1]);
        Assert.Equal("0", button.view.GetText());
        Type(button, "0.25");
        Assert.Equal($"{Text} 0.25", Posted[^1]);

        // Without the two extra parts there are no bounds, so a large number passes unchanged.
        var free = Make(Text, "20", ButtonType.InputButton);
        Type(free, "5000.5");
        Assert.Equal($"{Text} 5000.5", Posted[^1]);
    });

    /// <summary>
    /// The choices are 0 and 1, and a tie such as 0.5 goes to the higher one. The case of 0.49
    /// posts 0 although the switch already stands at 0. Text that is not a number posts nothing and
    /// restores the old choice.
    /// </summary>
    [Theory]
    [InlineData("0.7", "1")]
    [InlineData("0.5", "1")]
    [InlineData("0.49", "0")]
    [InlineData("-", null)]
    public void A_switch_takes_the_nearer_of_its_numbers(string typed, string? chosen) => Stage.Run(() =>
    {
        Hear(Text);
        var button = Make(Text, "0/0/1", ButtonType.SwitchButton);
        Type(button, typed);
        Assert.Equal(chosen == null ? [] : [$"{Text} {chosen}"], Posted);
        Assert.Equal(chosen ?? "0", button.view.GetText());
    });

    [Fact]
    public void A_switch_follows_a_flick_but_not_a_slow_drag() => Stage.Run(() =>
    {
        Hear(Text);
        var button = Make(Text, "0/0/1", ButtonType.SwitchButton);
        Drag(button, 40);   // Eight pixels per frame.
        Assert.Empty(Posted);
        // At five frames per drag this is 20 pixels per frame, fast enough to count as a flick.
        // The direction decides which number is chosen.
        Drag(button, 100);
        Assert.Equal($"{Text} 1", Posted[^1]);
        Drag(button, -100);
        Assert.Equal($"{Text} 0", Posted[^1]);
    });

    [Fact]
    public void Toggles_show_the_caption_of_their_state() => Stage.Run(() =>
    {
        Hear(Click);
        // The part before the slash is the caption while unselected, the part after it the caption
        // while selected. A plain button shows the same kind of text whole, slash included.
        var button = Make(Click, "暂停/播放", ButtonType.SingleToggle, ButtonState.UnSelected);
        Assert.Equal("暂停", button.view.GetText());
        Tap(button);
        Assert.Equal("播放", button.view.GetText());
        Tap(button);
        Assert.Equal("暂停", button.view.GetText());
        Assert.Equal([$"{Click} True", $"{Click} False"], Posted);
        Assert.Equal("A/B", Make(Click, "A/B", ButtonType.SingleButton).view.GetText());
    });

    [Fact]
    public void Shared_events_are_posted_first_and_a_key_given_twice_keeps_its_first_parameter() => Stage.Run(() =>
    {
        Hear(LabelledClick);
        Hear(RowClick);
        var parms = new ButtonParams("x", ButtonType.SingleButton, ButtonState.Enable, newEvent: LabelledClick, eventParms: 2);
        // Keys and parameters of the two arrays are paired by index. LabelledClick comes with 1
        // here and with 2 in the button's own parameters; it is posted once, with the 1.
        var button = CommonButton.Create(Root(), parms, [RowClick, LabelledClick], [0, 1]);
        Tap(button);
        Assert.Equal([$"{RowClick} True 0", $"{LabelledClick} True 1"], Posted);
    });

    [Fact]
    public void A_handler_may_replace_the_button() => Stage.Run(() =>
    {
        Hear(OtherClick);
        foreach (var type in new[] { ButtonType.SingleButton, ButtonType.SingleToggle, ButtonType.GroupToggle })
        {
            Posted.Clear();
            var button = Make(Click, "x", type);
            button.AddEvent(OtherClick);
            // This runs in the middle of the button's own click. The second event must still be
            // posted afterwards, and the click must not overwrite the new caption or the disabled
            // state.
            void Replace(bool _) => button.Refesh(new("y", ButtonType.SingleButton, ButtonState.Disable));
            EventManager.AddEventListener(Click, Replace);
            Tap(button);
            // Click outlives this button, so without the removal the next pass would also call the
            // handler of the previous one.
            EventManager.RemoveEventListener(Click, Replace);
            Assert.Equal([$"{OtherClick} True"], Posted);
            Assert.Equal(("y", ButtonState.Disable), (button.view.GetText(), button.CurrentState()));
        }
    });

    [Fact]
    public void A_disabled_button_consumes_the_press_and_posts_nothing() => Stage.Run(() =>
    {
        Hear(Click);
        foreach (var type in new[] { ButtonType.SingleButton, ButtonType.SmallButton, ButtonType.SingleToggle, ButtonType.ExtendToggle })
        {
            var button = Make(Click, "x", type, ButtonState.Disable);
            Tap(button);
            Assert.Equal(ButtonState.Disable, button.CurrentState());
            Assert.Equal(ButtonDefines.disableTextColor, button.view.text.Color);
        }
        Assert.Empty(Posted);
    });

    [Fact]
    public void The_stepping_button_cycles_through_its_steps_and_keeps_its_place_while_disabled() => Stage.Run(() =>
    {
        Hear(Value);
        var cell = CommonButton.Bare(Root().New("cell").Fix(0, 0));
        var stepper = new OverViewToggle(cell.Object);
        stepper.AddEvent(Value);
        Stage.Frames();
        Tap(cell);
        Tap(cell);
        // The taps before this post 3 and then wrap round to 0. The tap while disabled must not
        // advance the cycle, so the first one after enabling posts 1 and not 2.
        stepper.SwitchState(ButtonState.Disable);
        Tap(cell);
        stepper.Enable();
        Tap(cell);
        Assert.Equal([$"{Value} 3", $"{Value} 0", $"{Value} 1"], Posted);
    });
}
