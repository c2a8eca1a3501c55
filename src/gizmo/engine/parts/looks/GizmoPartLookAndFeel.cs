namespace Zarn;

/// <summary>What the look and feel of every slider and cap has.</summary>
public abstract class GizmoPartLookAndFeel(Vector4 color) : Settings
{
    /// <summary>Multiplies all sizes.</summary>
    public float Scale { get; set => Set(ref field, value, least: 0); } = 1;
    public Vector4 Color { get; set => Set(ref field, value); } = color;
    public Vector4 HoveredColor { get; set => Set(ref field, value); } = ZarnSystemValues.HoveredAxisColor;
}
