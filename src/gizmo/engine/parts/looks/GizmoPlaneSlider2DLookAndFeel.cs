/*
 * Describes a plane slider on the screen as a quad, circle or polygon, with sizes for the first
 * two forms and a border thickness for the polygon.
 */
namespace Zarn;

public sealed class GizmoPlaneSlider2DLookAndFeel() : GizmoPart2DLookAndFeel(GizmoFillMode2D.FilledAndBorder)
{
    public GizmoPlane2DType PlaneType { get; set => Set(ref field, value); }
    public float QuadWidth { get; set => Set(ref field, value, least: 0); } = 25;
    public float QuadHeight { get; set => Set(ref field, value, least: 0); } = 25;
    public float CircleRadius { get; set => Set(ref field, value, least: 0); } = 12;
    /// <summary>
    /// Each border class reads its own type, so the three can differ and outlast a change of
    /// PlaneType.
    /// </summary>
    public GizmoQuad2DBorderType QuadBorderType { get; set => Set(ref field, value); }
    public GizmoCircle2DBorderType CircleBorderType { get; set => Set(ref field, value); }
    public GizmoPolygon2DBorderType PolygonBorderType { get; set => Set(ref field, value); }
    public float BorderPolyThickness { get; set => Set(ref field, value, least: 0); } = 8;
    public bool IsRotationArcVisible { get; set => Set(ref field, value); } = true;
    /// <summary>
    /// Lives as long as this look; change its properties, as the object itself cannot be replaced.
    /// </summary>
    public GizmoRotationArc2DLookAndFeel RotationArcLookAndFeel { get; } = new();
}
