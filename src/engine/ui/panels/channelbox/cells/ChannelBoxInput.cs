using System.Globalization;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>A cell that numbers are typed into. It reports only finite numbers within the enabled limits.</summary>
public abstract class ChannelBoxInput : ChannelBoxButtonBase
{
    TextInput inputField = null!;
    string textBeforeEdit = "";
    float valueBeforeEdit;   // the text is rounded
    Action? restoreSelection;   // null until something is typed
    float minValue = float.NegativeInfinity;
    float maxValue = float.PositiveInfinity;

    public event Action<float>? ValueChanged;

    /// <summary>If false, a typed number counts only when the edit ends.</summary>
    public bool ReportsWhileTyping { get; set; } = true;

    protected float curValue { get; private set; }
    protected bool isBanned { get; private set; }

    protected override void Created()
    {
        base.Created();
        // Enabled only during an edit, because it would otherwise take the clicks that select the cell.
        inputField = Node.New("input").Fill().Add<TextInput>(input =>
        {
            input.View = text;
            input.Content = TextContent.Decimal;
            input.Enabled = false;
            input.Entered = () =>
            {
                if (!isMultiSelect && !isBanned) OnClick();
            };
        });
        inputField.Changed += OnTyped;
        inputField.Ended += OnEditEnded;
    }

    /// <summary>Takes a channel's value and limits, and dims the value if it cannot be edited.</summary>
    public virtual void UpdateData(ChannelBoxNodeData data)
    {
        minValue = data.isLimitMin ? data.minValue : float.NegativeInfinity;
        maxValue = data.isLimitMax ? data.maxValue : float.PositiveInfinity;
        isBanned = data.tips is ChannelBoxTips.Tips.ChannelBanned or ChannelBoxTips.Tips.Locked;
        text.Color = isBanned ? ButtonDefines.disableTextColor : ButtonDefines.enableTextColor;
        SetBeginValue(data.beginValue);
    }

    /// <summary>Shows a value without reporting it. Text that is being edited is left alone.</summary>
    public void SetBeginValue(float value)
    {
        curValue = value;
        if (inputField.IsEdited) return;
        inputField.Enabled = false;
        inputField.SetSilently(Format(value));
    }

    /// <summary>Reports a value, or the limit that it exceeds. The cell shows it once the engine has accepted it.</summary>
    public virtual void SetValue(float value)
    {
        if (isBanned) return;
        ValueChanged?.Invoke(Clamp(value));
    }

    // Adding zero turns a negative zero, which would be shown as "-0.00", into a positive one.
    protected virtual string Format(float value) => (MathF.Round(value, 2) + 0f).ToString("0.00", CultureInfo.InvariantCulture);

    protected float Clamp(float value) => Math.Min(Math.Max(value, minValue), maxValue);

    /// <param name="initialText">Replaces the shown text, if given.</param>
    protected void BeginEdit(string? initialText = null)
    {
        if (isBanned) return;
        textBeforeEdit = inputField.Text;
        valueBeforeEdit = curValue;
        restoreSelection = null;
        inputField.Enabled = true;
        inputField.Focus();
        if (initialText != null) inputField.SetSilently(initialText);
    }

    // A number beyond a limit may be incomplete, such as the 1 of 12 with a lower limit of 5, so it waits for the end of the edit.
    void OnTyped(string typed)
    {
        if (!ReportsWhileTyping) return;
        NativeBridgeCom.Get.Dispatch();   // the number before, if several keys have come in one frame
        // Each digit acts as if the number had come at once. The 0 of 0.5 would otherwise wipe out the proportions of a scale.
        if (restoreSelection == null) restoreSelection = ChannelBoxCom.KeepSelection();
        else restoreSelection();
        if (typed == textBeforeEdit) SetValue(valueBeforeEdit);
        else if (Text.Number(typed) is { } value && value == Clamp(value)) SetValue(value);
    }

    void OnEditEnded(string typed)
    {
        if (typed != textBeforeEdit && Text.Number(typed) is { } value)
        {
            var isLimited = value != Clamp(value);
            if (isLimited) RangeTip.Show(minValue, maxValue);
            if (isLimited || !ReportsWhileTyping) SetValue(value);
        }
        SetBeginValue(curValue);
    }
}
