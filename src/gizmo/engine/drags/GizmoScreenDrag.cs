namespace Zarn;

/// <summary>A drag that measures the pointer in pixels.</summary>
public abstract class GizmoScreenDrag(GizmoDragChannel channel) : GizmoPointerDrag(channel)
{
    protected override InputDeviceDragSession CreateInputSession() => new InputDeviceScreenDragSession(Device);

    /// <summary>This update's motion along a screen axis, in degrees.</summary>
    private protected float DegreesAlong(Vector2 screenAxis) => Vector2.Dot(Input!.DragDelta.AsVector2(), screenAxis) * Sensitivity;
}
