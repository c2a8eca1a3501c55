namespace Zarn;

/// <summary>
/// The toolkit's camera controller. It moves the camera that it captured when it was created, around a focus point that always lies on
/// that camera's view axis. <see cref="TargetCamera"/>, in contrast, follows the program's working camera.
/// </summary>
public sealed partial class ZarnFocusCamera : ToolkitSingleton<ZarnFocusCamera>, IUpdate
{
    const float MinOrthoSize = 1e-4f;

    readonly WorldTransformSnapshot snapshot = new();
    readonly List<SceneObject> visibleObjects = [];
    bool isObjectVisibilityDirty = true;
    Camera? captured;
    float fieldOfView;
    float focusPointOffset = 5;
    Vector3 lastFocusPoint;   // the centre of the last completed focus; its distance scales all input

    public CameraSettings Settings { get; } = new();
    public CameraMoveSettings MoveSettings { get; } = new();
    public CameraPanSettings PanSettings { get; } = new();
    public CameraLookAroundSettings LookAroundSettings { get; } = new();
    public CameraOrbitSettings OrbitSettings { get; } = new();
    public CameraZoomSettings ZoomSettings { get; } = new();
    public CameraFocusSettings FocusSettings { get; } = new();
    public CameraRotationSwitchSettings RotationSwitchSettings { get; } = new();
    public CameraProjectionSwitchSettings ProjectionSwitchSettings { get; } = new();
    public CameraHotkeys Hotkeys { get; } = new();

    public Camera TargetCamera => Toolkit.WorkingCamera;

    /// <summary>Setting it keeps the distance to the old focus point as the new focus distance.</summary>
    public Vector3 WorldPosition
    {
        get => View?.Position ?? Vector3.Zero;
        set => MoveTo(value, GetFocusPoint());
    }

    public Quaternion WorldRotation { get => View?.Rotation ?? Quaternion.Identity; set => View?.Rotation = value; }
    public Vector3 Right => Vector3.UnitX.Rotated(WorldRotation);
    public Vector3 Up => Vector3.UnitY.Rotated(WorldRotation);
    public Vector3 Look => Vector3.UnitZ.Rotated(WorldRotation);

    /// <summary>The captured camera's transform. Without it, all operations do nothing.</summary>
    Transform? View => captured.Alive() ? captured.Transform : null;

    bool IsBusy => IsDoingFocus || IsDoingRotationSwitch || IsDoingProjectionSwitch;

    protected override void Created()
    {
        if (!TargetCamera.Alive()) Log.Error("ZarnCamera: No target camera was specified.");
        else SetTargetCamera(TargetCamera);
        ConnectProjectionSwitch();
    }

    protected override void Started()
    {
        SetFocusPoint(Vector3.Zero);
        AdjustOrthoSizeForFocusPt();
    }

    void IUpdate.Update(in Frame frame)
    {
        if (Input.Held(Key.B) && SceneObject.Find("Neck00") is { } neck) Focus([neck]);
    }

    public void Update_SystemCall()
    {
        if (View is not { } view) return;
        if (ZarnInputDevice.Get?.DeviceType == InputDeviceType.Mouse && CanCameraProcessInput()) HandleMouseAndKeyboardInput();
        if (snapshot.SameAs(view)) return;
        SetObjectVisibilityDirty();
        snapshot.Snaphot(view);
    }

    /// <summary>Captures the camera to be moved. Ignored during a focus or a switch.</summary>
    public void SetTargetCamera(Camera camera)
    {
        if (IsBusy) return;
        captured = camera;
        fieldOfView = camera.FieldOfView;
        AdjustOrthoSizeForFocusPt();
        SetObjectVisibilityDirty();
    }

    public void SetFieldOfView(float degrees)
    {
        captured?.FieldOfView = degrees;
        fieldOfView = degrees;
    }

    public Vector3 GetFocusPoint() => WorldPosition + Look * focusPointOffset;

    /// <summary>Keeps only the point's distance from the camera.</summary>
    public void SetFocusPoint(Vector3 focusPoint) => focusPointOffset = Vector3.Distance(WorldPosition, focusPoint);

    public void SetObjectVisibilityDirty() => isObjectVisibilityDirty = true;

    public void GetVisibleObjects(List<SceneObject> result)
    {
        if (isObjectVisibilityDirty) TargetCamera.GetVisibleObjects(new CameraViewVolume(TargetCamera), visibleObjects);
        isObjectVisibilityDirty = false;
        result.Clear();
        result.AddRange(visibleObjects);
    }

    public bool IsViewportHoveredByDevice() =>
        TargetCamera.PixelRect.ContainsPoint(ZarnInputDevice.Get!.Device.GetPositionYAxisUp().AsVector2());

    /// <summary>Moves forward. An orthographic camera stops just short of the focus point, where its size would be zero.</summary>
    internal void Zoom(float amount)
    {
        const float NearFocus = 0.01f;
        const float Standoff = 0.001f;
        if (View == null) return;
        var stops = TargetCamera.Orthographic && focusPointOffset - amount < NearFocus;
        WorldPosition = stops ? GetFocusPoint() - Look * Standoff : WorldPosition + Look * amount;
        AdjustOrthoSizeForFocusPt();
    }

    internal void Pan(Vector2 amount) => View?.Position += Right * amount.X + Up * amount.Y;

    /// <summary>Turns about the focus point: X degrees about the camera's right axis, Y degrees about the world's up axis.</summary>
    internal void Orbit(Vector2 degrees) => TurnAboutFocusPoint(Turned(degrees));

    /// <summary>Like <see cref="Orbit"/>, but in place.</summary>
    internal void LookAround(Vector2 degrees) => WorldRotation = Turned(degrees);

    Quaternion Turned(Vector2 degrees) =>
        Quaternion.Normalize(Maths.AngleAxis(degrees.Y, Vector3.UnitY) * WorldRotation * Maths.AngleAxis(degrees.X, Vector3.UnitX));

    void TurnAboutFocusPoint(Quaternion rotation)
    {
        var focusPoint = GetFocusPoint();
        WorldRotation = rotation;
        View?.Position = focusPoint - Look * focusPointOffset;
    }

    void MoveTo(Vector3 position, Vector3 focusPoint)
    {
        View?.Position = position;
        SetFocusPoint(focusPoint);
    }

    // Also while the camera is in perspective, so that a projection switch keeps the size of what is in focus.
    void AdjustOrthoSizeForFocusPt()
    {
        if (View != null) TargetCamera.HalfHeight = Math.Max(OrthoSizeAt(focusPointOffset), MinOrthoSize);
    }

    float OrthoSizeAt(float distance) => TargetCamera.GetFrustumHeightFromDistance(distance) / 2;
}
