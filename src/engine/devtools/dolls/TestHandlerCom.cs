/*
 * Swaps handle markers for a transform gizmo and back. SetTrigger picks the kind of handle;
 * SetTarget, called by TestHandlerTrigger.Active, attaches a move gizmo for IK or a rotation gizmo
 * for FK and hides the markers. ClearHandler removes the gizmos and forgets the choice.
 */
using Tovix.Platform;
using VuVOD;
using Zarn;

namespace Tovix3.Dolls;

/// <summary>Shows either the handles of one kind, or a gizmo on the handle that was chosen among them.</summary>
public sealed class TestHandlerCom : Component
{
    bool isIK = true;
    Transform? chosen;

    public ObjectTransformGizmo? moveHandler { get; private set; }
    public ObjectTransformGizmo? rotationHandler { get; private set; }

    /// <summary>Shows the IK handles, which are moved, or the FK handles, which are rotated.</summary>
    public void SetTrigger(bool isIK)
    {
        Show<TestIK>(isIK);
        Show<TestFK>(!isIK);
        this.isIK = isIK;
        ClearHandler();
    }

    public void EnableTrigger(bool b)
    {
        Show<TestIK>(b);
        Show<TestFK>(b);
        // Hiding must keep the gizmo, because SetTarget calls this with false right after
        // attaching one.
        if (b) ClearHandler();
    }

    public void SetTarget(Transform target)
    {
        if (target == chosen) return;   // called in every frame
        if (isIK) GetPosHandler(target.Object);
        else GetRotHandler(target.Object);
        EnableTrigger(false);
    }

    public ObjectTransformGizmo GetPosHandler(SceneObject target) =>
        Attach(moveHandler ??= ZarnGizmosEngine.Get!.CreateObjectMoveGizmo(), target);

    public ObjectTransformGizmo GetRotHandler(SceneObject target) =>
        Attach(rotationHandler ??= ZarnGizmosEngine.Get!.CreateObjectRotationGizmo(), target);

    public void ClearHandler()
    {
        if (moveHandler != null) ZarnGizmosEngine.Get?.RemoveGizmo(moveHandler.Gizmo);
        if (rotationHandler != null) ZarnGizmosEngine.Get?.RemoveGizmo(rotationHandler.Gizmo);
        // With the fields null, the next request creates a new gizmo instead of reusing a removed
        // one. Resetting chosen matters as much: SetTarget would otherwise ignore a second click
        // on the same handle.
        moveHandler = rotationHandler = null;
        chosen = null;
    }

    ObjectTransformGizmo Attach(ObjectTransformGizmo gizmo, SceneObject target)
    {
        chosen = target.Transform;
        gizmo.SetTargetObject(target);
        gizmo.SetTransformSpace(GizmoSpace.Global);
        return gizmo;
    }

    static void Show<T>(bool isShown) where T : Component => Ring.Get.Execute<T>(marker => marker.Object.Active = isShown);
}
