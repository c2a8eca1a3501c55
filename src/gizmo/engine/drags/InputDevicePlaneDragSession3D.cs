namespace Zarn;

/// <summary>Tracks the point where the pointer's ray meets a plane. Plane and camera cannot change during a drag.</summary>
public sealed class InputDevicePlaneDragSession3D(IInputDevice inputDevice, Camera? raycastCamera) : InputDeviceDragSession
{
    public Plane Plane { get; set => field = IsActive ? field : value; }
    public Camera? RaycastCamera { get; set => field = IsActive ? field : value; } = raycastCamera;

    protected override Vector3? FindDragPoint()
    {
        if (!RaycastCamera.Alive()) return null;
        var ray = inputDevice.GetRay(RaycastCamera);
        return Plane.Raycast(ray, out var t) ? ray.At(t) : null;
    }
}
