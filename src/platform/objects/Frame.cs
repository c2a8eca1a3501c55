namespace Tovix.Platform;

/// <summary>The current frame. <see cref="Seconds"/> is the time since the previous frame, clamped to 0.1.</summary>
public readonly record struct Frame(long Number, float Seconds);
