namespace RuruzAdi;

/// <summary>The input whose number goes to all selected value cells.</summary>
public sealed class ChannelBoxButton : ChannelBoxInput
{
    protected override void Created()
    {
        base.Created();
        SetBeginValue(0);
        ReportsWhileTyping = false;   // Escape could not give the cells their different numbers back.
    }

    protected override string Format(float value) => "多选输入";

    protected override void OnClick() => BeginEdit("");
}
