/*
 * Copies a gizmo transform's local pose in both frames and writes it back on Apply. The parent
 * itself is not restored; only whether there was one is remembered, and that decides how the
 * values are written.
 */
namespace Zarn;

/// <summary>A gizmo transform's local values, which can be restored later.</summary>
public sealed class LocalGizmoTransformSnapshot
{
    bool hadParent;
    Vector3 position3D;
    Quaternion rotation3D;
    Vector2 position2D;
    float degrees2D;

    public GizmoTransform? Transform { get; private set; }

    public static List<LocalGizmoTransformSnapshot> GetSnapshotCollection(IEnumerable<Gizmo> gizmos) =>
    [
        .. gizmos.Select(gizmo =>
        {
            var snapshot = new LocalGizmoTransformSnapshot();
            snapshot.Snapshot(gizmo.Transform);
            return snapshot;
        }),
    ];

    public void Snapshot(GizmoTransform? transform)
    {
        // A null transform leaves an earlier snapshot as it was.
        if (transform == null) return;
        Transform = transform;
        hadParent = transform.Parent != null;
        position3D = transform.LocalPosition3D;
        rotation3D = transform.LocalRotation3D;
        position2D = transform.LocalPosition2D;
        degrees2D = transform.LocalRotation2DDegrees;
    }

    public void Apply()
    {
        if (Transform == null) return;
        if (hadParent)
        {
            // Each assignment that changes something raises Changed separately, so listeners can
            // see a half-restored pose.
            Transform.LocalPosition3D = position3D;
            Transform.LocalRotation3D = rotation3D;
            Transform.LocalPosition2D = position2D;
            Transform.LocalRotation2DDegrees = degrees2D;
        }
        else
        {
            // Without a parent the stored local values were also world values. Writing them as
            // such brings the transform back to the same place even if it has gained a parent
            // since.
            Transform.Position3D = position3D;
            Transform.Rotation3D = rotation3D;
            Transform.Position2D = position2D;
            Transform.Rotation2DDegrees = degrees2D;
        }
    }
}
