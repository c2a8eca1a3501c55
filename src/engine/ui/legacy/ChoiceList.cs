using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A scrolling list of captions in which the one that was tapped last is highlighted.</summary>
sealed class ChoiceList(RectNode parent, int cells, int lines)
{
    readonly RecyclingList list = parent.List(cells, lines, static content => content.Button("").Node);

    public void Clear() => list.Count = 0;

    /// <param name="chosen">The index of the item that is highlighted at first, or -1.</param>
    public void Show<T>(IReadOnlyList<T> items, Func<T, string> caption, Action<T> choose, int chosen = -1)
    {
        list.Fill = (row, index) =>
        {
            row.Object.Below<Label>(hidden: true)!.Text = caption(items[index]);
            row.Get<Image>()!.Color = index == chosen ? Look.Lit : Look.Dark;
            var button = row.Get<PushButton>()!;
            button.DropListeners();
            button.Clicked += () =>
            {
                chosen = index;
                list.Refresh();
                choose(items[index]);
            };
        };
        list.Count = items.Count;
    }
}
