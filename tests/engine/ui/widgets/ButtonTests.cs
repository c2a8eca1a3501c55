using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ButtonTests : BusTest
{
    const string Key = "ButtonTests", Other = "ButtonTests2";

    static CommonButton Make(string name, ButtonType type, ButtonState state = ButtonState.Enable, object? parameter = null) =>
        CommonButton.Create(Root().New("cell").Fix(0, 0), new(name, type, state, newEvent: Key, eventParms: parameter));

    [Fact]
    public void A_value_is_dragged_by_the_whole_way_and_posts_each_number_once() => Stage.Run(() =>
    {
        Hear<int, object>(Key);
        var button = Make("50", ButtonType.ValueButton, parameter: "p");
        Drag(button, 30);   // six pixels a frame: less than a step
        Assert.Equal([$"{Key} 51 p", $"{Key} 52 p", $"{Key} 53 p"], Posted);
        Posted.Clear();
        Drag(button, -2000);
        Assert.Equal($"{Key} 0 p", Posted[^1]);
        Assert.Equal("0", button.view.GetText());
    });

    [Theory]
    [InlineData("150", "53", null)]
    [InlineData("", "53", null)]
    [InlineData("53", "53", null)]
    [InlineData("7", "7", "7")]
    [InlineData("100", "100", "100")]
    public void A_typed_value_counts_when_its_editing_ends(string typed, string shown, string? posted) => Stage.Run(() =>
    {
        Hear<int>(Key);
        var button = Make("53", ButtonType.ValueButton);
        Tap(button);
        if (typed == "") Ui.Key(Platform.Key.Backspace);
        foreach (var c in typed) Ui.Type(c.ToString());
        Assert.Empty(Posted);
        Ui.Key(Platform.Key.Enter);
        Assert.Equal(posted == null ? [] : [$"{Key} {posted}"], Posted);
        Assert.Equal(shown, button.view.GetText());
    });

    [Fact]
    public void What_code_writes_is_never_posted() => Stage.Run(() =>
    {
        Hear<int>(Key);
        var button = Make("50", ButtonType.ValueButton);
        button.Refesh(new("20"));
        Drag(button, 10);
        Assert.Equal([$"{Key} 21"], Posted);
        button.Refesh(new("30", ButtonType.ValueButton, ButtonState.Enable, newEvent: Key));
        Type(button, "40");
        Assert.Equal([$"{Key} 21", $"{Key} 40"], Posted);   // once: the listeners went with the old behaviour
        button.Refesh(new("30"));
        button.SwitchState(ButtonState.Disable);
        Type(button, "5");
        Drag(button, 50);
        Assert.Equal("30", button.view.GetText());
        Assert.Equal(2, Posted.Count);
    });

    [Fact]
    public void Decimals_stay_within_their_bounds() => Stage.Run(() =>
    {
        Hear<string>(Key);
        var button = Make("0.5/0/1", ButtonType.InputButton);
        Tap(button);
        Ui.Key(Platform.Key.Escape);
        Assert.Empty(Posted);
        Drag(button, 25);
        Assert.Equal($"{Key} 0.75", Posted[^1]);
        Drag(button, 250);
        Assert.Equal($"{Key} 1.00", Posted[^1]);
        Type(button, "-5");
        Assert.Equal($"{Key} 0", Posted[^1]);
        Assert.Equal("0", button.view.GetText());
        Type(button, "0.25");
        Assert.Equal($"{Key} 0.25", Posted[^1]);

        var free = Make("20", ButtonType.InputButton);
        Type(free, "5000.5");
        Assert.Equal($"{Key} 5000.5", Posted[^1]);
    });

    [Theory]
    [InlineData("0.7", "1")]
    [InlineData("0.5", "1")]
    [InlineData("0.49", "0")]
    [InlineData("-", null)]
    public void A_switch_takes_the_nearer_of_its_numbers(string typed, string? chosen) => Stage.Run(() =>
    {
        Hear<string>(Key);
        var button = Make("0/0/1", ButtonType.SwitchButton);
        Type(button, typed);
        Assert.Equal(chosen == null ? [] : [$"{Key} {chosen}"], Posted);
        Assert.Equal(chosen ?? "0", button.view.GetText());
    });

    [Fact]
    public void A_switch_follows_a_flick_and_no_slow_drag() => Stage.Run(() =>
    {
        Hear<string>(Key);
        var button = Make("0/0/1", ButtonType.SwitchButton);
        Drag(button, 40);   // eight pixels a frame
        Assert.Empty(Posted);
        Drag(button, 100);
        Assert.Equal($"{Key} 1", Posted[^1]);
        Drag(button, -100);
        Assert.Equal($"{Key} 0", Posted[^1]);
    });

    [Fact]
    public void Toggles_show_the_caption_of_their_state() => Stage.Run(() =>
    {
        Hear<bool>(Key);
        var button = Make("暂停/播放", ButtonType.SingleToggle, ButtonState.UnSelected);
        Assert.Equal("暂停", button.view.GetText());
        Tap(button);
        Assert.Equal("播放", button.view.GetText());
        Tap(button);
        Assert.Equal("暂停", button.view.GetText());
        Assert.Equal([$"{Key} True", $"{Key} False"], Posted);
        Assert.Equal("A/B", Make("A/B", ButtonType.SingleButton).view.GetText());
    });

    [Fact]
    public void Shared_events_go_out_first_and_a_key_given_twice_keeps_its_first_parameter() => Stage.Run(() =>
    {
        Hear<bool, object>(Key);
        Hear<bool, object>(Other);
        var button = CommonButton.Create(Root(), new("x", ButtonType.SingleButton, ButtonState.Enable, newEvent: Key, eventParms: 2), [Other, Key], [0, 1]);
        Tap(button);
        Assert.Equal([$"{Other} True 0", $"{Key} True 1"], Posted);
    });

    [Fact]
    public void A_handler_may_take_the_button_away() => Stage.Run(() =>
    {
        Hear<bool>(Other);
        foreach (var type in new[] { ButtonType.SingleButton, ButtonType.SingleToggle, ButtonType.GroupToggle })
        {
            Posted.Clear();
            var button = Make("x", type);
            button.AddEvent(Other);
            void Replace(bool _) => button.Refesh(new("y", ButtonType.SingleButton, ButtonState.Disable));
            EventManager.AddEventListener(Key, Replace);
            var errors = Log.Recent.Count(static l => l.Kind == LogKind.Error);
            Tap(button);
            EventManager.RemoveEventListener(Key, Replace);
            Assert.Equal([$"{Other} True"], Posted);
            Assert.Equal(errors, Log.Recent.Count(static l => l.Kind == LogKind.Error));
            Assert.Equal(("y", ButtonState.Disable), (button.view.GetText(), button.CurrentState()));
        }
    });

    [Fact]
    public void A_disabled_button_takes_the_press_and_posts_nothing() => Stage.Run(() =>
    {
        Hear<bool>(Key);
        foreach (var type in new[] { ButtonType.SingleButton, ButtonType.SmallButton, ButtonType.SingleToggle, ButtonType.ExtendToggle })
        {
            var button = Make("x", type, ButtonState.Disable);
            Tap(button);
            Assert.Equal(ButtonState.Disable, button.CurrentState());
            Assert.Equal(ButtonDefines.disableTextColor, button.view.text.Color);
        }
        Assert.Empty(Posted);
    });
}
