using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The row widgets of one menu bar, by index.</summary>
/// <param name="area">The parent of the rows.</param>
/// <param name="bar">Is notified of closed rows.</param>
/// <param name="rowKey">If set, every button of a plain row posts it with the row's index before its own key.</param>
public sealed class MenuRows(RectNode area, MenuBar bar, IWidgetKey? rowKey = null)
{
    readonly ButtonGroup?[] rows = new ButtonGroup?[MenuBar.RowCount];

    public RectNode Area => area;
    public int OpenCount => rows.Count(static row => row != null);

    public ButtonGroup? this[int row] => IsValid(row) ? rows[row] : null;

    /// <summary>Replaces the row and removes all deeper ones.</summary>
    public void Add(int row, object data)
    {
        RemoveFrom(row);
        Refresh(row, data);
    }

    /// <summary>
    /// Updates the row in place if it has anything in common with the new one, and replaces it otherwise. Deeper rows stay. Data that
    /// is neither buttons nor combiners leaves the slot empty.
    /// </summary>
    public void Refresh(int row, object data)
    {
        if (!IsValid(row)) return;
        IWidgetKey[]? events = rowKey == null ? null : [rowKey];
        var isUpdated = (rows[row], data) switch
        {
            ({ } group, ButtonParams[] buttons) => group.TryUpdate(buttons, events, [row], IsBusy),
            ({ } group, BaseButtonCombine[] combiners) => group.TryUpdate(combiners, IsBusy),
            _ => false,
        };
        if (isUpdated) return;

        var wasOpen = Destroy(row);
        rows[row] = data switch
        {
            ButtonParams[] buttons => ButtonGroup.Create(area, buttons, row, events, [row]),
            BaseButtonCombine[] combiners => ButtonGroup.Create(area, combiners, row),
            _ => null,
        };
        SortSiblings();
        if (wasOpen) bar.NotifyClosed(row);
    }

    /// <summary>Removes the row and all deeper ones, the deepest first.</summary>
    public void RemoveFrom(int first)
    {
        if (first < 0) return;
        for (var row = rows.Length - 1; row >= first; row--)
            if (Destroy(row)) bar.NotifyClosed(row);
    }

    /// <summary>Lays all rows out again, after the window has been resized.</summary>
    public void UpdateLayout()
    {
        foreach (var row in rows) row?.RefeshSelf();
    }

    static bool IsValid(int row) => row is >= 0 and < MenuBar.RowCount;

    static bool IsBusy(CommonButton button) => button.IsInUse || ColorPick.IsOwner(button);

    bool Destroy(int row)
    {
        if (rows[row] is not { } group) return false;
        rows[row] = null;
        group.Object.Destroy();
        return true;
    }

    // The area lays its children out in sibling order, and a new row is always created as the last child.
    void SortSiblings()
    {
        foreach (var row in rows) ((RectNode?)row?.Transform)?.ToLast();
    }
}
