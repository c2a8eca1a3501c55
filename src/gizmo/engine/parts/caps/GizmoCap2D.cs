/*
 * Draws a flat cap and mounts it on the end of a line slider. The look's CapType picks one
 * controller, which supplies the shape, the axis to point along the slider and the length used for
 * the offset. The two public mounting calls share Mount and differ only in which way the cap
 * faces. Highlighting works through the two override colours, which Render passes on with the
 * look's fill mode.
 */
namespace Zarn;

/// <summary>A square, round or arrow-shaped knob on the screen.</summary>
public sealed class GizmoCap2D : GizmoCap
{
    readonly Shareable<GizmoCap2DLookAndFeel> look = new();
    readonly IGizmoCapController[] controllers;

    public GizmoCap2D(Gizmo gizmo, int handleId) : base(gizmo, handleId, GizmoDimension.Dim2D)
    {
        // Same order as GizmoCap2DType, whose value is the index; the array must be filled before
        // anything reads Controller.
        controllers = [new GizmoQuadCap2DController(this), new GizmoCircleCap2DController(this), new GizmoArrowCap2DController(this)];
        Refresh();
    }

    public override GizmoCap2DLookAndFeel LookAndFeel => look.Value;
    public GizmoCap2DLookAndFeel? SharedLookAndFeel { get => look.Shared; set => look.Shared = value; }
    public GizmoOverrideColor OverrideFillColor { get; } = new();
    public GizmoOverrideColor OverrideBorderColor { get; } = new();
    public Vector2 Position { get => Transform.Position2D; set => Transform.Position2D = value; }
    public float RotationDegrees { get => Transform.Rotation2DDegrees; set => Transform.Rotation2DDegrees = value; }
    public Quaternion Rotation => Transform.Rotation2D;

    private protected override IGizmoCapController Controller => controllers[(int)LookAndFeel.CapType];

    public float GetRealQuadWidth() => Real(LookAndFeel.QuadWidth);
    public float GetRealQuadHeight() => Real(LookAndFeel.QuadHeight);
    public float GetRealCircleRadius() => Real(LookAndFeel.CircleRadius);
    public float GetRealArrowHeight() => Real(LookAndFeel.ArrowHeight);
    public float GetRealArrowBaseRadius() => Real(LookAndFeel.ArrowBaseRadius);

    public void AlignTransformAxis(int axisIndex, AxisSign axisSign, Vector2 axis) => Transform.AlignAxis2D(axisIndex, axisSign, axis);
    public void CapSlider2D(Vector2 sliderDirection, Vector2 sliderEndPt) => Mount(sliderDirection, sliderEndPt, isInverted: false);

    /// <summary>Like <see cref="CapSlider2D"/>, with the cap pointing back at the slider.</summary>
    public void CapSlider2DInvert(Vector2 sliderDirection, Vector2 sliderEndPt) => Mount(sliderDirection, sliderEndPt, isInverted: true);

    public override void Render(Camera camera)
    {
        if (IsVisible) Render2D(camera, OverrideFillColor, OverrideBorderColor, LookAndFeel.FillMode);
    }

    internal override void SetHighlighted(bool isHighlighted)
    {
        OverrideFillColor.Set(isHighlighted, LookAndFeel.HoveredColor);
        OverrideBorderColor.Set(isHighlighted, LookAndFeel.HoveredBorderColor);
    }

    void Mount(Vector2 direction, Vector2 end, bool isInverted)
    {
        // Only the facing flips; the offset below still runs away from the slider.
        AlignTransformAxis((int)Controller.Axis, AxisSign.Positive, isInverted ? -direction : direction);
        // An arrow 20 high has anchor 0: its base sits on the end, or 20 beyond it when inverted,
        // so that the tip touches the end. A quad 25 wide moves out 12.5 either way.
        Position = end + direction.Normalized() * GetMountOffset(isInverted);
    }
}
