/*
 * Wraps one set of rotation handles as a gizmo of its own, passing each stage of the base class on
 * to it: creating, connecting, refreshing, fitting to a camera and rendering. The universal gizmo
 * drives the same handles next to its other groups.
 */
namespace Zarn;

/// <summary>Turns about an axis, about the view axis, or freely.</summary>
public sealed class RotationGizmo : TransformGizmo<RotationGizmoLookAndFeel3D, RotationGizmoSettings3D, RotationGizmoHotkeys>
{
    RotationHandles rotation = null!;

    /// <summary>
    /// Gives 1 when the look turns zoom scaling off. Without a camera it uses the gizmo's work
    /// camera.
    /// </summary>
    public float GetZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.UseZoomFactor, position, camera);

    /// <summary>The view ring does not count.</summary>
    public override bool OwnsHandle(int handleId) => rotation.Owns(handleId) && handleId != rotation.ViewRing.HandleId;
    public override void SetSnapEnabled(bool enabled) => rotation.SetSnapEnabled(enabled);
    public void SetMidCapHoverable(bool hoverable) => rotation.Ball.SetHoverable(hoverable);

    public override void OnGizmoAttemptHandleDragBegin(int handleId) => rotation.PrepareDrag(handleId);

    private protected override void CreateParts() => rotation = new(Gizmo);
    private protected override void ConnectParts() => rotation.Connect(LookAndFeel3D, Settings3D);
    private protected override void RefreshParts() => rotation.Refresh();
    /// <summary>
    /// Reached when the gizmo's transform changes in any way but a purely 2D one.
    /// </summary>
    private protected override void FollowOnScreen(Camera camera) => rotation.UpdateCamLookSlider(camera);
    private protected override void FitPartsTo(Camera camera) => rotation.FitTo(camera);

    private protected override void RenderParts(Camera camera)
    {
        // Two calls rather than one, because the universal gizmo draws its axis lines between
        // them.
        rotation.RenderRingsAndBall(camera);
        rotation.ViewRing.Render(camera);
    }
}
