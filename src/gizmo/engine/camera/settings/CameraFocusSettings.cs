namespace Zarn;

public enum CameraFocusMode { Instant, Constant, Smooth }

public sealed class CameraFocusSettings : Settings
{
    public CameraFocusMode FocusMode { get; set; } = CameraFocusMode.Smooth;
    /// <summary>In units per second.</summary>
    public float ConstantSpeed { get; set => Set(ref field, value, least: 1e-4f); } = 10;
    /// <summary>In seconds.</summary>
    public float SmoothTime { get; set => Set(ref field, value, least: 1e-4f); } = 1.5f;
    /// <summary>How much farther the camera stays than it needs to fit the box.</summary>
    public float FocusDistanceAdd { get; set => Set(ref field, value, least: 1e-4f); } = 1.2f;
}
