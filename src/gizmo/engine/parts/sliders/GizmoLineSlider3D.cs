namespace Zarn;

/// <summary>An arrow in the world.</summary>
public sealed class GizmoLineSlider3D : GizmoLineSlider
{
    readonly Shareable<GizmoLineSlider3DSettings> settings = new();
    readonly Shareable<GizmoLineSlider3DLookAndFeel> look;
    readonly IGizmoLineSlider3DController[] controllers;
    readonly GizmoTransformAxisMap3D direction = new();
    readonly GizmoTransformAxisMap3D dragRotationAxis = new();
    readonly GizmoRotationArc3D rotationArc = new();
    readonly Dictionary<int, GizmoScalerHandle> scalerHandles = [];

    public GizmoLineSlider3D(Gizmo gizmo, int handleId, int capHandleId) : base(gizmo, handleId, GizmoDimension.Dim3D)
    {
        look = new(() => Cap!.SharedLookAndFeel = LookAndFeel.CapLookAndFeel);
        controllers =
        [
            new GizmoThinLineSlider3DController(this),
            new GizmoBoxLineSlider3DController(this),
            new GizmoCylinderLineSlider3DController(this),
        ];
        Cap = new(gizmo, capHandleId) { SharedLookAndFeel = LookAndFeel.CapLookAndFeel };
        MapDirection(0, AxisSign.Positive);
        Connect();
    }

    public override GizmoLineSlider3DSettings Settings => settings.Value;
    public GizmoLineSlider3DSettings? SharedSettings { get => settings.Shared; set => settings.Shared = value; }
    public override GizmoLineSlider3DLookAndFeel LookAndFeel => look.Value;
    public GizmoLineSlider3DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public GizmoOverrideColor OverrideColor { get; } = new();
    public GizmoOverrideColor Cap3DOverrideColor => Cap.OverrideColor;
    public Vector3 StartPosition { get => Transform.Position3D; set => Transform.Position3D = value; }
    public Vector3 Direction => direction.Axis;
    public Vector3 DragRotationAxis => dragRotationAxis.Axis;
    public int Cap3DHandleId => Cap.HandleId;
    public bool Is3DCapVisible => Cap.IsVisible;
    public bool Is3DCapHoverable => Cap.IsHoverable;

    internal override GizmoCap3D Cap { get; }

    private protected override IGizmoLineSlider3DController Controller => controllers[(int)LookAndFeel.LineType];

    /// <summary>The factor by which the slider's own scale drag, or that of a scaler handle, stretches it.</summary>
    float Stretch => Gizmo.IsDragged && IsScalerHandleRegistered(Gizmo.DragHandleId, ScaleDragAxisIndex)
        ? Gizmo.TotalDragScale[ScaleDragAxisIndex]
        : TotalDragScale;

    public void Set3DCapVisible(bool isVisible) => Cap.SetVisible(isVisible);
    public void Set3DCapHoverable(bool isHoverable) => Cap.SetHoverable(isHoverable);

    public void MapDirection(int axisIndex, AxisSign axisSign)
    {
        if (!IsDragged) direction.Map(Transform, axisIndex, axisSign);
    }

    public void SetDirection(Vector3 directionAxis)
    {
        if (!IsDragged) direction.SetAxis(directionAxis);
    }

    public void MapDragRotationAxis(GizmoTransform transform, int axisIndex, AxisSign axisSign) =>
        dragRotationAxis.Map(transform, axisIndex, axisSign);

    public void UnmapDragRotationAxis() => dragRotationAxis.Unmap();
    public void SetDragRotationAxis(Vector3 rotationAxis) => dragRotationAxis.SetAxis(rotationAxis);

    /// <summary>Makes the slider stretch while another handle scales along one of these axes.</summary>
    public void RegisterScalerHandle(int handleId, IEnumerable<int> scaleDragAxisIndices) =>
        scalerHandles.TryAdd(handleId, new(handleId, scaleDragAxisIndices));

