using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Gives access to the managers of the user interface.</summary>
public static class GameModel
{
    /// <summary>The object that carries all managers; null before the interface starts.</summary>
    public static SceneObject? client { get; internal set; }

    /// <summary>True once all managers have been initialized.</summary>
    public static bool isGameReady { get; internal set; }

    public static T? GetController<T>() where T : BaseManager => client?.Get<T>();
}
