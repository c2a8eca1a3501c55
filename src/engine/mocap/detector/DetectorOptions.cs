namespace RuruzAdi;

public enum ModelComplexity { Lite, Full, Heavy }

/// <summary>Read at the start. The built-in networks have one size and fixed thresholds: only the first two have an effect.</summary>
public sealed record DetectorOptions
{
    /// <summary>All pictures are the same one, which has one answer.</summary>
    public bool isPhotograph { get; init; }
    public bool smoothLandmarks { get; init; } = true;
    public ModelComplexity modelComplexity { get; init; } = ModelComplexity.Full;
    public bool refineFaceLandmarks { get; init; }
    public bool enableSegmentation { get; init; }
    public bool smoothSegmentation { get; init; }
    public float minDetectionConfidence { get; init; } = 0.5f;
    public float minTrackingConfidence { get; init; } = 0.5f;
}
