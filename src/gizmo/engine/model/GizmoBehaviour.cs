/*
 * Gives behaviours a base whose hooks are empty, so that a concrete one overrides just those it
 * needs, and holds the owning gizmo and the enabled flag for them. Init_SystemCall has to run
 * before anything reads Gizmo, which is null until then. A drag is allowed unless a behaviour
 * overrides OnGizmoCanBeginDrag to refuse it.
 */
using System.Diagnostics;

namespace Zarn;

public abstract class GizmoBehaviour : IGizmoBehaviour
{
    public Gizmo Gizmo { get; private set; } = null!;
    public bool IsEnabled { get; private set; } = true;

    public void Init_SystemCall(GizmoBehaviorInitParams initParams) => Gizmo = initParams.Gizmo;

    public void SetEnabled(bool enabled)
    {
        // Setting the current value again does nothing, so the hooks run once for each real
        // change. The flag starts as true, so a first call with true raises no OnEnabled.
        if (enabled == IsEnabled) return;
        // Changed before the hooks run, so that a hook that reads IsEnabled sees the new value.
        IsEnabled = enabled;
        Drawing.InvalidateOverlays();
        if (enabled) OnEnabled();
        else OnDisabled();
    }

    public virtual void OnAttached() { }
    public virtual void OnDetached() { }
    public virtual void OnGizmoEnabled() { }
    public virtual void OnGizmoDisabled() { }
    public virtual void OnEnabled() { }
    public virtual void OnDisabled() { }
    public virtual void OnGizmoHandlePicked(int handleId) { }
    public virtual bool OnGizmoCanBeginDrag(int handleId) => true;
    public virtual void OnGizmoAttemptHandleDragBegin(int handleId) { }
    public virtual void OnGizmoDragBegin(int handleId) { }
    public virtual void OnGizmoDragUpdate(int handleId) { }
    public virtual void OnGizmoDragEnd(int handleId) { }
    public virtual void OnGizmoHoverEnter(int handleId) { }
    public virtual void OnGizmoHoverExit(int handleId) { }
    public virtual void OnGizmoUpdateBegin() { }
    public virtual void OnGizmoUpdateEnd() { }
    public virtual void OnGUI() { }
    public virtual void OnGizmoRender(Camera camera) { }

    /// <summary>Throws if the gizmo lacks a behaviour that this one relies on. Release builds leave the check out.</summary>
    [Conditional("DEBUG")]
    protected void CheckRequiredBehaviours(params Type[] requiredTypes)
    {
        // Find returns the first type without a match, or null when none is missing. It asks the
        // gizmo, so call this only after Init_SystemCall.
        if (Array.Find(requiredTypes, type => Gizmo.GetFirstBehaviourOfType(type) == null) is { } missing)
            throw new InvalidOperationException($"{GetType().Name} requires a behaviour of type {missing.Name}");
    }
}
