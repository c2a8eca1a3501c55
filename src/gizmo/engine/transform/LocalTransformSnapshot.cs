/*
 * Copies a scene transform's parent and local values, which Apply writes back and SameAs compares.
 * Snapshot can be called again to replace the values.
 */
namespace Zarn;

/// <summary>A scene transform's local values, which can be compared or restored later. The parent is not restored.</summary>
public sealed class LocalTransformSnapshot
{
    Transform? parent;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;

    public Transform? Transform { get; private set; }

    public static LocalTransformSnapshot Of(Transform transform)
    {
        var snapshot = new LocalTransformSnapshot();
        snapshot.Snapshot(transform);
        return snapshot;
    }

    /// <summary>
    /// A null sequence gives an empty list, and objects that are not alive are left out.
    /// </summary>
    public static List<LocalTransformSnapshot> GetSnapshotCollection(IEnumerable<SceneObject?>? objects) =>
        [.. (objects ?? []).Where(item => item.Alive()).Select(item => Of(item!.Transform))];

    public void Snapshot(Transform? transform)
    {
        if (transform == null) return;
        Transform = transform;
        parent = transform.Parent;
        position = transform.LocalPosition;
        rotation = transform.LocalRotation;
        scale = transform.LocalScale;
    }

    public void Apply()
    {
        // The object may have been destroyed since the snapshot; then nothing is written.
        if (!Transform.Alive()) return;
        if (parent != null)
        {
            Transform.LocalPosition = position;
            Transform.LocalRotation = rotation;
        }
        else
        {
            // A root's local values equal its world values, so they are restored as world values
            // and stay correct if the transform now has a parent.
            Transform.Position = position;
            Transform.Rotation = rotation;
        }
        Transform.LocalScale = scale;
    }

    /// <summary>
    /// The parent counts too: a reparented transform differs even if its local values match.
    /// </summary>
    public bool SameAs(Transform transform) => transform.Parent == parent
        && transform.LocalPosition.IsSame(position) && transform.LocalRotation.IsNear(rotation) && transform.LocalScale.IsSame(scale);
}
