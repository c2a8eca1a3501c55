using System.Diagnostics.CodeAnalysis;

namespace Tovix.Platform;

public static class Life
{
    /// <summary>False for null and for anything destroyed, also when an ancestor was.</summary>
    public static bool Alive([NotNullWhen(true)] this Component? component) =>
        component is { Gone: false, Doomed: false } && component.Object.Alive();

    /// <inheritdoc cref="Alive(Component?)"/>
    public static bool Alive([NotNullWhen(true)] this SceneObject? item)
    {
        if (item == null || item.Gone) return false;
        for (var t = item.Transform; t != null; t = t.Parent)
            if (t.Object.Doomed) return false;
        return true;
    }
}
