namespace Zarn;

public sealed class CameraBackgroundSettings : Settings
{
    public bool IsVisible { get; set => Set(ref field, value); }
    /// <summary>The colour at the top.</summary>
    public Vector4 FirstColor { get; set => Set(ref field, value); } = ZarnSystemValues.CameraBkGradientFirstColor;
    public Vector4 SecondColor { get; set => Set(ref field, value); } = ZarnSystemValues.CameraBkGradientSecondColor;
    /// <summary>Positive values favour the first colour.</summary>
    public float GradientOffset { get; set => Set(ref field, value, least: -1, most: 1); }
}
