/*
 * Describes a line slider in the world, with separate thickness values for the box and cylinder
 * forms, so that switching LineType keeps both.
 */
namespace Zarn;

public sealed class GizmoLineSlider3DLookAndFeel() : GizmoPart3DLookAndFeel(ZarnSystemValues.XAxisColor, GizmoShadeMode.Lit)
{
    public GizmoLine3DType LineType { get; set => Set(ref field, value); }
    public GizmoFillMode3D FillMode { get; set => Set(ref field, value); }
    public float Length { get; set => Set(ref field, value, least: 0); } = 5;
    public float BoxHeight { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public float BoxDepth { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public float CylinderRadius { get; set => Set(ref field, value, least: 0); } = 0.15f;
    public bool IsRotationArcVisible { get; set => Set(ref field, value); } = true;
    /// <summary>
    /// Created with this look and not replaceable; adjust it, like the cap's look below, through
    /// its own properties.
    /// </summary>
    public GizmoRotationArc3DLookAndFeel RotationArcLookAndFeel { get; } = new();
    public GizmoCap3DLookAndFeel CapLookAndFeel { get; } = new();
}
