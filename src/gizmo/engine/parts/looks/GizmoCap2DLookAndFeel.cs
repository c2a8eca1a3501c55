/*
 * Stores the sizes of each cap form side by side, so switching CapType leaves the other forms'
 * sizes as they were; a new look starts as a quad.
 */
namespace Zarn;

public sealed class GizmoCap2DLookAndFeel() : GizmoPart2DLookAndFeel(GizmoFillMode2D.FilledAndBorder)
{
    public GizmoCap2DType CapType { get; set => Set(ref field, value); }
    public float CircleRadius { get; set => Set(ref field, value); } = 12;
    public float QuadWidth { get; set => Set(ref field, value, least: 0); } = 25;
    public float QuadHeight { get; set => Set(ref field, value, least: 0); } = 25;
    public float ArrowBaseRadius { get; set => Set(ref field, value, least: 0); } = 5;
    public float ArrowHeight { get; set => Set(ref field, value, least: 0); } = 20;
}
