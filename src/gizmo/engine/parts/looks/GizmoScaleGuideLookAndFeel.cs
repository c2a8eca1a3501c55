namespace Zarn;

public sealed class GizmoScaleGuideLookAndFeel : Settings
{
    public bool UseZoomFactor { get; set => Set(ref field, value); } = true;
    public float AxisLength { get; set => Set(ref field, value, least: 0); } = 2;
    public Vector4 XAxisColor { get; set => Set(ref field, value); } = ZarnSystemValues.XAxisColor;
    public Vector4 YAxisColor { get; set => Set(ref field, value); } = ZarnSystemValues.YAxisColor;
    public Vector4 ZAxisColor { get; set => Set(ref field, value); } = ZarnSystemValues.ZAxisColor;
}
