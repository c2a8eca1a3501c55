/*
 * Keeps the hover tolerances and snap steps of line sliders, with each dimension's class passing
 * in its own default tolerances: 10 in 2D, 0.7 and 0.5 in 3D.
 */
namespace Zarn;

public abstract class GizmoLineSliderSettings(float lineHoverEps, float boxHoverEps) : GizmoSliderSettings
{
    public float LineHoverEps { get; set => Set(ref field, value, least: 0); } = lineHoverEps;
    public float BoxHoverEps { get; set => Set(ref field, value, least: 0); } = boxHoverEps;
    /// <summary>
    /// Both snap steps are bounded by MinStep, while the tolerances above may go down to 0.
    /// </summary>
    public float OffsetSnapStep { get; set => Set(ref field, value, least: MinStep); } = 1;
    public float ScaleSnapStep { get; set => Set(ref field, value, least: MinStep); } = 0.1f;
}

public sealed class GizmoLineSlider2DSettings() : GizmoLineSliderSettings(lineHoverEps: 10, boxHoverEps: 10);

public sealed class GizmoLineSlider3DSettings() : GizmoLineSliderSettings(lineHoverEps: 0.7f, boxHoverEps: 0.5f)
{
    public float CylinderHoverEps { get; set => Set(ref field, value, least: 0); } = 0.5f;
}
