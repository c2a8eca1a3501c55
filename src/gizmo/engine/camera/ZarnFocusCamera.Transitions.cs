/*
 * Runs the camera moves that can spread over several frames. Focus and rotation switches are
 * routines that advance once per frame and end by setting the exact goal, while an animated
 * projection switch is handed to projectionSwitch. The moves must not overlap: a focus is refused
 * while another move runs, a rotation switch stops a running focus, and a projection switch stops
 * both. ConnectProjectionSwitch has to run before subscribers can receive the projection events.
 */
namespace Zarn;

// The animated moves: focus, rotation switch and projection switch.
partial class ZarnFocusCamera
{
    static readonly ObjectBounds.QueryConfig focusBounds =
        new(WorldObjectType.Mesh | WorldObjectType.Terrain | WorldObjectType.Sprite, NoVolumeSize: new(0.01f));

    readonly CameraPrjSwitchTransition projectionSwitch = new();
    Routine? focusRoutine;
    Routine? rotationRoutine;
    Routine? smoothInputRoutine;

    public event CameraProjectionSwitchBeginHandler? PrjSwitchTransitionBegin;
    public event CameraProjectionSwitchUpdateHandler? PrjSwitchTransitionUpdate;
    public event CameraProjectionSwitchBeginHandler? PrjSwitchTransitionEnd;

    /// <summary>
    /// False for null as well as for an ended routine, so the routine fields need no clearing.
    /// </summary>
    public bool IsDoingFocus => focusRoutine is { Ended: false };
    public bool IsDoingRotationSwitch => rotationRoutine is { Ended: false };
    public bool IsDoingProjectionSwitch => projectionSwitch.IsActive;
    public CameraPrjSwitchTransition.Type PrjSwitchTransitionType => projectionSwitch.TransitionType;
    public float PrjSwitchProgress => projectionSwitch.Progress;
    public float PrjSwitchDurationInSeconds => ProjectionSwitchSettings.TransitionDurationInSeconds;

    /// <summary>Focuses on the objects' own meshes, terrains and sprites; their children do not count.</summary>
    public void Focus(List<SceneObject> objects) => Focus(ObjectBounds.CalcObjectCollectionWorldAABB(objects, focusBounds));

    /// <summary>Moves the camera, without turning it, until the box fills the view. Ignored during a focus or a switch.</summary>
    public void Focus(AABB box)
    {
        if (IsBusy || !box.IsValid || View == null) return;
        StopCamTransform();
        var goal = CameraFocus.CalculateFocusData(TargetCamera, box, FocusSettings);
        if (FocusSettings.FocusMode == CameraFocusMode.Instant) FinishFocus(goal);
        else if (FocusSettings.FocusMode is CameraFocusMode.Constant or CameraFocusMode.Smooth) focusRoutine = Start(AnimateFocus(goal));
    }

    /// <summary>Turns the camera to a rotation. Ignored during a projection switch.</summary>
    public void PerformRotationSwitch(Quaternion targetRotation)
    {
        if (IsDoingProjectionSwitch || View == null) return;
        // A rotation already under way is replaced by the new one, whereas a focus is abandoned
        // partway, without the final step in FinishFocus.
        StopCamTransform();
        StopFocus();
        if (RotationSwitchSettings.SwitchMode == CameraRotationSwitchMode.Instant) TurnTo(targetRotation);
        else rotationRoutine = Start(AnimateRotation(Quaternion.Normalize(targetRotation)));
    }

    /// <summary>Toggles between perspective and orthographic projection.</summary>
    public void PerformProjectionSwitch()
    {
        if (View == null) return;
        StopCamTransform();
        StopFocus();
        if (ProjectionSwitchSettings.SwitchMode == CameraProjectionSwitchMode.Instant)
        {
            TargetCamera.Orthographic = !TargetCamera.Orthographic;
            return;
        }
        projectionSwitch.TargetCamera = captured;
        projectionSwitch.CamFieldOfView = fieldOfView;
        projectionSwitch.CamFocusPoint = GetFocusPoint();
        projectionSwitch.DurationInSeconds = PrjSwitchDurationInSeconds;
        projectionSwitch.Begin();
    }

