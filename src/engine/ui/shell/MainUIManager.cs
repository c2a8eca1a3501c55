namespace RuruzAdi;

/// <summary>Opens the views that are asked for by event.</summary>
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
