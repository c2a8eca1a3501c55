namespace RuruzAdi;

public enum ModelComplexity { Lite, Full, Heavy }

/// <summary>Read when the detector starts. The built-in networks come in one size with fixed thresholds and use only the smoothing.</summary>
public sealed record DetectorOptions
{
    public ModelComplexity modelComplexity { get; init; } = ModelComplexity.Full;
    public bool smoothLandmarks { get; init; } = true;
    public bool refineFaceLandmarks { get; init; }
    public bool enableSegmentation { get; init; }
    public bool smoothSegmentation { get; init; }
    public float minDetectionConfidence { get; init; } = 0.5f;
    public float minTrackingConfidence { get; init; } = 0.5f;
}
