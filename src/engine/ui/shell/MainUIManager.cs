namespace RuruzAdi;

/// <summary>Opens the views that are asked for by event.</summary>
public sealed class MainUIManager : BaseManager
{
    TipsView? tipsView;

    public override void BindEvent() => EventManager.AddEventListener(UIEvent.SHOW_TIPS, ShowTipsView);

    void ShowTipsView(string message, bool isAnimated)
    {
        tipsView ??= CreateView<TipsView>(TXUILayer.TIPS);
        tipsView?.OnShowMessage(message, isAnimated);
    }
}
