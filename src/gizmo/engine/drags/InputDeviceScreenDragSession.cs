namespace Zarn;

/// <summary>Tracks the pointer in pixels, with Y up.</summary>
public sealed class InputDeviceScreenDragSession(IInputDevice inputDevice) : InputDeviceDragSession
{
    protected override Vector3? FindDragPoint() => inputDevice.HasPointer() ? inputDevice.GetPositionYAxisUp() : null;
}