    public void UnregisterScalerHandle(int handleId) => scalerHandles.Remove(handleId);
    public bool IsScalerHandleRegistered(int handleId) => scalerHandles.ContainsKey(handleId);

    public bool IsScalerHandleRegistered(int handleId, int scaleDragAxisIndex) =>
        scalerHandles.TryGetValue(handleId, out var scaler) && scaler.ContainsScaleDragAxisIndex(scaleDragAxisIndex);

    /// <summary>Negative while the slider is scaled through its start.</summary>
    public float GetRealLength(float zoomFactor) => Real(LookAndFeel.Length, zoomFactor) * Stretch;
    public Vector3 GetRealDirection() => Stretch < 0 ? -Direction : Direction;
    public Vector3 GetRealEndPosition(float zoomFactor) => StartPosition + Direction * GetRealLength(zoomFactor);
    public Vector3 GetRealEndPositionWith3DCap(float zoomFactor) => StartPosition + Direction * GetRealLengthWith3DCap(zoomFactor);
    public float GetRealBoxHeight(float zoomFactor) => Real(LookAndFeel.BoxHeight, zoomFactor);
    public float GetRealBoxDepth(float zoomFactor) => Real(LookAndFeel.BoxDepth, zoomFactor);
    public float GetRealCylinderRadius(float zoomFactor) => Real(LookAndFeel.CylinderRadius, zoomFactor);

    public float GetRealLengthWith3DCap(float zoomFactor) =>
        GetRealLength(zoomFactor) + float.CopySign(Cap.GetSliderAlignedRealLength(zoomFactor), Stretch);

    /// <summary>The size of the slider's body along one of the gizmo's axes.</summary>
    public float GetRealSizeAlongDirection(Camera camera, Vector3 direction) =>
        Controller.GetRealSizeAlongDirection(direction, GetZoomFactor(camera));

    public override void SetZoomFactorTransform(GizmoTransform? transform)
    {
        base.SetZoomFactorTransform(transform);
        Cap.SetZoomFactorTransform(transform);
    }

    public override void Render(Camera camera)
    {
        if (!IsVisible && !Cap.IsVisible) return;
        var zoom = GetZoomFactor(camera);
        if (IsRotating && LookAndFeel.IsRotationArcVisible)
        {
            rotationArc.RotationAngle = TotalDragRotation;
            rotationArc.Radius = GetRealLength(zoom);
            rotationArc.Render(LookAndFeel.RotationArcLookAndFeel, camera);
        }
        // Gizmos are drawn without a depth test, so the farther of the two comes first.
        var isCapInFront = camera.IsPointFacingCamera(GetRealEndPosition(zoom), GetRealDirection());
        if (!isCapInFront) Cap.Render(camera);
        var shadeMode = LookAndFeel.LineType == GizmoLine3DType.Thin ? GizmoShadeMode.Flat : LookAndFeel.ShadeMode;
        if (IsVisible) Render3D(camera, OverrideColor, LookAndFeel.FillMode, shadeMode);
        if (isCapInFront) Cap.Render(camera);
    }

    internal override Vector3 GetSortPoint(Camera camera) => GetRealEndPosition(GetZoomFactor(camera));

    private protected override void UpdateTransforms(Camera camera)
    {
        base.UpdateTransforms(camera);
        Cap.Mount(GetRealDirection(), GetRealEndPosition(GetZoomFactor(camera)), camera);
    }

    private protected override void SetHighlighted(bool isHighlighted) => OverrideColor.Set(isHighlighted, LookAndFeel.HoveredColor);

    private protected override void PrepareDrag()
    {
        PrepareOffset(StartPosition, Direction);
        PrepareScale(StartPosition, Direction);
        PrepareRotation(StartPosition, DragRotationAxis);
        var zoom = GetZoomFactor(Gizmo.FocusCamera);
        rotationArc.SetArcData(DragRotationAxis, StartPosition, GetRealEndPosition(zoom), GetRealLength(zoom));
    }
}
