namespace Zarn;

public enum InputDeviceType { Mouse, Touch, VRController }

public enum MouseButton { Left, Right, Middle, None }

public delegate void InputDeviceDoubleTapHandler(IInputDevice inputDevice, Vector2 position);

/// <summary>A pointing device. A button index is a <see cref="MouseButton"/> for the mouse, and a touch index for a touch screen.</summary>
public interface IInputDevice
{
    event InputDeviceDoubleTapHandler? DoubleTap;

    /// <summary>True if the latest press completed a double tap.</summary>
    bool DidDoubleTap { get; }
    /// <summary>The longest time between the presses of a double tap, in seconds.</summary>
    float DoubleTapDelay { get; set; }
    InputDeviceType DeviceType { get; }

    Ray GetRay(Camera camera);
    /// <summary>The position in pixels from the lower left; Z is 0.</summary>
    Vector3 GetPositionYAxisUp();
    bool HasPointer();
    bool IsButtonPressed(int buttonIndex);
    bool WasButtonPressedInCurrentFrame(int buttonIndex);
    bool WasButtonReleasedInCurrentFrame(int buttonIndex);
    bool WasMoved();

    /// <summary>Starts tracking the pointer's offset from an origin. Returns false, with id -1, if all slots are taken.</summary>
    bool CreateDeltaCapture(Vector3 origin, out int id);
    void RemoveDeltaCapture(int id);
    Vector3 GetCaptureDelta(int id);
    Vector3 GetFrameDelta();

    /// <summary>Advances the frame delta, the delta captures and the double-tap detection. Call it once per frame.</summary>
    void Update();
}
