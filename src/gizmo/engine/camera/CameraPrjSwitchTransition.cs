namespace Zarn;

public delegate void CameraProjectionSwitchBeginHandler(CameraPrjSwitchTransition.Type transitionType);

public delegate void CameraProjectionSwitchUpdateHandler(CameraPrjSwitchTransition.Type transitionType);

/// <summary>
/// Switches a camera between perspective and orthographic projection with a dolly zoom, so that the view keeps its height at the focus
/// point. All setters are ignored while it runs.
/// </summary>
public sealed class CameraPrjSwitchTransition
{
    public enum Type { None, ToOrtho, ToPerspective }

    Routine? routine;
    Vector3 restorePosition;

    public event CameraProjectionSwitchBeginHandler? TransitionBegin;
    public event CameraProjectionSwitchUpdateHandler? TransitionUpdate;
    public event CameraProjectionSwitchBeginHandler? TransitionEnd;

    /// <summary>The component that runs the routine.</summary>
    public Component? TargetComponent { get; set => SetIfIdle(ref field, value ?? field); }
    public Camera? TargetCamera { get; set => SetIfIdle(ref field, value ?? field); }
    public float DurationInSeconds { get; set => SetIfIdle(ref field, Math.Max(Math.Abs(value), 0.01f)); } = 0.23f;
    /// <summary>The perspective field of view, which the camera has again afterwards.</summary>
    public float CamFieldOfView { get; set => SetIfIdle(ref field, Math.Abs(value)); } = 60;
    public Vector3 CamFocusPoint { get; set => SetIfIdle(ref field, value); }

    // The routine also ends from outside, when its component's object is deactivated.
    public Type TransitionType { get => routine is { Ended: true } ? Type.None : field; private set; }
    public bool IsActive => TransitionType != Type.None;
    /// <summary>From 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>Starts a switch, or reverses the running one.</summary>
    public void Begin()
    {
        if (!TargetComponent.Alive() || !TargetCamera.Alive()) return;
        var camera = TargetCamera;
        var toOrtho = IsActive ? TransitionType == Type.ToPerspective : !camera.Orthographic;
        var from = IsActive ? camera.FieldOfView : toOrtho ? CamFieldOfView : camera.GetOrthoFOV();
        if (IsActive) camera.Transform.Position = restorePosition;
        routine?.Stop();
        routine = null;
        TransitionType = toOrtho ? Type.ToOrtho : Type.ToPerspective;
        routine = TargetComponent.Start(Animate(camera, from, to: toOrtho ? camera.GetOrthoFOV() : CamFieldOfView));
    }

    IEnumerator<Wait> Animate(Camera camera, float from, float to)
    {
        var viewHeight = 2 * camera.HalfHeight;
        Progress = 0;
        TransitionBegin?.Invoke(TransitionType);
        restorePosition = camera.Transform.Position;
        while (Progress < 1)
        {
            Progress = Math.Min(Progress + Clock.FrameSeconds / DurationInSeconds, 1);
            var finished = Progress == 1;
            camera.Orthographic = finished && TransitionType == Type.ToOrtho;
            camera.FieldOfView = finished ? CamFieldOfView : float.Lerp(from, to, Progress);
            camera.Transform.Position = finished
                ? restorePosition
                : CamFocusPoint - camera.Transform.Forward * camera.GetFrustumDistanceFromHeight(viewHeight);
            TransitionUpdate?.Invoke(TransitionType);
            yield return Wait.Frame;
        }
        TransitionEnd?.Invoke(TransitionType);
        Progress = 0;
    }

    void SetIfIdle<T>(ref T field, T value)
    {
        if (!IsActive) field = value;
    }
}
