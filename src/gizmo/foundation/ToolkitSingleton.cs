namespace Zarn;

/// <summary>A component that exists once in the scene. It is never created on demand.</summary>
public abstract class ToolkitSingleton<T> : Component where T : ToolkitSingleton<T>
{
    static T? instance;

    /// <summary>Null while the scene holds none, or several of which none was found before.</summary>
    public static T? Get => instance.Alive() ? instance : instance = SceneObject.All<T>() is [var only] ? only : null;
}
