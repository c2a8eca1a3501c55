/*
 * Turns the drag of the gizmo into changes of the target objects. The beginning takes snapshots
 * and fixes the group centre, each update changes the topmost transformable objects, and the end
 * wraps the states before and after in an undoable action. Offset and rotation are applied as
 * steps since the last update, while scale is applied as a total to the snapshot.
 */
namespace Zarn;

public sealed partial class ObjectTransformGizmo
{
    List<LocalTransformSnapshot> targetsAtDragBegin = [];
    List<LocalTransformSnapshot> parentsAtDragBegin = [];
    Vector3 groupCenterAtDragBegin;

    public override void OnGizmoDragBegin(int handleId)
    {
        targetsAtDragBegin = LocalTransformSnapshot.GetSnapshotCollection(targetObjects);
        // Which objects take part is decided once, here, so listeners and settings are not asked
        // again during the drag.
        parentsAtDragBegin = LocalTransformSnapshot.GetSnapshotCollection(GetTransformableParentObjects());
        // Fixed for the whole drag, because the centre of the group's box can shift while its
        // objects turn or grow.
        groupCenterAtDragBegin = GetTargetObjectGroupWorldAABB().Center;
    }

    public override void OnGizmoDragUpdate(int handleId)
    {
        foreach (var start in parentsAtDragBegin)
        {
            var item = start.Transform!.Object;
            var limits = GetObjectRestrictions(item);
            // An object can be destroyed in mid-drag. One without restrictions gives null here,
            // which does not equal false, so it goes on.
            if (!item.Alive() || limits?.IsAffectedByHandle(handleId) == false) continue;
            var transformed = Gizmo.ActiveDragChannel switch
            {
                GizmoDragChannel.Offset => CanAffectPosition && Move(item, limits),
                GizmoDragChannel.Rotation => CanAffectRotation && Rotate(item),
                GizmoDragChannel.Scale => CanAffectScale && Scale(item, limits, start),
                _ => false,
            };
            // Listeners hear nothing when the channel is switched off or no pivot was found.
            if (transformed) item.Get<IRTTransformGizmoListener>()?.OnTransformed(Gizmo);
        }
    }

    public override void OnGizmoDragEnd(int handleId)
    {
        var targetsNow = LocalTransformSnapshot.GetSnapshotCollection(targetObjects);
        // Covers all targets, not just the parents that were changed. If nothing could be
        // transformed, no action is made.
        if (parentsAtDragBegin.Count > 0) new PostObjectTransformsChangedAction(targetsAtDragBegin, targetsNow).Execute();
        // Has an effect only if Gizmo.IsDragged is already false, since both refreshes return
        // early during a drag.
        RefreshPositionAndRotation();
    }

    bool Move(SceneObject item, ObjectRestrictions? limits)
    {
        item.Transform.Position += limits?.AdjustMoveVector(Gizmo.RelativeDragOffset) ?? Gizmo.RelativeDragOffset;
        return true;
    }

    bool Rotate(SceneObject item)
    {
        if (PivotOf(item, groupCenterAtDragBegin) is not { } pivot) return false;
        item.Transform.RotateAroundPivot(Gizmo.RelativeDragRotation, pivot);
        return true;
    }

    // Applies the total to the starting state. Step by step, an object that has been tiny or clamped would never regain its size and place.
    bool Scale(SceneObject item, ObjectRestrictions? limits, LocalTransformSnapshot start)
    {
        // Must come before PivotOf, which for most pivot kinds reads the object's transform and so
        // has to see the starting state. Without a pivot the object stays in that state.
        start.Apply();
        if (PivotOf(item, groupCenterAtDragBegin) is not { } pivot) return false;
        var transform = item.Transform;
        var factor = Gizmo.TotalDragScale;
        // Raises the factor so that the result cannot fall below the minimum. With a minimum of
        // 0.1 and a starting scale of 0.5 the floor is 0.2, so a factor of -1 becomes 0.2 and the
        // scale 0.1. The inner Max keeps the divisor above zero.
        if (ScaleConstraintEnabled) factor = Vector3.Max(factor, MinPositiveScale / Vector3.Max(transform.LocalScale, MinPositiveScale));
        transform.ScaleFromPivot(limits?.AdjustScaleVector(factor) ?? factor, pivot);
        // Still needed for an object that starts below the minimum: at 0.05 with a minimum of 0.1
        // the floor is 1, which alone would leave it at 0.05.
        if (ScaleConstraintEnabled) transform.LocalScale = Vector3.Max(transform.LocalScale, MinPositiveScale);
        return true;
    }
}
