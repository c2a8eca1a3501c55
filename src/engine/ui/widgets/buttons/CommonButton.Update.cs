namespace RuruzAdi;

// Updating a button in place when its row is refreshed.
public sealed partial class CommonButton
{
    /// <summary>The record that the button was last set up from. It does not follow what the user does.</summary>
    public ButtonParams Record { get; private set; }

    /// <summary>What the button showed when it was last set up.</summary>
    (ButtonState State, string Text) initial;

    /// <summary>True while the button is pressed or dragged, or its text is being edited.</summary>
    public bool IsInUse => pointer != null || view.inputField.IsEdited;

    /// <summary>Whether the record describes this button, perhaps with another label or state.</summary>
    internal bool Matches(ButtonParams record) =>
        record.type == Record.type && record.newEvent == Record.newEvent && Equals(record.eventParms, Record.eventParms);

    /// <summary>Sets the button up again from a matching record, unless it shows that already. It keeps the events of its row.</summary>
    internal void Update(ButtonParams record)
    {
        if (record == Record && initial == (CurrentState(), view.GetText())) return;
        var events = button?.Events.ToArray() ?? [];
        Clear();
        Init(record, [.. events.Select(static entry => entry.Key)], [.. events.Select(static entry => entry.Value!)]);
    }

    void MergeRecord(ButtonParams change) => Record = (change.type == ButtonType.None ? Record : change) with
    {
        name = change.name ?? Record.name,
        beginState = change.beginState == ButtonState.None ? Record.beginState : change.beginState,
    };
}
