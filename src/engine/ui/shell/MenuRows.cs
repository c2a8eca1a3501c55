using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The row widgets of one menu bar, by index.</summary>
/// <param name="area">The parent of the rows.</param>
/// <param name="bar">Is notified of closed rows.</param>
/// <param name="rowKey">If set, every button of a plain row posts it with the row's index before its own key.</param>
public sealed class MenuRows(RectNode area, MenuBar bar, IWidgetKey? rowKey = null)
{
    /// <param name="Group">Null while an open row has nothing to show.</param>
    /// <param name="Build">Makes the content from the engine's state; null if the content is fixed.</param>
    /// <param name="Opener">The toggle that opened the row. It stays on until the row closes.</param>
    sealed record Row(ButtonGroup? Group, Func<object?>? Build, CommonButton? Opener);

    readonly Row?[] rows = new Row?[MenuBar.RowCount];
    /// <summary>What had opened the row that the button being tapped has just removed together with itself.</summary>
    CommonButton? inheritedOpener;

    public RectNode Area => area;
    public IEnumerable<ButtonGroup> Open => rows.Select(static row => row?.Group).OfType<ButtonGroup>();
    public int OpenCount => rows.Count(static row => row?.Group != null);

    public ButtonGroup? this[int row] => IsValid(row) ? rows[row]?.Group : null;

    /// <summary>Replaces the row and removes all deeper ones.</summary>
    public void Add(int row, object data)
    {
        RemoveFrom(row);
        Refresh(row, data);
    }

    /// <summary>
    /// Updates the row in place if it has anything in common with the new one, and replaces it otherwise. Deeper rows stay. Data that
    /// is neither buttons nor combiners leaves the slot empty. A function that makes such data is called again after every change.
    /// </summary>
    public void Refresh(int row, object data)
    {
        if (!IsValid(row)) return;
        var build = data as Func<object?>;
        var opener = ToggleButton.SwitchedOn.Alive() ? ToggleButton.SwitchedOn : inheritedOpener ?? LitBranch(row - 1);
        Show(row, build == null ? data : build(), build, rows[row]?.Opener ?? opener);
    }

    /// <summary>Builds the open rows again from the engine's state.</summary>
    /// <param name="isLocked">Keeps all rows open.</param>
    public void Follow(bool isLocked)
    {
        for (var i = 0; i < rows.Length; i++)
        {
            if (rows[i] is not { } row) continue;
            // The button may be gone, like the entry of a deleted light.
            if (row.Opener != null && !row.Opener.Alive() && !isLocked) RemoveFrom(i);
            else if (row.Build?.Invoke() is { } content) Show(i, content, row.Build, row.Opener);
            else if (row is { Build: not null, Group: not null } && !isLocked) Show(i, null, row.Build, row.Opener);
        }
    }

    /// <summary>Removes the row and all deeper ones, the deepest first.</summary>
    public void RemoveFrom(int first)
    {
        inheritedOpener = null;
        if (first < 0) return;
        for (var i = rows.Length - 1; i >= first; i--)
        {
            if (rows[i] is not { } row) continue;
            rows[i] = null;
            if (row.Group != null && ToggleButton.SwitchedOn?.Object.Above<ButtonGroup>() == row.Group) inheritedOpener = row.Opener;
            else if (row.Opener is { } opener && opener != ToggleButton.SwitchedOn && opener.Alive() && !IsOpener(opener))
                opener.SwitchState(ButtonState.UnSelected);
            if (row.Group == null) continue;
            row.Group.Object.Destroy();
            bar.NotifyClosed(i);
        }
    }

    /// <summary>Switches the toggles on that have opened the rows, after a tap on another one has opened nothing.</summary>
    public void LightOpeners()
    {
        foreach (var row in rows)
            if (row?.Opener is { } opener && opener.Alive()) opener.SwitchState(ButtonState.Selected);
    }

    /// <summary>Lays all rows out again, after the window has been resized.</summary>
    public void UpdateLayout()
    {
        foreach (var row in rows) row?.Group?.RefeshSelf();
    }

    /// <summary>What a row that is opened by code belongs to.</summary>
    CommonButton? LitBranch(int row) => this[row]?.Buttons.FirstOrDefault(static button =>
        button.Record.type == ButtonType.ExtendToggle && button.CurrentState() == ButtonState.Selected);

    static bool IsValid(int row) => row is >= 0 and < MenuBar.RowCount;

    bool IsOpener(CommonButton button) => Array.Exists(rows, row => row?.Opener == button);

    bool IsBesideOpener(CommonButton button) => Array.Exists(rows, row =>
        row?.Opener is { } opener && opener.Alive() && opener != button && opener.Transform.Parent == button.Transform.Parent);

    void Show(int row, object? content, Func<object?>? build, CommonButton? opener)
    {
        var before = this[row];
        IWidgetKey[]? events = rowKey == null ? null : [rowKey];
        var isUpdated = (before, content) switch
        {
            ({ }, ButtonParams[] buttons) => before.TryUpdate(buttons, events, [row], Update),
            ({ }, BaseButtonCombine[] combiners) => before.TryUpdate(combiners, Update),
            _ => false,
        };
        if (isUpdated)
        {
            rows[row] = new(before, build, opener);
            return;
        }
        before?.Object.Destroy();
        ButtonGroup? group = content switch
        {
            ButtonParams[] buttons => ButtonGroup.Create(area, buttons, row, events, [row]),
            BaseButtonCombine[] combiners => ButtonGroup.Create(area, combiners, row),
            _ => null,
        };
        rows[row] = group == null && build == null ? null : new(group, build, opener);
        SortSiblings();
        if (before != null) bar.NotifyClosed(row);
        if (group != null) bar.NotifyOpened(row);
    }

    void Update(CommonButton button, ButtonParams record)
    {
        if (button.IsInUse || ColorPick.IsOwner(button) || TargetPick.IsOwner(button)) return;
        // Which branch is open is no state of the engine. It outshines the entry of a selected object, as only one of them can be lit.
        if (record.beginState != ButtonState.Disable && button.CurrentState() == ButtonState.Selected && IsOpener(button))
            record.beginState = ButtonState.Selected;
        else if (record is { beginState: ButtonState.Selected, type: ButtonType.GroupToggle } && IsBesideOpener(button))
            record.beginState = ButtonState.UnSelected;
        button.Update(record);
    }

    // The area lays its children out in sibling order, and a new row is always created as the last child.
    void SortSiblings()
    {
        foreach (var row in rows) ((RectNode?)row?.Group?.Transform)?.ToLast();
    }
}
