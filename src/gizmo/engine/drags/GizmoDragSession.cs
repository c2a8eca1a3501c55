/*
 * Drives a drag from Begin through repeated Update calls to End, leaving input and geometry to
 * subclasses. In each update, CalculateDragValues records a relative step and a running total,
 * then ApplyDrag gives the relative step to gizmo and scene targets. End resets the values but
 * keeps both target lists, so callers add and remove targets themselves.
 */
namespace Zarn;

/// <summary>The cycle of a drag. Each update moves or turns the targets; a scale is only reported.</summary>
public abstract class GizmoDragSession(GizmoDragChannel channel) : IGizmoDragSession
{
    readonly List<GizmoTransform> targets = [];
    readonly List<Transform> sceneTargets = [];

    public abstract bool IsActive { get; }
    public GizmoDragChannel DragChannel => channel;
    public Vector3 TotalDragOffset { get; private set; }
    public Quaternion TotalDragRotation { get; private set; } = Quaternion.Identity;
    public Vector3 TotalDragScale { get; private set; } = Vector3.One;
    public Vector3 RelativeDragOffset { get; private set; }
    public Quaternion RelativeDragRotation { get; private set; } = Quaternion.Identity;
    public Vector3 RelativeDragScale { get; private set; } = Vector3.One;

    public bool ContainsTargetTransform(GizmoTransform transform) => targets.Contains(transform);
    public void RemoveTargetTransform(GizmoTransform transform) => targets.Remove(transform);
    public void RemoveTargetTransform(Transform transform) => sceneTargets.Remove(transform);

    public void AddTargetTransform(GizmoTransform transform)
    {
        // A transform listed twice would receive each step twice.
        if (!targets.Contains(transform)) targets.Add(transform);
    }

    public void AddTargetTransform(Transform transform)
    {
        if (!sceneTargets.Contains(transform)) sceneTargets.Add(transform);
    }

    public bool Begin()
    {
        // OnSessionBegin runs only once DoBeginSession has succeeded, so a refused start leaves
        // subclass state untouched.
        if (!CanBegin() || !DoBeginSession()) return false;
        OnSessionBegin();
        return true;
    }

    public bool Update()
    {
        // When the subclass reports no update, the targets stay put and the relative values keep
        // those of the last step.
        if (!IsActive || !DoUpdateSession()) return false;
        CalculateDragValues();
        ApplyDrag();
        return true;
    }

    public void End()
    {
        if (!IsActive) return;
        DoEndSession();
        TotalDragOffset = RelativeDragOffset = Vector3.Zero;
        TotalDragRotation = RelativeDragRotation = Quaternion.Identity;
        TotalDragScale = RelativeDragScale = Vector3.One;
        // Runs after the reset, so an override no longer sees the drag's totals.
        OnSessionEnd();
    }

    protected static IInputDevice Device => ZarnInputDevice.Get!.Device!;
    protected static Camera TargetCamera => ZarnFocusCamera.Get!.TargetCamera!;

    protected virtual bool CanBegin() => !IsActive;
    protected abstract bool DoBeginSession();
    protected abstract bool DoUpdateSession();
    protected abstract void DoEndSession();

    /// <summary>Reports the step of this update with <see cref="MoveBy"/>, <see cref="RotateBy"/> or <see cref="ScaleTo"/>.</summary>
    protected abstract void CalculateDragValues();
    protected virtual void OnSessionBegin() { }
    protected virtual void OnSessionEnd() { }

    protected void MoveBy(Vector3 offset)
    {
        RelativeDragOffset = offset;
        TotalDragOffset += offset;
    }

    protected void RotateBy(Quaternion rotation)
    {
        RelativeDragRotation = rotation;
        // The new turn goes on the left, to act after those so far. Normalizing keeps rounding
        // errors from building up over many updates.
        TotalDragRotation = Quaternion.Normalize(rotation * TotalDragRotation);
    }

    protected void ScaleTo(Vector3 total)
    {
        // Takes a total, unlike MoveBy and RotateBy, so the step is the ratio to the previous
        // total and must be computed before that is overwritten: going from 2 to 3 gives 1.5.
        RelativeDragScale = total / TotalDragScale;
        TotalDragScale = total;
    }

    // Children follow their parents, so they must not be moved a second time.
    void ApplyDrag()
    {
        foreach (var target in targets)
        {
            if (target.HasAncestorAmong(targets)) continue;
            if (channel == GizmoDragChannel.Offset) target.Position3D += RelativeDragOffset;
            if (channel == GizmoDragChannel.Rotation) target.Rotate3D(RelativeDragRotation);
        }
        if (sceneTargets.Count == 0) return;
        foreach (var target in TransformEx.FilterParentsOnly(sceneTargets))
        {
            if (channel == GizmoDragChannel.Offset) target.Position += RelativeDragOffset;
            // The pivot is the target's own position, so several targets each turn in place
            // instead of circling a common centre.
            if (channel == GizmoDragChannel.Rotation) target.RotateAroundPivot(RelativeDragRotation, target.Position);
        }
    }
}
