namespace RuruzAdi;

/// <summary>A panel that closes the shared popup list when it is hidden, whichever panel opened the list.</summary>
public abstract class PopupPanel : BaseSimpleView
{
    protected override void TurnedOff() => VerticalLayoutView.SetHide();
}
