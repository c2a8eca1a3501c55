/*
 * Turns interface events into views that are shown or hidden. The fields hold the views, so that a
 * later event reaches the same one. The loading view has its own path because its OnShow also
 * takes a progress and a background flag.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows tips, the loading view and the developer views when their events are posted.</summary>
public sealed class MainUIManager : ViewManager
{
    LoadingView? loadingView;
    FloatView? floatView;
    ModelView? modelView;
    StartView? startView;

    public override void BindEvent()
    {
        this.Listen(UIEvent.SHOW_MAIN_UI_VIEW, ShowMainUIView);
        this.Listen(UIEvent.SHOW_TIPS, TipsView.Show);
        this.Listen(UIEvent.SHOW_LOADING_VIEW, ShowLoadingView);
        this.Listen(UIEvent.SHOW_MODEL_VIEW, ShowModelView);
        this.Listen(UIEvent.SHOW_FLOAT_WINDOW, ShowFloatWindow);
    }

    static void ShowMainUIView(bool isShow)
    {
        LogTools.Log("展示主界面");
        // Searches hidden objects too, as a view that was switched off could not be found and
        // switched on again otherwise.
        SceneObject.All<MainUIView>(hidden: true).FirstOrDefault()?.Object.Active = isShow;
    }

    public void ShowStartView(bool isShow) => ShowView(ref startView, isShow);

    void ShowModelView(bool isShow) => ShowView(ref modelView, isShow);

    void ShowFloatWindow(bool isShow) => ShowView(ref floatView, isShow);

    void ShowLoadingView(bool isShow, float value, bool isShowBG)
    {
        // Repeated events update the progress of the same view. If creation returns null, the next
        // event tries again.
        if (isShow) (loadingView ??= CreateView<LoadingView>())?.OnShow(value, isShowBG);
        else loadingView?.OnHide();
    }
}
