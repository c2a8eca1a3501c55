/*
 * Treats each touch index as a button and asks ZarnInput afresh at every query. The finger count
 * leaves out fingers lifted in this frame, but a lifted finger still answers by its index. So the
 * release of the last finger is reported although the count is already 0.
 */
namespace Zarn;

/// <summary>A touch screen. The first finger is the pointer. With too many fingers down, none counts as pressed.</summary>
public sealed class TouchInputDevice(int maxNumberOfTouches) : InputDeviceBase
{
    public int MaxNumberOfTouches { get; } = Math.Max(maxNumberOfTouches, 1);
    public int TouchCount => ZarnInput.TouchCount;
    public override InputDeviceType DeviceType => InputDeviceType.Touch;

    bool IsWithinLimit => TouchCount <= MaxNumberOfTouches;

    public override Vector3 GetFrameDelta() => new(ZarnInput.TouchDelta(0), 0);
    /// <summary>
    /// Without a finger down the ray is only the default value, so test HasPointer before using it.
    /// </summary>
    public override Ray GetRay(Camera camera) => HasPointer() ? camera.RayAt(ZarnInput.TouchPosition(0)) : default;
    public override Vector3 GetPositionYAxisUp() => new(ZarnInput.TouchPosition(0), 0);
    public override bool HasPointer() => TouchCount != 0;
    /// <summary>
    /// With a limit of 2 and two fingers down, indices 0 and 1 are pressed; a third finger makes
    /// every index false.
    /// </summary>
    public override bool IsButtonPressed(int buttonIndex) => IsWithinLimit && buttonIndex >= 0 && buttonIndex < TouchCount;
    public override bool WasButtonPressedInCurrentFrame(int buttonIndex) => IsWithinLimit && ZarnInput.TouchBegan(buttonIndex);
    public override bool WasButtonReleasedInCurrentFrame(int buttonIndex) => IsWithinLimit && ZarnInput.TouchEndedOrCanceled(buttonIndex);

    public override bool WasMoved()
    {
        // A missing touch counts as not moved, so the loop may run past the touches present.
        for (var i = 0; i < MaxNumberOfTouches; i++)
            if (ZarnInput.TouchMoved(i)) return true;
        return false;
    }

    // The platform already reports each finger's movement.
    protected override void UpateFrameDeltas() { }
}
