using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A part of the user interface that is not a view. It sets itself up when it is created.</summary>
public abstract class BaseComponet : Component
{
    /// <summary>Registers event listeners. Called before <see cref="Init"/>.</summary>
    protected virtual void BindEvent() { }
    protected virtual void Init() { }

    public virtual void Dipose() => Object.Destroy();

    /// <summary>Finds a component by the path of its object below this one, such as "a/b".</summary>
    protected T FindChild<T>(string path) where T : class =>
        Transform.Child(path)?.Object.Get<T>()
        ?? throw new InvalidOperationException($"{Object.Name} has no {typeof(T).Name} at \"{path}\"");

    protected override void Created()
    {
        BindEvent();
        Init();
    }
}
