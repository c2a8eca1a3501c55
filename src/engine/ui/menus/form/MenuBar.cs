namespace RuruzAdi;

/// <summary>
/// One menu bar as the menus see it: posts the row events and reports closed rows. Row 0 lies at the edge of the window, and rows
/// with higher numbers are called deeper.
/// </summary>
public sealed class MenuBar
{
    public const int RowCount = 16;

    readonly Action<int, ButtonParams[]> addRow;
    readonly EventKey<int, object> refreshRowKey;
    readonly EventKey<int> removeRowKey;
    readonly EventKey<int, string, ButtonParams> refreshButtonKey;
    readonly int[] timesClosed = new int[RowCount];
    readonly bool[] isOpen = new bool[RowCount];

    MenuBar(
        Action<int, ButtonParams[]> addRow,
        EventKey<int, object> refreshRowKey,
        EventKey<int> removeRowKey,
        EventKey<int, string, ButtonParams> refreshButtonKey)
    {
        this.addRow = addRow;
        this.refreshRowKey = refreshRowKey;
        this.removeRowKey = removeRowKey;
        this.refreshButtonKey = refreshButtonKey;
    }

    /// <summary>Raised after a row has been removed or replaced by another one. A refresh in place does not close a row.</summary>
    public event Action<int>? RowClosed;

    internal static MenuBar CreateTop() => new(
        static (row, buttons) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_TOP, row, buttons),
        UIEvent.MAIN_UI_REFRESH_ROW_TOP,
        UIEvent.MAIN_UI_REMOVE_ROW_TOP,
        UIEvent.MAIN_UI_REFRESH_BUTTON_TOP);

    internal static MenuBar CreateBottom() => new(
        static (row, buttons) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, row, buttons),
        UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM,
        UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM,
        UIEvent.MAIN_UI_REFRESH_BUTTON_BOTTOM);

    /// <summary>
    /// What a branch button does: closes the row and all deeper ones and, if the button is on, opens the new row. The function makes
    /// the row from the engine's state. It is called again after every change, so the row always shows what is true. While it returns
    /// null there is nothing to show. The toggle that opened the row is switched off when something else closes the row.
    /// </summary>
    public void Open(int row, bool isOn, Func<ButtonParams[]?> buttons) => OpenRow(row, isOn, buttons);

    /// <inheritdoc cref="Open(int, bool, Func{ButtonParams[]})"/>
    public void Open(int row, bool isOn, Func<BaseButtonCombine[]?> combiners) => OpenRow(row, isOn, combiners);

    /// <summary>Opens a row of entries or, if there are none yet, tells the user why no row appears.</summary>
    public void OpenList(int row, bool isOn, Func<ButtonParams[]> entries, string emptyTip)
    {
        OpenRow(row, isOn, entries);
        if (isOn && entries() is []) EventManager.Tips(emptyTip);
    }

    void OpenRow(int row, bool isOn, Func<object?> build)
    {
        Remove(row);
        if (isOn) EventManager.Post(refreshRowKey, row, build);
    }

    /// <summary>Replaces the row and closes all deeper ones.</summary>
    public void Add(int row, params ButtonParams[] buttons) => addRow(row, buttons);

    /// <summary>Closes the row and all deeper ones.</summary>
    public void Remove(int row) => EventManager.Post(removeRowKey, row);

    /// <summary>
    /// What a tap on the entry of a selected object means. Such an entry is lit even while the row that it opens is closed, and a tap then
    /// switches it off although the user wants the row.
    /// </summary>
    public bool Opens(int row, bool isOn) => isOn || !isOpen[row];

    public bool IsOpen(int row) => isOpen[row];

    /// <summary>Changes the button with that whole label. Fields that <paramref name="change"/> leaves unset are kept.</summary>
    public void RefreshButton(int row, string label, ButtonParams change) => EventManager.Post(refreshButtonKey, row, label, change);

    /// <summary>Switches a toggle without making it post its key. Does nothing if the row has no such button.</summary>
    public void SetToggle(int row, string label, bool isOn) => RefreshButton(row, label, new(null, beginState: Menu.StateOf(isOn)));

    /// <summary>Calls back whenever that row is closed, whichever menu it belonged to. Meant for a menu's constructor.</summary>
    public void OnClosed(int row, Action handler) => RowClosed += closed =>
    {
        if (closed == row) handler();
    };

    /// <summary>Wraps a deferred action, such as the end of a download, so that it is skipped if the row is closed before then.</summary>
    public Action WhileOpen(int row, Action action)
    {
        var before = timesClosed[row];
        return () =>
        {
            if (timesClosed[row] == before) action();
        };
    }

    internal void NotifyOpened(int row) => isOpen[row] = true;

    internal void NotifyClosed(int row)
    {
        isOpen[row] = false;
        timesClosed[row]++;
        RowClosed?.Invoke(row);
    }
}
