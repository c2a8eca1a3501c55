using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A part of the user interface that is not a view. It sets itself up when it is created.</summary>
public abstract class BaseComponet : Component
{
    /// <summary>Registers event listeners. Called before <see cref="Init"/>.</summary>
    protected virtual void BindEvent() { }
    protected virtual void Init() { }

    public virtual void Dipose() => Object.Destroy();

    /// <inheritdoc cref="BaseView.FindChild(string)"/>
    protected Transform? FindChild(string path) => Transform.Child(path);

    /// <inheritdoc cref="ExtTransform.RequireChild{T}"/>
    protected T FindChild<T>(string path) where T : class => Transform.RequireChild<T>(path);

    protected override void Created()
    {
        BindEvent();
        Init();
    }
}
