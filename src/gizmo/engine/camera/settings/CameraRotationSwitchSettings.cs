/*
 * Holds how the camera turns to a given rotation, and whether it stays in place or swings around
 * the focus point.
 */
namespace Zarn;

public enum CameraRotationSwitchMode { Constant, Smooth, Instant }

public enum CameraRotationSwitchType { InPlace, AroundFocusPoint }

public sealed class CameraRotationSwitchSettings : Settings
{
    public CameraRotationSwitchMode SwitchMode { get; set; } = CameraRotationSwitchMode.Smooth;
    public CameraRotationSwitchType SwitchType { get; set; }
    public float ConstantSwitchDurationInSeconds { get; set => Set(ref field, value, least: 0.1f); } = 0.3f;
    /// <summary>
    /// Used in smooth mode only, while the duration above serves constant mode.
    /// </summary>
    public float SmoothValue { get; set => Set(ref field, value, CameraDragSettings.MinRate); } = 8;
}
