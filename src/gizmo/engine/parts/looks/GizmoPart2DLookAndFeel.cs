namespace Zarn;

/// <summary>The look and feel of a part on the screen. Sizes are in pixels.</summary>
public abstract class GizmoPart2DLookAndFeel(GizmoFillMode2D fillMode) : GizmoPartLookAndFeel(Vector4.One)
{
    public GizmoFillMode2D FillMode { get; set => Set(ref field, value); } = fillMode;
    public Vector4 BorderColor { get; set => Set(ref field, value); } = Vector4.One;
    public Vector4 HoveredBorderColor { get; set => Set(ref field, value); } = ZarnSystemValues.HoveredAxisColor;
}
