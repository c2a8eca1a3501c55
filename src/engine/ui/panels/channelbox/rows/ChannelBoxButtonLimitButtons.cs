namespace RuruzAdi;

/// <summary>The limits of one channel: its label and value, and beside them the upper limit above the lower one.</summary>
public sealed class ChannelBoxButtonLimitButtons : ChannelBoxComponentBase
{
    public const int LabelCell = 0;
    public const int ValueCell = 1;
    public const int MaxCell = 2;
    public const int MaxValueCell = 3;
    public const int MinCell = 4;
    public const int MinValueCell = 5;

    const float ValueLeft = 82;
    const float ToggleLeft = 175;
    const float LimitLeft = 263;
    const float HalfHeight = (Height - PanelParts.RowGap) / 2;

    ChannelBoxLimitValue value = null!;
    ChannelBoxToggle max = null!;
    ChannelBoxLimitValue maxValue = null!;
    ChannelBoxToggle min = null!;
    ChannelBoxLimitValue minValue = null!;

    protected override void AddCells()
    {
        var label = AddCell<ChannelBoxText>(LabelCell, 0, ValueLeft);
        label.Caption = Key;
        label.Interactable = false;
        value = AddCell<ChannelBoxLimitValue>(ValueCell, ValueLeft, ToggleLeft);
        (max, maxValue) = AddLimit("最大值", MaxCell, MaxValueCell, Height - HalfHeight);
        (min, minValue) = AddLimit("最小值", MinCell, MinValueCell, 0);
    }

    (ChannelBoxToggle, ChannelBoxLimitValue) AddLimit(string caption, int toggleIndex, int valueIndex, float bottom)
    {
        var toggle = AddCell<ChannelBoxToggle>(toggleIndex, ToggleLeft, LimitLeft, bottom, HalfHeight);
        toggle.Caption = caption;
        var limit = AddCell<ChannelBoxLimitValue>(valueIndex, LimitLeft, Width, bottom, HalfHeight);
        limit.ReportsWhileTyping = false;   // Otherwise a limit of 30 would first push the object to 3.
        return (toggle, limit);
    }

    public void UpdateData(ChannelBoxNodeData data)
    {
        value.UpdateData(data);
        maxValue.SetBeginValue(data.maxValue);
        minValue.SetBeginValue(data.minValue);
        // In multi-select mode a highlight means only that the cell is selected.
        max.isSelected = data.isLimitMax && !isMultiSelect;
        min.isSelected = data.isLimitMin && !isMultiSelect;
    }
}
