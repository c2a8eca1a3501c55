using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A row of equally wide toggles, each of which shows a page below it. At most one is on.</summary>
sealed class TabBar(RectNode parent, int cells)
{
    readonly ToggleGroup group = parent.Row().Add<ToggleGroup>(static added => added.AllowNone = true);

    /// <param name="build">Fills the page, which is a column.</param>
    public Toggle Add(string caption, Action<RectNode> build)
    {
        var page = parent.Row(column: true);
        build(page);
        page.Object.Active = false;
        var row = (RectNode)group.Transform;
        var tab = row.Toggle(caption, group);
        tab.Changed += isOn => page.Object.Active = isOn;
        foreach (var child in row.Children) ((RectNode)child).Size = new(cells * Grid.Step / row.Children.Count - Grid.Gap, Grid.Cell);
        return tab;
    }

    public void Close() => group.Lit?.IsOn = false;
}
