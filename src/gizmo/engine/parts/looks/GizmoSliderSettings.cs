namespace Zarn;

/// <summary>How a slider drags. Hover tolerances are in pixels for 2D sliders, and are multiplied by the zoom factor for 3D ones.</summary>
public abstract class GizmoSliderSettings : Settings
{
    protected const float MinStep = 1e-4f;

    public float RotationSnapStep { get; set => Set(ref field, value, least: MinStep); } = 15;
    public GizmoSnapMode RotationSnapMode { get; set => Set(ref field, value); }
    public float OffsetSensitivity { get; set => Set(ref field, value, least: MinStep); } = 1;
    /// <summary>In degrees per pixel.</summary>
    public float RotationSensitivity { get; set => Set(ref field, value, least: MinStep); } = 0.45f;
    public float ScaleSensitivity { get; set => Set(ref field, value, least: MinStep); } = 1;
}
