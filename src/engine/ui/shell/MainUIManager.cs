namespace RuruzAdi;

/// <summary>Shows tips and the loading view when their events are posted.</summary>
public sealed class MainUIManager : ViewManager
{
    TipsView? tipsView;
    LoadingView? loadingView;

    public override void BindEvent()
    {
        this.Listen(UIEvent.SHOW_TIPS, ShowTipsView);
        this.Listen(UIEvent.SHOW_LOADING_VIEW, ShowLoadingView);
    }

    void ShowTipsView(string message, bool isAnimated)
    {
        tipsView ??= CreateView<TipsView>(TXUILayer.TIPS);
        tipsView?.OnShowMessage(message, isAnimated);
    }

    void ShowLoadingView(bool isShow, float value, bool isShowBG)
    {
        if (isShow) (loadingView ??= CreateView<LoadingView>())?.OnShow(value, isShowBG);
        else loadingView?.OnHide();
    }
}
