using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The row of one channel: its label, its value, and a marker or the input for several values at once.</summary>
public sealed class ChannelBoxButtonCombine : ChannelBoxComponentBase
{
    public const int LabelCell = 1;
    public const int ValueCell = 2;
    public const int MultiValueCell = 3;

    const float ValueLeft = 104;
    const float MarkerLeft = 260;

    ChannelBoxToggle toggle = null!;
    ChannelBoxValue value = null!;
    ChannelBoxButton btn = null!;
    ChannelBoxTips tips = null!;

    protected override void AddCells()
    {
        toggle = AddCell<ChannelBoxToggle>(LabelCell, 0, ValueLeft);
        toggle.Caption = Key;
        value = Key == ChannelBoxNodeData.VisibilityLabel
            ? AddCell<ChannelBoxValueSwitch>(ValueCell, ValueLeft, MarkerLeft)
            : AddCell<ChannelBoxValue>(ValueCell, ValueLeft, MarkerLeft);
        tips = ((RectNode)Transform).New("tips").Place(MarkerLeft, 0, Width - MarkerLeft, Height).Add<ChannelBoxTips>();
        btn = AddCell<ChannelBoxButton>(MultiValueCell, MarkerLeft, Width);
    }

    public void UpdateData(ChannelBoxNodeData data)
    {
        value.UpdateData(data);
        tips.SwtichTips(data.tips);
    }

    /// <summary>Selects the label and the value, or in multi-select mode only the one with that index.</summary>
    public override void OnSelected(int index)
    {
        toggle.isSelected = !isMultiSelect || index == LabelCell;
        value.isSelected = !isMultiSelect || index == ValueCell;
    }

    public override void OnUnSelected(int index)
    {
        toggle.isSelected = false;
        value.isSelected = false;
        ShowOrHideButton(false);
    }

    protected override void ClearNumber() => value.Clear();

    /// <summary>Acts as if the number had been entered into the value cell.</summary>
    public void SetValue(float number) => value.SetValue(number);

    public ChannelBoxTips.Tips GetTips() => tips.tips;

    /// <summary>Shows or hides the input for several values at once.</summary>
    public void ShowOrHideButton(bool isShow) => btn.Object.Active = isShow;
}
