using Tovix.Platform;

namespace Tovix3;

/// <summary>A singleton that creates its own persistent object on first access and destroys any instance placed by hand.</summary>
public abstract class SceneSingleton<T> : Component where T : SceneSingleton<T>, new()
{
    static T? instance;

    public static T Instance
    {
        get
        {
            if (instance != null) return instance;
            foreach (var placed in SceneObject.All<T>(hidden: true)) placed.Object.Destroy();
            return new SceneObject(typeof(T).Name) { Persistent = true }.Add<T>(static t => instance = t);
        }
    }
}
