namespace Zarn;

/// <summary>An arrow on the screen. Its drags take place in the world, at the depth of the origins that its owner sets.</summary>
public sealed class GizmoLineSlider2D : GizmoLineSlider
{
    readonly Shareable<GizmoLineSlider2DSettings> settings = new();
    readonly Shareable<GizmoLineSlider2DLookAndFeel> look;
    readonly IGizmoPartController[] controllers;
    readonly GizmoTransformAxisMap2D direction = new();
    readonly GizmoRotationArc2D rotationArc = new();

    public GizmoLineSlider2D(Gizmo gizmo, int handleId, int capHandleId) : base(gizmo, handleId, GizmoDimension.Dim2D)
    {
        look = new(() => Cap!.SharedLookAndFeel = LookAndFeel.CapLookAndFeel);
        controllers = [new GizmoThinLineSlider2DController(this), new GizmoBoxLineSlider2DController(this)];
        Cap = new(gizmo, capHandleId) { SharedLookAndFeel = LookAndFeel.CapLookAndFeel };
        MapDirection(0, AxisSign.Positive);
        Connect();
    }

    public override GizmoLineSlider2DSettings Settings => settings.Value;
    public GizmoLineSlider2DSettings? SharedSettings { get => settings.Shared; set => settings.Shared = value; }
    public override GizmoLineSlider2DLookAndFeel LookAndFeel => look.Value;
    public GizmoLineSlider2DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public GizmoOverrideColor OverrideFillColor { get; } = new();
    public GizmoOverrideColor OverrideBorderColor { get; } = new();
    public Vector2 StartPosition { get => Transform.Position2D; set => Transform.Position2D = value; }
    public Quaternion Rotation => Transform.Rotation2D;
    public Vector2 Direction => direction.Axis;
    public Vector3 OffsetDragOrigin { get; set; }
    public Vector3 ScaleDragOrigin { get; set; }
    /// <summary>The slider as a world vector, when its last drag began.</summary>
    public Vector3 ScaleAxis { get; private set; }
    public int Cap2DHandleId => Cap.HandleId;
    public bool Is2DCapVisible => Cap.IsVisible;
    public bool Is2DCapHoverable => Cap.IsHoverable;

    internal override GizmoCap2D Cap { get; }

    private protected override IGizmoPartController Controller => controllers[(int)LookAndFeel.LineType];

    public void Set2DCapVisible(bool isVisible) => Cap.SetVisible(isVisible);
    public void Set2DCapHoverable(bool isHoverable) => Cap.SetHoverable(isHoverable);

    public void MapDirection(int axisIndex, AxisSign axisSign)
    {
        if (!IsDragged) direction.Map(Transform, axisIndex, axisSign);
    }

    public void SetDirection(Vector2 directionAxis)
    {
        if (!IsDragged) direction.SetAxis(directionAxis);
    }

    /// <summary>Negative while the slider is scaled through its start.</summary>
    public float GetRealLength()
    {
        if (!IsScaling) return Real(LookAndFeel.Length);
        var pixels = Vector3Ex.ConvertDirTo2D(ScaleDragOrigin, ScaleDragOrigin + ScaleAxis * TotalDragScale, Gizmo.GetWorkCamera());
        return float.CopySign(pixels.Length(), TotalDragScale);
    }

    public Vector2 GetRealDirection() => TotalDragScale < 0 ? -Direction : Direction;
    public Vector2 GetRealEndPosition() => StartPosition + Direction * GetRealLength();
    public float GetRealBoxThickness() => Real(LookAndFeel.BoxThickness);

    public override void Render(Camera camera)
    {
        if (!IsVisible && !Cap.IsVisible) return;
        if (IsRotating && LookAndFeel.IsRotationArcVisible)
        {
            rotationArc.RotationAngle = TotalDragRotation;
            rotationArc.Render(LookAndFeel.RotationArcLookAndFeel, camera);
        }
        var fillMode = LookAndFeel.LineType == GizmoLine2DType.Thin ? GizmoFillMode2D.Filled : LookAndFeel.FillMode;
        if (IsVisible) Render2D(camera, OverrideFillColor, OverrideBorderColor, fillMode);
        Cap.Render(camera);
    }

    private protected override void UpdateTransforms(Camera camera)
    {
        base.UpdateTransforms(camera);
        Cap.CapSlider2D(GetRealDirection(), GetRealEndPosition());
    }

    private protected override void SetHighlighted(bool isHighlighted)
    {
        OverrideFillColor.Set(isHighlighted, LookAndFeel.HoveredColor);
        OverrideBorderColor.Set(isHighlighted, LookAndFeel.HoveredBorderColor);
    }

    private protected override void PrepareDrag()
    {
        var pixels = GetRealEndPosition() - StartPosition;
        ScaleAxis = Vector2Ex.ConvertDirTo3D(pixels, ScaleDragOrigin, Gizmo.FocusCamera);
        PrepareOffset(OffsetDragOrigin, Vector2Ex.ConvertDirTo3D(pixels, OffsetDragOrigin, Gizmo.FocusCamera).Normalized());
        PrepareScale(ScaleDragOrigin, ScaleAxis.Normalized());
        PrepareRotationOnScreen(StartPosition);
        rotationArc.SetArcData(StartPosition, GetRealEndPosition(), GetRealLength());
    }
}
