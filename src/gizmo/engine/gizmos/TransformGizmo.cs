namespace Zarn;

/// <summary>
/// The frame of the move, rotation, scale and universal gizmos. Each has its own settings, look and keys, and uses shared ones instead
/// while it is given any.
/// </summary>
public abstract class TransformGizmo<TLookAndFeel, TSettings, THotkeys> : GizmoBehaviour
    where TLookAndFeel : Settings, new()
    where TSettings : Settings, new()
    where THotkeys : TransformGizmoHotkeys, new()
{
    readonly Shareable<TLookAndFeel> lookAndFeel;
    readonly Shareable<TSettings> settings;
    readonly Shareable<THotkeys> hotkeys = new();

    private protected TransformGizmo()
    {
        lookAndFeel = new(Reconnect);
        settings = new(Reconnect);
    }

    public TLookAndFeel LookAndFeel3D => lookAndFeel.Value;
    public TSettings Settings3D => settings.Value;
    public THotkeys Hotkeys => hotkeys.Value;
    public TLookAndFeel? SharedLookAndFeel3D { get => lookAndFeel.Shared; set => lookAndFeel.Shared = value; }
    public TSettings? SharedSettings3D { get => settings.Shared; set => settings.Shared = value; }
    public THotkeys? SharedHotkeys { get => hotkeys.Shared; set => hotkeys.Shared = value; }
    public bool UseSnapEnableHotkey { get; set; } = true;

    public abstract bool OwnsHandle(int handleId);
    public abstract void SetSnapEnabled(bool enabled);

    public sealed override void OnAttached()
    {
        CreateParts();
        ConnectParts();
        RefreshParts();
    }

    public sealed override void OnEnabled() => Gizmo.Transform.Changed += OnTransformChanged;
    public sealed override void OnDisabled() => Gizmo.Transform.Changed -= OnTransformChanged;
    public sealed override void OnDetached() => OnDisabled();
    public sealed override void OnGizmoEnabled() => OnGizmoUpdateBegin();

    public sealed override void OnGizmoUpdateBegin()
    {
        if (UseSnapEnableHotkey) SetSnapEnabled(Hotkeys.EnableSnapping.IsActive());
        UpdateModes();
        RefreshParts();
    }

    public sealed override void OnGizmoRender(Camera camera)
    {
        if (!Gizmo.IsInFrontOf(camera)) return;
        if (ZarnGizmosEngine.Get?.NumRenderCameras > 1) FitPartsTo(camera);
        RenderParts(camera);
    }

    private protected abstract void CreateParts();

    /// <summary>Hands the current look and settings to the parts.</summary>
    private protected abstract void ConnectParts();

    /// <summary>Follows the mode keys.</summary>
    private protected virtual void UpdateModes() { }

    /// <summary>Shows the parts that the mode and the look call for, and places them for the focus camera.</summary>
    private protected abstract void RefreshParts();

    /// <summary>Keeps the parts on the screen with the gizmo when it has moved or turned.</summary>
    private protected virtual void FollowOnScreen(Camera camera) { }

    /// <summary>Sizes and places the parts for one of several cameras.</summary>
    private protected abstract void FitPartsTo(Camera camera);
    private protected abstract void RenderParts(Camera camera);

    private protected void Reconnect()
    {
        if (Gizmo != null) ConnectParts();
    }

    private protected float ZoomFactor(bool useZoomFactor, Vector3 position, Camera? camera) =>
        useZoomFactor ? (camera ?? Gizmo.GetWorkCamera()).EstimateZoomFactor(position) : 1;

    void OnTransformChanged(GizmoTransform transform, GizmoTransform.ChangeData change)
    {
        if (change.TRSDimension != GizmoDimension.Dim2D) FollowOnScreen(Gizmo.GetWorkCamera());
    }
}
