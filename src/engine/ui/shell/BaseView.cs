using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A panel on a layer of the interface. Its template has the class's name: MiniView stands under "ui/miniview/miniview".
/// </summary>
public abstract class BaseView : Component
{
    bool prepared;

    public RectNode rect => (RectNode)Transform;
    public bool isShowing { get; private set; }

    /// <summary>Listens to the event bus; before <see cref="Init"/>.</summary>
    protected virtual void BindEvent() { }
    protected virtual void Init() { }

    public virtual void OnShow()
    {
        Object.Active = true;
        isShowing = true;
    }

    public virtual void OnHide()
    {
        Object.Active = false;
        isShowing = false;
    }

    public void Dispose() => Object.Destroy();

    /// <summary>By names below the view, "a/b".</summary>
    protected T FindChild<T>(string path) where T : class =>
        Transform.Child(path)?.Object.Get<T>() ?? throw new InvalidOperationException($"{Object.Name} has no {typeof(T).Name} at \"{path}\"");

    /// <summary>Null, with a line in the log, when the template is missing or the view fails; nothing of it stays then.</summary>
    public static T? CreateView<T>(TXUILayer layer = TXUILayer.UI) where T : BaseView
    {
        RuntimeHelpers.RunClassConstructor(typeof(T).TypeHandle);   // where views register their templates
        var name = typeof(T).Name.ToLowerInvariant();
        if (Templates.Make($"{PathTools.PATH_PREFAB_UI}/{name}/{name}", LayerModel.GetLayer(layer), active: false) is not { } root) return null;
        if (root.Get<T>() is not { } view)
        {
            LogTools.LogError($"The template of {typeof(T).Name} has no such view");
            root.Object.Destroy();
            return null;
        }
        root.Object.Active = true;
        view.Prepare();
        return view.Alive() ? view : null;
    }

    /// <summary>Once, whoever asks first.</summary>
    private protected void Prepare()
    {
        if (prepared) return;
        prepared = true;
        try
        {
            BindEvent();
            Init();
        }
        catch (Exception e)
        {
            LogTools.LogError(e, $"{GetType().Name} could not be set up");
            Object.Destroy();
        }
    }
}

/// <summary>A view that stands in a template or scene already: it sets itself up and shows itself.</summary>
public abstract class BaseSimpleView : BaseView
{
    protected override void Created() => Prepare();
    protected override void Started() => OnShow();
}
