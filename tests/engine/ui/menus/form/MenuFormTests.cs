/*
 * Checks the behavior that menus share by driving a small sample menu that holds its own numbers
 * and log. Its handlers change the state and report to EngineChangeCom. Once Settle has run, the
 * builders given to Bottom.Open have made the rows again from the new state. The tests then read
 * captions, toggles and the log, and also watch drags, typing, the color board and the target pick
 * for an interruption by such a refresh. Row 1 holds the sample cells, and row 2 is the branch
 * that one of them opens.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;

namespace Tovix.Tests;

/// <summary>What all menus rely on: typed keys, refreshing in place, closed rows, and the two kinds of pick.</summary>
public sealed class MenuFormTests : MenuTest
{
    /// <summary>Keeps its own state in place of the engine.</summary>
    sealed class SampleMenu : Menu
    {
        /// <summary>
        /// One click key serves several cells. Handlers are told apart by the posted string, such
        /// as "push" or "fill", and With&lt;int&gt;() gives a key for handlers that take a number.
        /// </summary>
        readonly ClickKey<string> clickKey = new("click");
        readonly ValueKey<string> valueKey = new("value");
        readonly NumberKey<string> numberKey = new("number");

        public SampleMenu(bool useCombiners = false)
        {
            // The handler reports the change while the drag or the typing is still going on, so
            // each new value causes a refresh under the user's hand.
            On(valueKey, "weight", value => Change(() => Weight = value));
            On(numberKey, "near", value => Change(() => Near = value));
            On(clickKey.With<int>(), (_, index) => Log.Add($"item {index}"));
            OnTap(clickKey, "push", () => Log.Add("push"));
            // The log keeps only whether red exceeds blue, so a test can tell two picks apart
            // without knowing the exact colors.
            On(clickKey, "fill", isOn => ColorPick.Show(isOn, () => null, color => Change(() => Log.Add($"fill {color.R > color.B}"))));
            On(clickKey, "tint", isOn => ColorPick.Show(isOn, () => null, color => Change(() => Log.Add($"tint {color.R > color.B}"))));
            // The builder gives null above 50, which takes row 2 away without closing it: at 51
            // the row is gone, and back at 50 it shows "leaf" again.
            On(clickKey, "branch", isOn => Bottom.Open(2, isOn, () => Weight > 50 ? null : Row(clickKey, Push("leaf"))));
            // Both forms show the same cells, once inside combined blocks and once as a flat list,
            // so that a refresh is tried on each structure.
            if (useCombiners) Bottom.Open(1, true, () => [Titled($"at {Weight}", Numbers()), Many(Others())]);
            else Bottom.Open(1, true, () => [.. Others(), .. Numbers()]);
        }

        public List<string> Log { get; } = [];
        public int Weight { get; set; } = 50;
        public float Near { get; set; } = 1;

        ButtonParams[] Numbers() => [Value(Weight, valueKey, "weight"), Number(Near, 0, 10, numberKey, "near")];

        ButtonParams[] Others()
        {
            ButtonParams[] buttons =
                [Push("push"), Push("item").Posts(clickKey.With<int>(), 7), Toggle("fill"), Toggle("tint"), Toggle("branch")];
            // The number of cells changes in the middle of a drag.
            return Row(clickKey, Weight > 52 ? [.. buttons, Toggle("heavy", true)] : buttons);
        }

        /// <summary>
        /// The state has to change before the report, because the builders read it when the rows
        /// are made again.
        /// </summary>
        static void Change(Action change)
        {
            change();
            EngineChangeCom.Get.Report();
        }
    }

    /// <summary>
    /// For state that a test sets directly: no handler reports it, so the refresh has to be asked
    /// for and waited for here.
    /// </summary>
    static void ReportChange()
    {
        EngineChangeCom.Get.Report();
        Settle();
    }

    [Fact]
    public void A_handler_receives_only_parameters_of_its_type() => Run(() =>
    {
        var menu = new SampleMenu();
        Tap("item", "push");
        // The exact list shows that the 7 reached only the number handler and "push" only the
        // string handler.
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
        // Ten pixels count as one, so 80 pixels lead from 50 to 58. On the way the value passes 52
        // and "heavy" joins the row, yet the drag has to go on to its end.
        Drag("weight", 80, whileHeld: () =>
        {
            Assert.Equal(58, menu.Weight);
            Assert.Equal("3", TextOf("near"));
            Assert.True(IsOn("heavy"));
        });
        // The title is built from the weight, so the combined block must have been updated too,
        // not only the dragged cell.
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
        // The refresh falls between the two digits. If it ended or replaced the text field, the
        // result would not be 12.
        ReportChange();
        Ui.Type("2");
        Ui.Key(Key.Enter);
        Assert.Equal(12, menu.Weight);
    });

    [Fact]
    public void A_value_that_the_engine_does_not_accept_is_shown_as_it_is() => Run(() =>
    {
        var key = new ValueKey<string>("limited");
        // The listener reports a change but stores nothing, so the builder gives 60 again and the
        // typed 90 has to disappear from the cell.
        using var listener = key.AddListener(static (_, _) => EngineChangeCom.Get.Report());
        Menu.Bottom.Open(1, true, () => [Menu.Value(60, key, "limited")]);
        Type("limited", "90");
        Assert.Equal("60", TextOf("limited"));
    });

    [Fact]
    public void Rows_are_built_again_only_when_a_dragging_hand_pauses() => Run(() =>
    {
        var builds = 0;
        var key = new ValueKey<string>("dragged");
        using var listener = key.AddListener(static (_, _) => EngineChangeCom.Get.Report());
        Menu.Bottom.Open(1, true, () =>
        {
            builds++;
            return [Menu.Value(0, key, "dragged")];
        });
        Settle();
        var at = ((RectNode)Button("dragged").Transform).Middle();
        Ui.Move(at);
        Ui.Press(at);
        Settle();
        // Opening the row and pressing have built it already, so the count starts again just
        // before the moves.
        builds = 0;
        // None of the ten moves may build the row. The pause in Settle then makes a single build
        // for them together.
        for (var step = 1; step <= 10; step++) Ui.Move(at + new Vector2(10 * step, 0));
        Assert.Equal(0, builds);
        Settle();
        Assert.Equal(1, builds);
        Ui.Release(at + new Vector2(100, 0));
    });

    [Fact]
    public void A_toggle_stays_on_until_its_row_closes() => Run(() =>
    {
        var menu = new SampleMenu();
        Tap("branch");
        Assert.Equal(["leaf"], Captions(BottomRow(2)));
        // At 51 the builder of row 2 gives null. The toggle stays on all the same, because the row
        // is only empty and has not been removed.
        menu.Weight = 51;
        ReportChange();
        Assert.Equal((null, true), (BottomRow(2), IsOn("branch")));
        menu.Weight = 50;
        ReportChange();
        Assert.Equal(["leaf"], Captions(BottomRow(2)));
        Menu.Bottom.Remove(2);
        Assert.False(IsOn("branch"));
    });

    [Fact]
    public void A_change_does_not_reopen_a_closed_row() => Run(() =>
    {
        var menu = new SampleMenu();
        Tap("weight");
        Ui.Type("9");
        Ui.Key(Key.Enter);
        // The row is removed before Settle, so a refresh that is still waiting after Enter finds
        // it closed and must not bring it back.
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
        // A pick at 0.05 has more red than blue and one at 0.66 more blue than red, which the log
        // shows as True and False.
        PickColor(0.05f, 0.5f);
        PickColor(0.66f, 0.5f);   // The refresh after the first pick has kept the board open.
        // The second toggle takes the board over: "fill" goes off, and the next pick is logged for
        // "tint" alone.
        Tap("tint");
        Assert.False(IsOn("fill"));
        PickColor(0.05f, 0.5f);
        Assert.Equal(["fill True", "fill False", "tint True"], menu.Log);

        UiTree.Tap("关闭");
        Settle();
        Assert.False(IsOn("tint"));
        Tap("tint");
        Assert.Single(SceneObject.All<ColorBoard>());
        // The board is open for a toggle in row 1, so it has to go when that row is removed.
        Menu.Bottom.Remove(1);
        Settle();
        Assert.Empty(SceneObject.All<ColorBoard>());
    });

    [Fact]
    public void A_target_pick_survives_a_refresh_and_ends_with_its_row() => Run(() =>
    {
        _ = new SampleMenu();
        var picked = new List<int>();
        TargetPick.StartObject(1, result => picked.Add(result.BindIndex));
        // Neither the removal of another row nor a refresh may end the pick that was started for
        // row 1.
        Menu.Bottom.Remove(2);
        ReportChange();
        Assert.Equal(InputMode.FindEntity, InputCom.Get.inputMode);
        // The result is posted by hand in place of a tap on an object in the scene.
        EventManager.Post(UIEvent.ON_3D_FIND_OBJ_RESULT, new BindObject { BindIndex = 4 });

        Tap("辅助工具");
        Assert.Equal(InputMode.Standard, InputCom.Get.inputMode);
        // The pick has ended with the change of menu, so the 5 must not reach the callback and the
        // list stays at 4.
        EventManager.Post(UIEvent.ON_3D_FIND_OBJ_RESULT, new BindObject { BindIndex = 5 });
        Assert.Equal([4], picked);
    });
}
