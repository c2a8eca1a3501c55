namespace Zarn;

/// <summary>Moves hierarchies by the vector from a pivot to its destination.</summary>
public static class ObjectSnap
{
    public static void Snap(SceneObject root, Vector3 pivot, Vector3 destination) => root.Transform.Position += destination - pivot;

    public static void Snap(IEnumerable<SceneObject> roots, Vector3 pivot, Vector3 destination)
    {
        foreach (var root in roots) Snap(root, pivot, destination);
    }
}
