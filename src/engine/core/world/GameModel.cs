using Tovix.Platform;

namespace RuruzAdi;

/// <summary>What there is of the interface's managers.</summary>
public static class GameModel
{
    /// <summary>The object that carries all managers; null before the interface starts.</summary>
    public static SceneObject? client { get; internal set; }

    /// <summary>All managers were set up.</summary>
    public static bool isGameReady { get; internal set; }

    public static T? GetController<T>() where T : BaseManager => client?.Get<T>();
}
