using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public class ListTests : BusTest
{
    static string[] Seen(Component list) => [.. list.Object.AllBelow<Label>().Select(static l => l.Text)];

    [Fact]
    public void The_popup_shows_what_was_asked_last_and_tells_which_was_tapped() => Stage.Run(() =>
    {
        var tapped = new List<int>();
        VerticalLayoutView.SetShow(new(160, 190, 0), isPivotUp: true).SetStrArr(["a", "b", "c", "d", "e"]).SetAction(tapped.Add);
        var view = VerticalLayoutView.SetShow(new(160, 190, 0), isPivotUp: true).SetStrArr(["x", "y"]);
        Stage.Frames();
        Assert.Equal(["x", "y"], Seen(view));
        Assert.Equal(2, view.Object.AllBelow<PushButton>().Count);
        Tap(view.Object.AllBelow<PushButton>()[1]);
        Assert.Equal([1], tapped);   // the callback stays until it is replaced

        // Standing above its button, the first text is the lowest.
        VerticalLayoutView.SetShow(new(160, 10, 0), isPivotUp: false).SetStrArr(["x", "y"]);
        Stage.Frames();
        var items = view.Object.AllBelow<PushButton>().OrderBy(static b => b.Transform.Position.Y).Select(static b => b.Object.Below<Label>()!.Text);
        Assert.Equal(["x", "y"], items);
        view.SetStrArr([]);
        Assert.False(view.Object.Active);
        VerticalLayoutView.SetHide();
    });

    [Fact]
    public void A_list_on_a_panel_chooses_one_or_several() => Stage.Run(() =>
    {
        var taps = 0;
        var root = Root(0.2f);
        var one = DynamicLayout.Make(root).SetStrArr(["a", "b", "c"], _ => taps++);
        Stage.Frames();
        Assert.Equal("a", one.GetSelectItem()!.des);
        Tap(one.Object.AllBelow<PushButton>()[1]);
        Assert.Equal("b", one.GetSelectItem()!.des);
        one.SetSelectItem("c");
        Assert.Equal("c", one.GetSelectItem()!.des);
        one.SetSelectItem("elsewhere");
        Assert.Null(one.GetSelectItem());
        one.Object.Destroy();

        var many = DynamicLayout.Make(root, isSingleSelect: false).SetStrArr(["a", "b"], _ => taps++);
        Stage.Frames();
        Tap(many.Object.AllBelow<PushButton>()[0]);
        Assert.Null(many.GetSelectItem());
        Tap(many.Object.AllBelow<PushButton>()[0]);
        Assert.Equal("a", many.GetSelectItem()!.des);
        Assert.Equal(3, taps);
    });

    [Fact]
    public void The_colour_dialog_is_one_and_serves_who_opened_it_last() => Stage.Run(() =>
    {
        var (first, second) = (0, 0);
        var view = TovixColorPickerView.SetShow(_ => first++);
        Assert.Same(view, TovixColorPickerView.SetShow(_ => second++));
        view.SetColor(new(0.2f, 0.4f, 0.6f, 1));
        Assert.Equal((0, 1), (first, second));
        Stage.Frames();
        Tap(view.colorPicker.closeBtn);
        Assert.False(view.Object.Active);
    });
}
