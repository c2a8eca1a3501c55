/*
 * Holds the look-around options; the mode decides, through IsSmooth, which of the two
 * sensitivities the base class's Scale applies.
 */
namespace Zarn;

public enum CameraLookAroundMode { Standard, Smooth }

/// <summary>The sensitivities are in degrees per unit of a device axis.</summary>
public sealed class CameraLookAroundSettings() : CameraDragSettings(standardSensitivity: 5, smoothSensitivity: 5, smoothValue: 4)
{
    public bool IsLookAroundEnabled { get; set; } = true;
    /// <summary>
    /// Starts as Standard because that is the enum's zero value, so reordering the enum would
    /// change the default.
    /// </summary>
    public CameraLookAroundMode LookAroundMode { get; set; }
    public float StandardLookAroundSensitivity { get => StandardSensitivity; set => StandardSensitivity = value; }
    public float SmoothLookAroundSensitivity { get => SmoothSensitivity; set => SmoothSensitivity = value; }

    internal override bool IsSmooth => LookAroundMode == CameraLookAroundMode.Smooth;
}
