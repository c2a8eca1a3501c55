namespace Zarn;

/// <summary>What panning, orbiting and looking around have in common.</summary>
public abstract class CameraDragSettings(float standardSensitivity, float smoothSensitivity, float smoothValue) : Settings
{
    /// <summary>The lower limit of all the camera's sensitivities and smooth values.</summary>
    internal const float MinRate = 1e-3f;

    public float Sensitivity => IsSmooth ? SmoothSensitivity : StandardSensitivity;
    /// <summary>The rate at which a smooth motion decays, per second.</summary>
    public float SmoothValue { get; set => Set(ref field, value, MinRate); } = smoothValue;
    public bool InvertX { get; set; }
    public bool InvertY { get; set; }

    internal abstract bool IsSmooth { get; }
    private protected float StandardSensitivity { get; set => Set(ref field, value, MinRate); } = standardSensitivity;
    private protected float SmoothSensitivity { get; set => Set(ref field, value, MinRate); } = smoothSensitivity;

    /// <summary>Applies the sensitivity and the inversions to a device's axes.</summary>
    internal Vector2 Scale(float axisX, float axisY) => new Vector2(InvertX ? -axisX : axisX, InvertY ? -axisY : axisY) * Sensitivity;
}
