/*
 * Puts range checks and unit conversions between the input devices and hotkeys on one side and the
 * engine's Input on the other. It keeps no state: each call reads Input again. Indices that match
 * no button or touch give false or zero instead of failing, so callers may query an index without
 * checking it first.
 */
namespace Zarn;

/// <summary>The toolkit's view of the keyboard, the mouse and the touch screen.</summary>
public static class ZarnInput
{
    const float AxisPerPixel = 0.1f;
    const float AxisPerNotch = 0.1f;

    public static bool IsMousePresent => Window.IsOpen;
    /// <summary>In pixels from the lower left; Z is 0.</summary>
    public static Vector3 MousePosition => new(Input.Pointer, 0);
    public static bool WasMouseMoved => Input.PointerMoved != Vector2.Zero;
    /// <summary>
    /// A horizontal movement of 25 pixels gives 2.5.
    /// </summary>
    public static float MouseAxisX => Input.PointerMoved.X * AxisPerPixel;
    public static float MouseAxisY => Input.PointerMoved.Y * AxisPerPixel;
    public static float MouseScroll => Input.Wheel * AxisPerNotch;

    /// <summary>The number of fingers that are down. A finger that was lifted in this frame can still be queried by its index.</summary>
    public static int TouchCount
    {
        get
        {
            var count = 0;
            // Input.Touches still holds the fingers that were lifted in this frame, so its length
            // would be too high. Three touches of which one has ended count as 2.
            for (var i = 0; i < Input.Touches.Length; i++)
                if (!TouchEndedOrCanceled(i)) count++;
            return count;
        }
    }

    public static bool IsKeyPressed(Key key) => Input.Held(key);
    public static bool WasKeyPressedThisFrame(Key key) => Input.Pressed(key);
    public static bool WasKeyHeldAtPress(Key modifier, Key key) => Input.HeldAtPress(modifier, key);

    /// <summary>
    /// The range check comes first, so Input is never asked about an invalid button.
    /// </summary>
    public static bool IsMouseButtonPressed(int button) => IsButton(button) && Input.ButtonHeld(button);
    public static bool WasMouseButtonPressedThisFrame(int button) => IsButton(button) && Input.ButtonDown(button);
    public static bool WasMouseButtonReleasedThisFrame(int button) => IsButton(button) && Input.ButtonUp(button);

    public static bool IsLeftMouseButtonPressed() => IsMouseButtonPressed((int)MouseButton.Left);
    public static bool IsRightMouseButtonPressed() => IsMouseButtonPressed((int)MouseButton.Right);
    public static bool IsMiddleMouseButtonPressed() => IsMouseButtonPressed((int)MouseButton.Middle);
    public static bool WasLeftMouseButtonPressedThisFrame() => WasMouseButtonPressedThisFrame((int)MouseButton.Left);
    public static bool WasRightMouseButtonPressedThisFrame() => WasMouseButtonPressedThisFrame((int)MouseButton.Right);
    public static bool WasMiddleMouseButtonPressedThisFrame() => WasMouseButtonPressedThisFrame((int)MouseButton.Middle);

    /// <summary>
    /// Zero can mean a missing touch as well as the lower left corner, so use TouchCount to tell
    /// them apart.
    /// </summary>
    public static Vector2 TouchPosition(int index) => TouchAt(index)?.Position ?? Vector2.Zero;
    public static Vector2 TouchDelta(int index) => TouchAt(index)?.Delta ?? Vector2.Zero;
    public static bool TouchBegan(int index) => TouchAt(index)?.Phase is TouchPhase.Began;
    public static bool TouchMoved(int index) => TouchAt(index)?.Phase is TouchPhase.Moved;
    /// <summary>
    /// A missing touch has a null phase, which matches neither value, so the result is false.
    /// </summary>
    public static bool TouchEndedOrCanceled(int index) => TouchAt(index)?.Phase is TouchPhase.Ended or TouchPhase.Cancelled;

    /// <summary>
    /// MouseButton.None follows the real buttons, so it serves as the exclusive upper bound: 0 to 2
    /// pass, 3 does not. A button inserted before it would be accepted without a change here.
    /// </summary>
    static bool IsButton(int index) => index is >= 0 and < (int)MouseButton.None;

    /// <summary>
    /// Null stands for a negative index or one past the last touch; the queries above turn it into
    /// zero or false.
    /// </summary>
    static Touch? TouchAt(int index) => index >= 0 && index < Input.Touches.Length ? Input.Touches[index] : null;
}
