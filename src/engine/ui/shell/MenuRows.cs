using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Up to sixteen rows of one menu bar, by number.</summary>
public sealed class MenuRows(RectNode area)
{
    readonly ButtonGroup?[] rows = new ButtonGroup?[16];

    public RectNode Area => area;

    public ButtonGroup? this[int row] => row >= 0 && row < rows.Length ? rows[row] : null;

    /// <summary>Builds one row anew and leaves those beyond it; data that is no row leaves it empty.</summary>
    public void Set(int row, object? data, IWidgetKey[]? events = null, object[]? parameters = null)
    {
        if (row < 0 || row >= rows.Length) return;
        Drop(row);
        rows[row] = data switch
        {
            ButtonParams[] buttons => ButtonGroup.Create(area, buttons, row, events, parameters),
            BaseButtonCombine[] cells => ButtonGroup.Create(area, cells, row),
            _ => null,
        };
        Order();
    }

    /// <summary>That row and all beyond it.</summary>
    public void RemoveFrom(int row)
    {
        if (row < 0) return;
        for (; row < rows.Length; row++) Drop(row);
    }

    /// <summary>The window has another size.</summary>
    public void Refresh()
    {
        foreach (var row in rows) row?.RefeshSelf();
    }

    void Drop(int row)
    {
        rows[row]?.Object.Destroy();
        rows[row] = null;
    }

    // A row built anew stands last among its siblings.
    void Order()
    {
        foreach (var row in rows) ((RectNode?)row?.Transform)?.ToLast();
    }
}
