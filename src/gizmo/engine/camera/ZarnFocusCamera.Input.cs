/*
 * Turns mouse, keyboard and gesture input into camera movement. Mouse axes and gesture deltas are
 * scaled by the Calculate methods and handed to Apply, which moves the camera at once or starts a
 * Coast routine that lets the motion fade out. Keys take another path: Fly calls Zoom and Pan
 * directly and builds up speed in acceleration while a key is held. Gestures must pass Accepts
 * first, which asks the listeners of CanProcessInput.
 */
namespace Zarn;

public delegate void CameraCanProcessInputHandler(YesNoAnswer answer);

public delegate void CameraCanUseScrollWheelHandler(YesNoAnswer answer);

public enum MoveDirection { Left, Right, Up, Down, Forward, Backwards }

/// <summary>A touch gesture in this frame: how far it moved, in pixels, and by what factor a pinch has grown.</summary>
public readonly record struct CameraGesture(bool IsExecuting, Vector2 Delta = default, float ScaleMultiplier = 1);

// Navigation with mouse, keyboard and gestures.
partial class ZarnFocusCamera
{
    const float ScrollScale = 10;
    /// <summary>
    /// Brings a pinch to the range of the wheel: growing by a factor of 1.1 gives 5, as much as a
    /// scroll of 0.5 times ScrollScale.
    /// </summary>
    const float PinchScale = 50;
    const float PanGestureScale = 0.1f;
    const float LookGestureScale = 0.01f;

    /// <summary>
    /// One flag for each MoveDirection, whose values are the indexes. ReadKeys writes them in
    /// pairs.
    /// </summary>
    readonly bool[] moving = new bool[6];
    readonly YesNoAnswer inputAnswer = new();
    float acceleration;

    /// <summary>Whether the look gesture orbits instead of looking around.</summary>
    public bool isOrbit = true;

    /// <summary>If there are listeners, navigation needs a yes and no veto.</summary>
    public event CameraCanProcessInputHandler? CanProcessInput;
    /// <summary>Likewise for zooming with the wheel.</summary>
    public event CameraCanUseScrollWheelHandler? CanUseScrollWheel;

    public bool IsMovingLeft => moving[(int)MoveDirection.Left];
    public bool IsMovingRight => moving[(int)MoveDirection.Right];
    public bool IsMovingUp => moving[(int)MoveDirection.Up];
    public bool IsMovingDown => moving[(int)MoveDirection.Down];
    public bool IsMovingForward => moving[(int)MoveDirection.Forward];
    public bool IsMovingBackwards => moving[(int)MoveDirection.Backwards];

    bool WantsPan => PanSettings.IsPanningEnabled && Hotkeys.Pan.IsActive();
    bool WantsOrbit => OrbitSettings.IsOrbitEnabled && Hotkeys.Orbit.IsActive();
    bool WantsLookAround => LookAroundSettings.IsLookAroundEnabled && Hotkeys.LookAround.IsActive();

    // In the frame of a press, the motion is the pointer's way to where it was pressed, and not yet a drag.
    static Vector2 MouseAxes => ZarnInput.WasRightMouseButtonPressedThisFrame() || ZarnInput.WasMiddleMouseButtonPressedThisFrame()
        ? Vector2.Zero
        : new(ZarnInput.MouseAxisX, ZarnInput.MouseAxisY);

    internal void HandleScaleGesture(CameraGesture gesture)
    {
        if (Accepts(gesture)) ZoomByInput((gesture.ScaleMultiplier - 1) * PinchScale);
    }

    internal void HandleParallaxGesture(CameraGesture gesture)
    {
        if (Accepts(gesture)) PanByInput(gesture.Delta * PanGestureScale);
    }

    internal void HandleLookGesture(CameraGesture gesture)
    {
        if (!Accepts(gesture)) return;
        if (isOrbit) OrbitByInput(gesture.Delta * LookGestureScale);
        else LookAroundByInput(gesture.Delta * LookGestureScale);
    }

    /// <summary>Mouse and keyboard navigation reduced to flying and orbiting.</summary>
    internal void HandleTouchInput2()
    {
        if (View == null) return;
        Fly();
        if (MouseAxes != Vector2.Zero && !WantsPan && WantsOrbit) OrbitByInput(MouseAxes);
    }

    /// <summary>
    /// Negated, because the camera has to move against the pointer for the scene to follow it.
    /// </summary>
    internal Vector2 CalculatePanAmount(float axisX, float axisY) => -PanSettings.Scale(axisX, axisY) * DistanceScale;
    internal Vector2 CalculateOrbitRotation(float axisX, float axisY) => ToPitchAndYaw(OrbitSettings.Scale(axisX, axisY));
    internal Vector2 CalculateLookAroundRotation(float axisX, float axisY) => ToPitchAndYaw(LookAroundSettings.Scale(axisX, axisY));

    internal float CalculateScrollZoomAmount(float scroll) =>
        ZoomSettings.GetZoomSensitivity(TargetCamera) * (ZoomSettings.InvertZoomAxis ? -scroll : scroll) * DistanceScale;

    /// <summary>
    /// Makes pan and zoom steps grow with the distance to the focus point in perspective, so that
    /// they look alike near and far. Without a captured camera it is 0, and so are the amounts.
    /// </summary>
    float DistanceScale => captured?.EstimateZoomFactorSpherical(lastFocusPoint) ?? 0;

    /// <summary>
    /// Vertical motion turns about the X axis and horizontal motion about Y, so (2, 3) becomes (-3,
    /// 2).
    /// </summary>
    static Vector2 ToPitchAndYaw(Vector2 axes) => new(-axes.Y, axes.X);

