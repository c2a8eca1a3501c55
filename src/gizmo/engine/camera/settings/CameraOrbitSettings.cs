/*
 * Holds the orbit options on top of the shared drag settings, whose Scale turns device axes into
 * degrees.
 */
namespace Zarn;

public enum CameraOrbitMode { Standard, Smooth }

/// <summary>The sensitivities are in degrees per unit of a device axis.</summary>
public sealed class CameraOrbitSettings() : CameraDragSettings(standardSensitivity: 5, smoothSensitivity: 5, smoothValue: 8)
{
    public bool IsOrbitEnabled { get; set; } = true;
    public CameraOrbitMode OrbitMode { get; set; }
    public float StandardOrbitSensitivity { get => StandardSensitivity; set => StandardSensitivity = value; }
    public float SmoothOrbitSensitivity { get => SmoothSensitivity; set => SmoothSensitivity = value; }
    public float OrbitSensitivity => Sensitivity;

    /// <summary>
    /// Selects the sensitivity: at the default of 5, an axis value of 2 becomes 10 degrees, or -10
    /// if inverted.
    /// </summary>
    internal override bool IsSmooth => OrbitMode == CameraOrbitMode.Smooth;
}
