using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The popup list whose items form a row.</summary>
public sealed class HorizontalLayout() : PopupListView<HorizontalLayout>(itemCells: 1)
{
    static HorizontalLayout() => Templates.Add("ui/horizontallayout/horizontallayout", static root =>
    {
        AddFrame(root, isColumn: false);
        root.Add<HorizontalLayout>();
    });
}
