namespace RuruzAdi;

/// <summary>The visibility cell. Typing 1 or a flick to the right shows the object; 0 or a flick to the left hides it.</summary>
public sealed class ChannelBoxValueSwitch : ChannelBoxValue
{
    const float FlickThreshold = 0.1f;

    protected override void Created()
    {
        base.Created();
        ReportsWhileTyping = false;
    }

    // Limits and bans do not apply to visibility.
    public override void UpdateData(ChannelBoxNodeData data) => SetBeginValue(data.beginValue);

    public override void SetValue(float value) => base.SetValue(value >= 1 ? 1 : value <= 0 ? 0 : curValue);

    protected override string Format(float value) => value >= 1 ? "显示" : "隐藏";

    protected override void OnDrag(float pixels)
    {
        if (Math.Abs(pixels * speed) > FlickThreshold) SetValue(pixels > 0 ? 1 : 0);
    }
}
