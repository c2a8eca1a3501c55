namespace Zarn;

/// <summary>A drag that measures the pointer on a plane in the world.</summary>
public abstract class GizmoPlaneDrag3D(GizmoDragChannel channel) : GizmoPointerDrag(channel)
{
    protected abstract Plane CalculateDragPlane();

    protected override InputDeviceDragSession CreateInputSession() =>
        new InputDevicePlaneDragSession3D(Device, TargetCamera) { Plane = CalculateDragPlane() };

    /// <summary>This update's motion along an axis, after snapping or sensitivity.</summary>
    private protected float Along(ref Ratchet ratchet, Vector3 axis, float snapStep) =>
        ratchet.Take(Input!.DragDelta.Dot(axis), snapStep, CanSnap(), Sensitivity);
}
