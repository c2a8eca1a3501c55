using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The popup list whose items form a column.</summary>
public sealed class VerticalLayoutView() : PopupListView<VerticalLayoutView>(itemCells: 3)
{
    static VerticalLayoutView() => Templates.Add("ui/verticallayoutview/verticallayoutview", static root =>
    {
        AddFrame(root, isColumn: true);
        root.Add<VerticalLayoutView>();
    });
}
