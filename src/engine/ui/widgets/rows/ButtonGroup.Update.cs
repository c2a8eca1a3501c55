using Tovix.Platform;

namespace RuruzAdi;

// Updating a row in place, so that a refresh does not interrupt a drag or an edit.
public sealed partial class ButtonGroup
{
    /// <summary>Shows other buttons. Those that stay keep their objects, so that a press or an edit goes on.</summary>
    public void Update(ButtonParams[] records)
    {
        if (!TryUpdate(records, null, null, UpdateUnlessInUse)) RefeshButtons(records);
    }

    /// <inheritdoc cref="Update(ButtonParams[])"/>
    public void Update(BaseButtonCombine[] combiners)
    {
        if (!TryUpdate(combiners, UpdateUnlessInUse)) RefeshButtons(combiners);
    }

    static void UpdateUnlessInUse(CommonButton button, ButtonParams record)
    {
        if (!button.IsInUse) button.Update(record);
    }

    /// <summary>
    /// Reuses the buttons that have the same type, key and parameter as a new record, creates the missing ones and destroys the rest.
    /// Returns false, and changes nothing, if no button can be reused.
    /// </summary>
    /// <param name="update">Gives a reused button the label and state of its record.</param>
    public bool TryUpdate(
        ButtonParams[] records, IWidgetKey[]? events, object[]? parameters, Action<CommonButton, ButtonParams> update)
    {
        if (TakeMatches(buttonList, records, static (button, record) => button.Matches(record)) is not { } matches) return false;
        group.AllowNone = !Array.Exists(records, static record => record.type == ButtonType.GroupToggle2);
        foreach (var (i, button) in matches.Index())
        {
            if (button == null)
            {
                AddButton(i, records[i], events, parameters);
                continue;
            }
            buttonList.Add(button);
            update(button, records[i]);
        }
        FinishUpdate(buttonList);
        return true;
    }

    /// <summary>The same for a row of combiners. One is reused if all its buttons match; the new one is then destroyed.</summary>
    public bool TryUpdate(BaseButtonCombine[] combiners, Action<CommonButton, ButtonParams> update)
    {
        if (TakeMatches(combinesList, combiners, static (old, fresh) => old.Matches(fresh)) is not { } matches) return false;
        foreach (var (i, combiner) in matches.Index())
        {
            if (combiner == null)
            {
                AddCombine(i, combiners[i]);
                continue;
            }
            combinesList.Add(combiner);
            combiner.CopyContent(combiners[i], update);
            combiners[i].Object.Destroy();
        }
        FinishUpdate(combinesList);
        return true;
    }

    /// <summary>
    /// Finds an existing cell, or null, for each new one; then destroys the unmatched cells and empties the list. Returns null, and
    /// leaves the list alone, if nothing matches.
    /// </summary>
    static TCell?[]? TakeMatches<TCell, TNew>(List<TCell> cells, TNew[] wanted, Func<TCell, TNew, bool> isMatch) where TCell : Component
    {
        var unmatched = cells.ToList();
        var matches = new TCell?[wanted.Length];
        foreach (var (i, item) in wanted.Index())
        {
            matches[i] = unmatched.Find(cell => isMatch(cell, item));
            if (matches[i] is { } match) unmatched.Remove(match);
        }
        if (unmatched.Count == cells.Count && cells.Count + wanted.Length > 0) return null;
        foreach (var cell in unmatched) cell.Object.Destroy();
        cells.Clear();
        return matches;
    }

    void FinishUpdate(IEnumerable<Component> cells)
    {
        foreach (var cell in cells) ((RectNode)cell.Transform).ToLast();
        RefeshSelf();
        // The scroll view lets content that is shorter than its viewport rest anywhere.
        if (totalLength <= ((RectNode)Transform).Size.X) scrollRect.Offset = 0;
    }
}
