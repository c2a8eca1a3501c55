using System.Diagnostics.CodeAnalysis;

namespace Tovix.Platform;

public static class Life
{
    /// <summary>False for null and for anything that is destroyed or has a destroyed ancestor.</summary>
    public static bool Alive([NotNullWhen(true)] this Component? component) =>
        component is { IsDestroyed: false, IsMarkedForDestroy: false } && component.Object.Alive();

    /// <inheritdoc cref="Alive(Component?)"/>
    public static bool Alive([NotNullWhen(true)] this SceneObject? item)
    {
        if (item == null || item.IsDestroyed) return false;
        for (var t = item.Transform; t != null; t = t.Parent)
            if (t.Object.IsMarkedForDestroy) return false;
        return true;
    }
}
