/*
 * Turns a device's position and presses into pointer offsets and double taps. Subclasses supply
 * the readings, and Update combines them: first the device's own frame delta, then each capture,
 * then the double-tap test on button 0. A capture's id is its slot in a fixed-size array, so a
 * caller must remove its capture to free the slot.
 */
namespace Zarn;

/// <summary>Delta captures and double-tap detection, which are the same for all devices.</summary>
public abstract class InputDeviceBase : IInputDevice
{
    InputDeviceDeltaCapture?[] deltaCaptures = new InputDeviceDeltaCapture?[50];
    /// <summary>
    /// Null before the first press and after a double tap, so that the next press starts a new
    /// pair.
    /// </summary>
    double? lastTapTime;

    public event InputDeviceDoubleTapHandler? DoubleTap;

    public bool DidDoubleTap { get; private set; }
    public float DoubleTapDelay { get; set => field = Math.Max(value, 0); } = 0.5f;
    public abstract InputDeviceType DeviceType { get; }

    public abstract Vector3 GetFrameDelta();
    public abstract Ray GetRay(Camera camera);
    public abstract Vector3 GetPositionYAxisUp();
    public abstract bool HasPointer();
    public abstract bool IsButtonPressed(int buttonIndex);
    public abstract bool WasButtonPressedInCurrentFrame(int buttonIndex);
    public abstract bool WasButtonReleasedInCurrentFrame(int buttonIndex);
    public abstract bool WasMoved();
    protected abstract void UpateFrameDeltas();

    /// <summary>Discards all existing captures.</summary>
    public void SetMaxNumDeltaCaptures(int count) => deltaCaptures = new InputDeviceDeltaCapture?[Math.Max(count, 1)];

    public bool CreateDeltaCapture(Vector3 origin, out int id)
    {
        // Takes the lowest free slot, so the id of a removed capture is handed out again. The new
        // capture's delta stays zero until the next Update.
        id = Array.IndexOf(deltaCaptures, null);
        if (id >= 0) deltaCaptures[id] = new(id, origin);
        return id >= 0;
    }

    public void RemoveDeltaCapture(int id)
    {
        if (IsSlot(id)) deltaCaptures[id] = null;
    }

    public Vector3 GetCaptureDelta(int id) => IsSlot(id) && deltaCaptures[id] is { } capture ? capture.Delta : Vector3.Zero;

    public void Update()
    {
        UpateFrameDeltas();
        var position = GetPositionYAxisUp();
        foreach (var capture in deltaCaptures) capture?.Update(position);
        if (!WasButtonPressedInCurrentFrame(0)) return;
        // A null time makes the comparison false. With a delay of 0.5, presses at 10.0, 10.3 and
        // 10.5 give false, true and false, because the second press clears the time. The result
        // stands until the next press.
        DidDoubleTap = Clock.Now - lastTapTime < DoubleTapDelay;
        lastTapTime = DidDoubleTap ? null : Clock.Now;
        if (DidDoubleTap) DoubleTap?.Invoke(this, position.AsVector2());
    }

    bool IsSlot(int id) => id >= 0 && id < deltaCaptures.Length;
}
