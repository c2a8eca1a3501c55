using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A panel on a UI layer. Its template is named after the class: "ui/miniview/miniview" for MiniView.</summary>
public abstract class BaseView : Component
{
    bool isInitialized;

    public RectNode rect => (RectNode)Transform;
    public bool isShowing { get; private set; }

    /// <summary>Registers event listeners. Called before <see cref="Init"/>.</summary>
    protected virtual void BindEvent() { }
    protected virtual void Init() { }

    /// <summary>
    /// Shows the current state of the engine. Runs when the view opens and, while it is open, at the end of every frame that has changed
    /// the scene or the view; see <see cref="UIEvent.ENGINE_CHANGED"/>.
    /// </summary>
    protected virtual void UpdateView() { }

    public virtual void OnShow()
    {
        Object.Active = true;
        isShowing = true;
        UpdateView();
    }

    public virtual void OnHide()
    {
        Object.Active = false;
        isShowing = false;
    }

    public void Dispose() => Dipose();
    public virtual void Dipose() => Object.Destroy();

    /// <summary>Finds an object below this one by a path such as "a/b". Null if there is none.</summary>
    protected Transform? FindChild(string path) => Transform.Child(path);

    /// <inheritdoc cref="ExtTransform.RequireChild{T}"/>
    protected T FindChild<T>(string path) where T : class => Transform.RequireChild<T>(path);

    /// <summary>Logs an error and returns null if the template is missing or the view fails to initialize.</summary>
    public static T? CreateView<T>(TXUILayer layer = TXUILayer.UI) where T : BaseView
    {
        RuntimeHelpers.RunClassConstructor(typeof(T).TypeHandle);   // Views register their templates there.
        if (Templates.Make(TemplateOf<T>(), LayerModel.GetLayer(layer), active: false) is not { } root) return null;
        if (root.Get<T>() is not { } view)
        {
            LogTools.LogError($"The template of {typeof(T).Name} has no such view");
            root.Object.Destroy();
            return null;
        }
        root.Object.Active = true;
        view.InitializeOnce();
        return view.Alive() ? view : null;
    }

    internal static string TemplateOf<T>() where T : BaseView
    {
        var name = typeof(T).Name.ToLowerInvariant();
        return $"{PathTools.PATH_PREFAB_UI}/{name}/{name}";
    }

    private protected void InitializeOnce()
    {
        if (isInitialized) return;
        isInitialized = true;
        try
        {
            BindEvent();
            Init();
            this.Listen(UIEvent.ENGINE_CHANGED, () =>
            {
                if (isShowing) UpdateView();
            });
        }
        catch (Exception e)
        {
            LogTools.LogError(e, $"{GetType().Name} could not be set up");
            Object.Destroy();
        }
    }
}
