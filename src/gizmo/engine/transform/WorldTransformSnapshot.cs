/*
 * Copies a transform's world position, rotation and scale, so that SameAs also notices movement
 * that comes from an ancestor.
 */
namespace Zarn;

/// <summary>A scene transform's world pose, for noticing that it has moved.</summary>
public sealed class WorldTransformSnapshot
{
    public Vector3 WorldPosition { get; private set; }
    public Quaternion WorldRotation { get; private set; }
    public Vector3 WorldScale { get; private set; }

    public void Snaphot(Transform? transform)
    {
        // A null transform leaves the earlier values in place.
        if (transform == null) return;
        WorldPosition = transform.Position;
        WorldRotation = transform.Rotation;
        WorldScale = transform.WorldScale;
    }

    public bool SameAs(Transform transform) =>
        transform.Position.IsSame(WorldPosition) && transform.Rotation.IsNear(WorldRotation) && transform.WorldScale.IsSame(WorldScale);
}
