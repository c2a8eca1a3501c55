/*
 * Describes a line slider on the screen together with its arc and end cap, whose looks are created
 * here and cannot be swapped, only changed through their properties.
 */
namespace Zarn;

public sealed class GizmoLineSlider2DLookAndFeel() : GizmoPart2DLookAndFeel(GizmoFillMode2D.Filled)
{
    public GizmoLine2DType LineType { get; set => Set(ref field, value); }
    public float Length { get; set => Set(ref field, value, least: 0); } = 50;
    public float BoxThickness { get; set => Set(ref field, value, least: 0); } = 3;
    public bool IsRotationArcVisible { get; set => Set(ref field, value); } = true;
    public GizmoRotationArc2DLookAndFeel RotationArcLookAndFeel { get; } = new();
    public GizmoCap2DLookAndFeel CapLookAndFeel { get; } = new();
}
