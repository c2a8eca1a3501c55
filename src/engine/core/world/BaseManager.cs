using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A part of the interface that lives as long as the program. First all of a batch listen, then all are set up, so that
/// nobody posts to one that does not hear yet.
/// </summary>
public abstract class BaseManager : Component
{
    /// <summary>Listens to the event bus.</summary>
    public virtual void BindEvent() { }
    public virtual void Init() { }

    /// <summary>The view that stands already, or a new one; null when its template fails.</summary>
    protected static T? CreateView<T>(TXUILayer layer = TXUILayer.UI) where T : BaseView =>
        SceneObject.All<T>().FirstOrDefault() ?? BaseView.CreateView<T>(layer);
}
