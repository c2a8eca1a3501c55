using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>What all menus rely on: typed keys, refreshing in place, closed rows, and the two kinds of pick.</summary>
public sealed class MenuFormTests : MenuTest
{
    /// <summary>Refreshes its row after every change, as the real menus do.</summary>
    sealed class SampleMenu : Menu
    {
        readonly ClickKey<string> clickKey = new("click");
        readonly ValueKey<string> valueKey = new("value");
        readonly NumberKey<string> numberKey = new("number");
        readonly bool useCombiners;

        public SampleMenu(bool useCombiners = false)
        {
            this.useCombiners = useCombiners;
            On(valueKey, "weight", value => Change(() => Weight = value));
            On(numberKey, "near", value => Change(() => Near = value));
            On(clickKey.With<int>(), (_, index) => Log.Add($"item {index}"));
            OnTap(clickKey, "push", () => Log.Add("push"));
            On(clickKey, "fill", isOn => ColorPick.Show(isOn, color => Change(() => Log.Add($"fill {color.R > color.B}"))));
            On(clickKey, "tint", isOn => ColorPick.Show(isOn, color => Change(() => Log.Add($"tint {color.R > color.B}"))));
            Show();
        }

        public List<string> Log { get; } = [];
        public int Weight { get; set; } = 50;
        public float Near { get; set; } = 1;

        public void Show()
        {
            ButtonParams[] numbers = [Value(Weight, valueKey, "weight"), Number(Near, 0, 10, numberKey, "near")];
            var others = Row(clickKey, Push("push"), Push("item").Posts(clickKey.With<int>(), 7), Toggle("fill"), Toggle("tint"));
            // The number of cells changes in the middle of a drag.
            if (Weight > 52) others = [.. others, Toggle("heavy", true).Posts(clickKey)];
            if (useCombiners) Bottom.Refresh(1, Titled($"at {Weight}", numbers), Many(others));
            else Bottom.Refresh(1, [.. others, .. numbers]);
        }

        void Change(Action change)
        {
            change();
            AfterCommands(nameof(SampleMenu), Bottom.WhileOpen(1, Show));
        }
    }

    [Fact]
    public void A_handler_receives_only_parameters_of_its_type() => Run(() =>
    {
        var menu = new SampleMenu();
        Tap("item", "push");
        Assert.Equal(["item 7", "push"], menu.Log);
        Type("near", "2.5");
        Assert.Equal(2.5f, menu.Near);
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_refresh_updates_the_row_without_interrupting_a_drag(bool useCombiners) => Run(() =>
    {
        var menu = new SampleMenu(useCombiners) { Near = 3 };
        Drag("weight", 80, whileHeld: () =>
        {
            Assert.Equal(58, menu.Weight);
            Assert.Equal("3", TextOf("near"));
            Assert.True(IsOn("heavy"));
        });
        if (useCombiners) Assert.Equal(["at 58"], BottomRow(1)!.Combines[0].GetTexts());
        Drag("weight", -80);
        Assert.Equal(50, menu.Weight);
        Assert.DoesNotContain("heavy", Captions(BottomRow(1)));
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_refresh_does_not_interrupt_typing(bool useCombiners) => Run(() =>
    {
        var menu = new SampleMenu(useCombiners);
        Tap("weight");
        Ui.Type("1");
        menu.Show();
        Ui.Type("2");
        Ui.Key(Key.Enter);
        Assert.Equal(12, menu.Weight);
    });

    [Fact]
    public void A_handler_can_correct_a_typed_value_by_refreshing_at_once() => Run(() =>
    {
        var key = new ValueKey<string>("limited");
        void Show(int value) => Menu.Bottom.Refresh(1, Menu.Value(Math.Min(value, 60), key, "limited"));
        using var listener = key.AddListener((value, _) => Show(value));
        Show(10);
        Type("limited", "90");
        Assert.Equal("60", TextOf("limited"));
    });

    [Fact]
    public void A_deferred_refresh_does_not_reopen_a_closed_row() => Run(() =>
    {
        var menu = new SampleMenu();
        Tap("weight");
        Ui.Type("9");
        Ui.Key(Key.Enter);
        Menu.Bottom.Remove(1);
        Settle();
        Assert.Equal(9, menu.Weight);
        Assert.Null(BottomRow(1));
    });

    [Fact]
    public void The_color_board_belongs_to_the_toggle_that_opened_it() => Run(() =>
    {
        var menu = new SampleMenu(useCombiners: true);
        Tap("fill");
        PickColor(0.05f, 0.5f);
        PickColor(0.66f, 0.5f);   // The refresh after the first pick has kept the board open.
        Tap("tint");
        Assert.False(IsOn("fill"));
        PickColor(0.05f, 0.5f);
        Assert.Equal(["fill True", "fill False", "tint True"], menu.Log);

        UiTree.Tap("关闭");
        Settle();
        Assert.False(IsOn("tint"));
        Tap("tint");
        Assert.Single(SceneObject.All<ColorBoard>());
        Menu.Bottom.Remove(1);
        Settle();
        Assert.Empty(SceneObject.All<ColorBoard>());
    });

    [Fact]
    public void A_target_pick_survives_a_refresh_and_ends_with_its_row() => Run(() =>
    {
        var menu = new SampleMenu();
        var picked = new List<int>();
        TargetPick.StartObject(1, result => picked.Add(result.BindIndex));
        menu.Show();
        Menu.Bottom.Remove(2);
        Settle();
        Assert.Equal(InputMode.FindEntity, InputCom.Get.inputMode);
        EventManager.Post(UIEvent.ON_3D_FIND_OBJ_RESULT, new BindObject { BindIndex = 4 });

        Tap("辅助工具");
        Assert.Equal(InputMode.Standard, InputCom.Get.inputMode);
        EventManager.Post(UIEvent.ON_3D_FIND_OBJ_RESULT, new BindObject { BindIndex = 5 });
        Assert.Equal([4], picked);
    });
}
