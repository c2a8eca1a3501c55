using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A manager that opens views.</summary>
public abstract class ViewManager : BaseManager
{
    /// <summary>Returns the existing view of that type or creates one. Null if its template fails.</summary>
    protected static T? CreateView<T>(TXUILayer layer = TXUILayer.UI) where T : BaseView =>
        SceneObject.All<T>().FirstOrDefault() ?? BaseView.CreateView<T>(layer);

    /// <summary>Shows or hides a view that is created when it is first shown.</summary>
    protected static void ShowView<T>(ref T? view, bool isShow) where T : BaseView
    {
        if (!view.Alive()) view = isShow ? CreateView<T>() : null;
        if (isShow) view?.OnShow();
        else view?.OnHide();
    }
}
