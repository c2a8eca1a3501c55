/*
 * Holds the panning options; the public sensitivities forward to the base class, which enforces
 * their lower limit.
 */
namespace Zarn;

public enum CameraPanMode { Standard, Smooth }

public sealed class CameraPanSettings() : CameraDragSettings(standardSensitivity: 1, smoothSensitivity: 0.7f, smoothValue: 4)
{
    public bool IsPanningEnabled { get; set; } = true;
    public CameraPanMode PanMode { get; set; }
    public float StandardPanSensitivity { get => StandardSensitivity; set => StandardSensitivity = value; }
    public float SmoothPanSensitivity { get => SmoothSensitivity; set => SmoothSensitivity = value; }

    /// <summary>
    /// Makes Sensitivity 0.7 instead of 1 in smooth mode, by default.
    /// </summary>
    internal override bool IsSmooth => PanMode == CameraPanMode.Smooth;
}
