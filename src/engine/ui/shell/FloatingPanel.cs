using Tovix3.Native;

namespace RuruzAdi;

/// <summary>A panel that the user opens and closes. The interface switches can hide it temporarily.</summary>
/// <param name="showKey">Opens and closes the panel.</param>
/// <param name="create">Called when the panel is first opened.</param>
sealed class FloatingPanel(EventKey<bool> showKey, Func<BaseView?> create)
{
    bool isOpen;

    public EventKey<bool> ShowKey => showKey;
    public BaseView? View { get; private set; }

    public void Show(bool isShow)
    {
        isOpen = isShow;
        if (isShow) View ??= create();
        UpdateVisibility(true);
    }

    /// <summary>Shows the panel if the user has opened it and panels are allowed; hides it otherwise.</summary>
    public void UpdateVisibility(bool arePanelsAllowed)
    {
        if (arePanelsAllowed && isOpen) View?.OnShow();
        else View?.OnHide();
        EngineChangeCom.Get.Report();   // The menus show which panels are open.
    }
}
