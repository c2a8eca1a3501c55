namespace Tovix.Platform;

/// <summary>One place in the scene that looks different than before.</summary>
readonly record struct SceneChange(ChangeKind Kind, Bounds Area);

enum ChangeKind
{
    /// <summary>An object was or is here, and its shadows may have changed, too.</summary>
    Object,
    /// <summary>Only the ambient light of a figure.</summary>
    AmbientLight,
    /// <summary>The contact shadows in a rectangle on the ground.</summary>
    Ground,
}

/// <summary>The latest changes of the scene, numbered in their order. Each camera reads those that it has not drawn yet.</summary>
sealed class SceneChanges
{
    const int Capacity = 256;   // if more things move at once, all of a picture is drawn

    readonly SceneChange[] latest = new SceneChange[Capacity];

    /// <summary>The number of the next change.</summary>
    public long Next { get; private set; }

    public void Add(ChangeKind kind, in Bounds area)
    {
        if (!area.IsEmpty) latest[Next++ % Capacity] = new(kind, area);
    }

    /// <summary>Whether all changes from a number on are still known.</summary>
    public bool IsKnownSince(long number) => Next - number <= Capacity;

    public ref readonly SceneChange this[long number] => ref latest[number % Capacity];
}
