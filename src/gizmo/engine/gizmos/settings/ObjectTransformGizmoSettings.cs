/*
 * Answers by two separate tests whether an object may be transformed: a mask of layers and a set
 * of excluded objects. Neither test looks at the other, so a caller that wants both must ask both.
 */
namespace Zarn;

/// <summary>Which objects a gizmo may transform.</summary>
public sealed class ObjectTransformGizmoSettings : Settings
{
    readonly HashSet<SceneObject> nonTransformableObjects = [];

    /// <summary>A layer mask.</summary>
    public int TransformableLayers { get; set; } = ~0;

    public bool IsLayerTransformable(int layer) => LayerEx.IsLayerBitSet(TransformableLayers, layer);
    /// <summary>
    /// The set holds exclusions, so a live object that was never mentioned passes, and null fails.
    /// </summary>
    public bool IsObjectTransformable(SceneObject? item) => item.Alive() && !nonTransformableObjects.Contains(item);

    public void SetLayerTransformable(int layer, bool transformable) =>
        TransformableLayers = LayerEx.WithLayerBit(TransformableLayers, layer, transformable);

    public void SetObjectTransformable(SceneObject? item, bool transformable)
    {
        // Skipping null lets the collection overload accept gaps.
        if (item == null) return;
        if (transformable) nonTransformableObjects.Remove(item);
        else nonTransformableObjects.Add(item);
    }

    public void SetObjectCollectionTransformable(IEnumerable<SceneObject?> objects, bool transformable)
    {
        foreach (var item in objects) SetObjectTransformable(item, transformable);
    }
}
