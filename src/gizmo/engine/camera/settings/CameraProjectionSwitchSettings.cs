/*
 * Holds how the projection toggles: animated by default, as Transition is the enum's zero value.
 */
namespace Zarn;

public enum CameraProjectionSwitchMode { Transition, Instant }

public sealed class CameraProjectionSwitchSettings : Settings
{
    public CameraProjectionSwitchMode SwitchMode { get; set; }
    public float TransitionDurationInSeconds { get; set => Set(ref field, value, least: 0.01f); } = 0.23f;
}
