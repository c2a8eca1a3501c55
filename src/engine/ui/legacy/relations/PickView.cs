using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;

namespace RuruzAdi;

/// <summary>A dialog with two lists to pick from. A tap on the dimmed background closes it.</summary>
public abstract class PickView : BaseView
{
    const int Cells = 5;
    const int Lines = 10;

    RectNode columns = null!;

    private protected static void Register<T>() where T : PickView, new() =>
        Templates.Add(TemplateOf<T>(), static root => root.Fill().Add<T>());

    protected override void Init()
    {
        // A sibling of the dialog, so that taps between the rows do not reach it.
        var bgBtn = rect.New("bgBtn").Fill();
        bgBtn.New("shade").Fill().AddImage(Look.Black with { W = 0.5f }, hitTarget: true);
        bgBtn.Add<PushButton>().Clicked += OnHide;
        var dialog = rect.New("dialog").AsWindow(new(0.5f), Vector2.Zero);
        dialog.Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
        columns = dialog.Row();
    }

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();
    }

    private protected RecyclingList AddList(string heading)
    {
        var column = columns.Row(column: true);
        column.Line(heading, Cells, Align.Middle);
        return column.List(Cells, Lines, static content =>
        {
            var row = content.Button("").Node;
            row.New("nameTe").Place(Grid.Gap, 0, Grid.Wide(3) + Grid.Cell / 2, LegacyWindow.LineHeight).AddLabel(align: Align.Left);
            row.New("indexTe").Fill(Grid.Gap).AddLabel(align: Align.Right).Color = Look.White with { W = 0.6f };
            return row;
        });
    }

    private protected static void Fill<T>(RecyclingList list, IReadOnlyList<T> items, Func<T, (string Name, string Detail)> texts,
        Action<T> pick)
    {
        list.Fill = (row, index) =>
        {
            var (name, detail) = texts(items[index]);
            row.Child("nameTe")!.Get<Label>()!.Text = name;
            row.Child("indexTe")!.Get<Label>()!.Text = detail;
            var button = row.Get<PushButton>()!;
            button.DropListeners();
            button.Clicked += () => pick(items[index]);
        };
        list.Count = items.Count;
        list.View!.Offset = 0;
    }

    /// <summary>Lists the scene's nodes of one type, except the one with the index <paramref name="exclude"/>.</summary>
    private protected static void FillWithNodes<T>(RecyclingList list, int exclude, Action<T> pick) where T : ArchiveBase
    {
        var nodes = Ring.Get.GetGoEntityComs<T>().FindAll(node => node.index != exclude);
        Fill(list, nodes, static node => (node.Object.Name, $"index:{node.index}"), node =>
        {
            if (node.Alive()) pick(node);
        });
    }
}
