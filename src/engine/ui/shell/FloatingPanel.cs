namespace RuruzAdi;

/// <summary>A panel that the user has open or not; the switches hide it meanwhile and bring it back.</summary>
sealed class FloatingPanel(Func<BaseView?> create)
{
    BaseView? view;
    bool wanted;

    public BaseView? View => view;

    public void Show(bool isShow)
    {
        wanted = isShow;
        if (isShow) view ??= create();
        Follow(true);
    }

    public void Follow(bool open)
    {
        if (open && wanted) view?.OnShow();
        else view?.OnHide();
    }

    public void Hide() => view?.OnHide();
}
