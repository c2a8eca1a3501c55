namespace RuruzAdi;

/// <summary>Shows tips, the loading view and the blend shape window when their events are posted.</summary>
public sealed class MainUIManager : ViewManager
{
    TipsView? tipsView;
    LoadingView? loadingView;
    FloatView? floatView;

    public override void BindEvent()
    {
        this.Listen(UIEvent.SHOW_TIPS, ShowTipsView);
        this.Listen(UIEvent.SHOW_LOADING_VIEW, ShowLoadingView);
        this.Listen(UIEvent.SHOW_FLOAT_WINDOW, ShowFloatWindow);
    }

    void ShowFloatWindow(bool isShow) => ShowView(ref floatView, isShow);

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
