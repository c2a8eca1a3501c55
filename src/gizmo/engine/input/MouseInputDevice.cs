/*
 * Reads the mouse through ZarnInput and derives the frame delta from two successive positions. The
 * base class's Update refreshes that delta, so GetFrameDelta returns the same value until the next
 * Update.
 */
namespace Zarn;

public sealed class MouseInputDevice : InputDeviceBase
{
    Vector3 frameDelta;
    /// <summary>
    /// Starts at the current position, so that the first delta is not measured from the window's
    /// corner.
    /// </summary>
    Vector3 lastPosition = ZarnInput.MousePosition;

    public override InputDeviceType DeviceType => InputDeviceType.Mouse;

    public override Vector3 GetFrameDelta() => frameDelta;
    public override Ray GetRay(Camera camera) => camera.RayAt(ZarnInput.MousePosition.AsVector2());
    public override Vector3 GetPositionYAxisUp() => ZarnInput.MousePosition;
    public override bool HasPointer() => ZarnInput.IsMousePresent;
    public override bool IsButtonPressed(int buttonIndex) => ZarnInput.IsMouseButtonPressed(buttonIndex);
    public override bool WasButtonPressedInCurrentFrame(int buttonIndex) => ZarnInput.WasMouseButtonPressedThisFrame(buttonIndex);
    public override bool WasButtonReleasedInCurrentFrame(int buttonIndex) => ZarnInput.WasMouseButtonReleasedThisFrame(buttonIndex);
    public override bool WasMoved() => ZarnInput.WasMouseMoved;

    protected override void UpateFrameDeltas()
    {
        // Must come before the next assignment, or the delta would be zero. A move from (100, 50)
        // to (104, 47) gives (4, -3, 0).
        frameDelta = ZarnInput.MousePosition - lastPosition;
        lastPosition = ZarnInput.MousePosition;
    }
}