    internal void StopFocus() => focusRoutine?.Stop();

    internal void StopCamTransform()
    {
        rotationRoutine?.Stop();
        smoothInputRoutine?.Stop();
    }

    /// <summary>
    /// Call it once, because a second call would raise each event twice. The lambdas read the
    /// events when they run, so later subscribers are reached too.
    /// </summary>
    void ConnectProjectionSwitch()
    {
        projectionSwitch.TargetComponent = this;
        projectionSwitch.TransitionBegin += type => PrjSwitchTransitionBegin?.Invoke(type);
        projectionSwitch.TransitionUpdate += type => PrjSwitchTransitionUpdate?.Invoke(type);
        projectionSwitch.TransitionEnd += type => PrjSwitchTransitionEnd?.Invoke(type);
    }

    IEnumerator<Wait> AnimateFocus(CameraFocus.Data goal)
    {
        var isSmooth = FocusSettings.FocusMode == CameraFocusMode.Smooth;
        var goalSize = OrthoSizeAt(goal.FocusPointOffset);
        // Each pass covers a fraction of what is left, for position and size alike. In smooth mode
        // the fraction grows: with a SmoothTime of 1.5, a pass at 0.75 s covers half the rest, and
        // 1.5 s ends the loop. At constant speed 10, a frame of 0.02 s covers 0.2 units, a tenth
        // of a remaining 2.
        for (var elapsed = 0f; ; elapsed += Clock.FrameSeconds)
        {
            var remaining = Vector3.Distance(WorldPosition, goal.CameraWorldPosition);
            // The fraction of the remaining way that this frame covers.
            var fraction = isSmooth ? elapsed / FocusSettings.SmoothTime : FocusSettings.ConstantSpeed * Clock.FrameSeconds / remaining;
            // At zero distance the constant fraction is infinite or NaN, so the distance test is
            // needed to end the loop.
            if (remaining <= MathEx.Tolerance || fraction >= 1) break;
            // Written through View because the WorldPosition setter would also change the focus
            // distance, which is meant to hold until FinishFocus.
            View?.Position = Vector3.Lerp(WorldPosition, goal.CameraWorldPosition, fraction);
            TargetCamera.HalfHeight = float.Lerp(TargetCamera.HalfHeight, goalSize, fraction);
            yield return Wait.Frame;
        }
        FinishFocus(goal);
    }

    void FinishFocus(CameraFocus.Data goal)
    {
        // MoveTo sets the focus distance from which AdjustOrthoSizeForFocusPt derives the size, so
        // it must come first.
        MoveTo(goal.CameraWorldPosition, goal.FocusPoint);
        lastFocusPoint = goal.FocusPoint;
        AdjustOrthoSizeForFocusPt();
    }

    IEnumerator<Wait> AnimateRotation(Quaternion goal)
    {
        var settings = RotationSwitchSettings;
        var isSmooth = settings.SwitchMode == CameraRotationSwitchMode.Smooth;
        var start = WorldRotation;
        for (var elapsed = 0f; View != null; elapsed += Clock.FrameSeconds)
        {
            // Smooth covers part of the turn still left, 0.16 of it at a SmoothValue of 8 and a
            // frame of 0.02 s, so it slows down and relies on IsNear to end. Constant measures
            // from the start: 0.15 s of 0.3 s is halfway.
            var fraction = isSmooth ? Clock.FrameSeconds * settings.SmoothValue : elapsed / settings.ConstantSwitchDurationInSeconds;
            TurnTo(Quaternion.Normalize(Quaternion.Slerp(isSmooth ? WorldRotation : start, goal, Math.Min(fraction, 1))));
            if (WorldRotation.IsNear(goal)) break;
            yield return Wait.Frame;
        }
        TurnTo(goal);
    }

    void TurnTo(Quaternion rotation)
    {
        if (RotationSwitchSettings.SwitchType == CameraRotationSwitchType.AroundFocusPoint) TurnAboutFocusPoint(rotation);
        else WorldRotation = rotation;
    }
}
