using System.Numerics;

namespace Tovix.Platform;

/// <summary>Lets scripts inspect the scene.</summary>
public static class ObjectTree
{
    /// <summary>Lists all objects with their places and components, parents first. The names are those of the script's answer.</summary>
    public static List<object> Read()
    {
        var items = new List<object>();
        foreach (var root in Scenes.Roots) Add(items, root, root.Name);
        return items;
    }

    static void Add(List<object> items, SceneObject item, string path)
    {
        var at = item.Transform;
        items.Add(new
        {
            path,
            id = item.Id,
            layer = item.Layer,
            active = item.ActiveInScene,
            position = Numbers(at.Position),
            rotation = Numbers(at.Euler),
            scale = Numbers(at.LocalScale),
            components = item.Components.Where(static c => c is not Transform).Select(static c => c.GetType().Name),
        });
        foreach (var child in at.Children) Add(items, child.Object, $"{path}/{child.Object.Name}");
    }

    static float[] Numbers(Vector3 v) => [v.X, v.Y, v.Z];
}
