namespace Zarn;

public abstract class GizmoPlaneSliderSettings(float borderLineHoverEps) : GizmoSliderSettings
{
    public float AreaHoverEps { get; set => Set(ref field, value, least: 0); } = 1e-5f;
    public float BorderLineHoverEps { get; set => Set(ref field, value, least: 0); } = borderLineHoverEps;
    public float OffsetSnapStepRight { get; set => Set(ref field, value, least: MinStep); } = 1;
    public float OffsetSnapStepUp { get; set => Set(ref field, value, least: MinStep); } = 1;
    public float ProportionalScaleSnapStep { get; set => Set(ref field, value, least: MinStep); } = 0.1f;

    // The double-axis scale drag is always proportional, so it reads none of these.
    public GizmoDblAxisScaleMode ScaleMode { get; set => Set(ref field, value); } = GizmoDblAxisScaleMode.Proportional;
    public float ScaleSnapStepRight { get; set => Set(ref field, value, least: MinStep); } = 0.1f;
    public float ScaleSnapStepUp { get; set => Set(ref field, value, least: MinStep); } = 0.1f;
}

public sealed class GizmoPlaneSlider2DSettings() : GizmoPlaneSliderSettings(borderLineHoverEps: 7)
{
    public float ThickBorderPolyHoverEps { get; set => Set(ref field, value, least: 0); } = 7;
}

public sealed class GizmoPlaneSlider3DSettings() : GizmoPlaneSliderSettings(borderLineHoverEps: 0.7f)
{
    public float ExtrudeHoverEps { get; set => Set(ref field, value, least: 0); } = 1e-5f;
    public float BorderBoxHoverEps { get; set => Set(ref field, value, least: 0); } = 0.7f;
    public float BorderTorusHoverEps { get; set => Set(ref field, value, least: 0); } = 0.7f;
    /// <summary>Whether the half of a circle that faces away from the camera ignores the pointer.</summary>
    public bool IsCircleHoverCullEnabled { get; set => Set(ref field, value); }
}
