/*
 * Holds the zoom options, with separate values for orthographic and perspective cameras. The two
 * getters take the camera and pick the value that matches its current projection, so callers need
 * not check it themselves.
 */
namespace Zarn;

public enum CameraZoomMode { Standard, Smooth }

public sealed class CameraZoomSettings : Settings
{
    const float MinRate = CameraDragSettings.MinRate;

    public bool IsZoomEnabled { get; set; } = true;
    public bool InvertZoomAxis { get; set; }
    public CameraZoomMode ZoomMode { get; set; }
    public float OrthoStandardZoomSensitivity { get; set => Set(ref field, value, MinRate); } = 10;
    public float PerspStandardZoomSensitivity { get; set => Set(ref field, value, MinRate); } = 10;
    public float OrthoSmoothZoomSensitivity { get; set => Set(ref field, value, MinRate); } = 5;
    public float PerspSmoothZoomSensitivity { get; set => Set(ref field, value, MinRate); } = 5;
    public float OrthoZoomSmoothValue { get; set => Set(ref field, value, MinRate); } = 5;
    public float PerspZoomSmoothValue { get; set => Set(ref field, value, MinRate); } = 5;

    /// <summary>
    /// The mode is chosen first, then the projection: a perspective camera in smooth mode gets 5 by
    /// default. An undefined mode yields 0, which cancels the zoom if used as a factor.
    /// </summary>
    public float GetZoomSensitivity(Camera camera) => ZoomMode switch
    {
        CameraZoomMode.Standard => camera.Orthographic ? OrthoStandardZoomSensitivity : PerspStandardZoomSensitivity,
        CameraZoomMode.Smooth => camera.Orthographic ? OrthoSmoothZoomSensitivity : PerspSmoothZoomSensitivity,
        _ => 0,
    };

    public float GetZoomSmoothValue(Camera camera) => camera.Orthographic ? OrthoZoomSmoothValue : PerspZoomSmoothValue;
}
