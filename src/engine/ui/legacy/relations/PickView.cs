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

    private protected ChoiceList AddList(string heading)
    {
        var column = columns.Row(column: true);
        column.Line(heading, Cells, Align.Middle);
        return new(column, Cells, Lines);
    }

    /// <summary>Lists the scene's nodes of one type, except the one with the index <paramref name="exclude"/>.</summary>
    private protected static void ShowNodes<T>(ChoiceList list, int exclude, Action<T> pick) where T : ArchiveBase
    {
        var nodes = Ring.Get.GetGoEntityComs<T>().FindAll(node => node.index != exclude);
        list.Show(nodes, static node => $"{Menu.NodeLabel(node.Object.Name)}  index:{node.index}", node =>
        {
            if (node.Alive()) pick(node);
        });
    }
}
