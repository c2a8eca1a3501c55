namespace RuruzAdi;

/// <summary>A number in a limit row. A click starts typing; in multi-select mode it also selects or deselects the cell.</summary>
public sealed class ChannelBoxLimitValue : ChannelBoxInput
{
    protected override void OnClick()
    {
        base.OnClick();
        if (isSelected || !isMultiSelect) BeginEdit();
    }
}