    bool Accepts(CameraGesture gesture) => CanCameraProcessInput() && gesture.IsExecuting && View != null;

    bool CanCameraProcessInput() => Settings.CanProcessInput && !IsBusy && Ask(CanProcessInput, static (ask, answer) => ask(answer));
    bool CanUseMouseScrollWheel() => Ask(CanUseScrollWheel, static (ask, answer) => ask(answer));

    /// <summary>
    /// Both questions share inputAnswer, which is reset for each, so the result must be read before
    /// the next question is asked.
    /// </summary>
    bool Ask<T>(T? listeners, Action<T, YesNoAnswer> raise) where T : Delegate
    {
        if (listeners == null) return true;
        raise(listeners, inputAnswer.Reset());
        return inputAnswer.HasOnlyYes;
    }

    /// <summary>
    /// Only one drag action runs per frame, with pan before orbit before look around. Flying and
    /// the wheel work alongside it. Fly needs a captured camera as soon as a key is held.
    /// </summary>
    void HandleMouseAndKeyboardInput()
    {
        Fly();
        if (MouseAxes != Vector2.Zero)
        {
            if (WantsPan) PanByInput(MouseAxes);
            else if (WantsOrbit) OrbitByInput(MouseAxes);
            else if (WantsLookAround) LookAroundByInput(MouseAxes);
        }
        if (CanUseMouseScrollWheel()) ZoomByInput(ZarnInput.MouseScroll * ScrollScale);
    }

    void Fly()
    {
        // Left is read first and the result negated, so that right is positive and left still wins
        // when both are held.
        var direction = new Vector3(
            -ReadKeys(MoveDirection.Left, Hotkeys.StrafeLeft, MoveDirection.Right, Hotkeys.StrafeRight),
            ReadKeys(MoveDirection.Up, Hotkeys.MoveUp, MoveDirection.Down, Hotkeys.MoveDown),
            ReadKeys(MoveDirection.Forward, Hotkeys.MoveForward, MoveDirection.Backwards, Hotkeys.MoveBack));
        if (direction == Vector3.Zero)
        {
            acceleration = 0;
            return;
        }
        // Acceleration is raised only after the step, so the first frame runs at MoveSpeed. With
        // speed 5, rate 10, a zoom factor of 1 and frames of 0.02 s, the steps are 0.1, then
        // 0.104.
        var step = direction * ((MoveSettings.MoveSpeed + acceleration) * Clock.FrameSeconds);
        if (step.Z != 0) Zoom(step.Z);
        Pan(step.AsVector2());
        // The factor is negative once the focus point lies behind a perspective camera. Without
        // Abs, flying past it would slow the camera down.
        acceleration += Clock.FrameSeconds * MoveSettings.AccelerationRate * Math.Abs(captured!.EstimateZoomFactor(lastFocusPoint));
    }

    /// <summary>Returns 1 for the first direction, -1 for the opposite one, else 0. The first wins if both keys are held.</summary>
    int ReadKeys(MoveDirection first, Hotkeys firstKeys, MoveDirection opposite, Hotkeys oppositeKeys)
    {
        var sign = firstKeys.IsActive() ? 1 : oppositeKeys.IsActive() ? -1 : 0;
        moving[(int)first] = sign > 0;
        moving[(int)opposite] = sign < 0;
        return sign;
    }

    void PanByInput(Vector2 axes) => Apply(Pan, CalculatePanAmount(axes.X, axes.Y), PanSettings.IsSmooth, PanSettings.SmoothValue);

    void OrbitByInput(Vector2 axes) =>
        Apply(Orbit, CalculateOrbitRotation(axes.X, axes.Y), OrbitSettings.IsSmooth, OrbitSettings.SmoothValue);

    void LookAroundByInput(Vector2 axes) =>
        Apply(LookAround, CalculateLookAroundRotation(axes.X, axes.Y), LookAroundSettings.IsSmooth, LookAroundSettings.SmoothValue);

    void ZoomByInput(float scroll)
    {
        // The wheel calls this even in frames without scrolling. Without the zero check, smooth
        // mode would then call StopCamTransform and start an empty Coast each time.
        if (scroll == 0 || !ZoomSettings.IsZoomEnabled) return;
        // Zoom has one value, which travels in X so that it can share Apply with the two-axis
        // moves.
        Apply(amount => Zoom(amount.X), new(CalculateScrollZoomAmount(scroll), 0), ZoomSettings.ZoomMode == CameraZoomMode.Smooth,
            ZoomSettings.GetZoomSmoothValue(TargetCamera));
    }

    void Apply(Action<Vector2> move, Vector2 amount, bool isSmooth, float decayRate)
    {
        if (!isSmooth)
        {
            move(amount);
            return;
        }
        StopCamTransform();
        smoothInputRoutine = Start(Coast(move, amount, decayRate));
    }

    /// <summary>
    /// Repeats the move with a shrinking amount until it is below the tolerance. At rate 10 and
    /// frames of 0.05 s each amount is half the last: 8, 4, 2, so the whole way is longer than the
    /// first amount. Max stops the motion after a long frame: at 0.2 s the factor would be -1 and
    /// the camera would jump back.
    /// </summary>
    static IEnumerator<Wait> Coast(Action<Vector2> move, Vector2 amount, float decayRate)
    {
        while (amount.Length() >= MathEx.Tolerance)
        {
            move(amount);
            amount *= Math.Max(1 - decayRate * Clock.FrameSeconds, 0);
            yield return Wait.Frame;
        }
    }
}
