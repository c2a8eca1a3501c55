namespace Tovix.Platform;

/// <summary>What a step knows of its frame. <see cref="Seconds"/> is the time since the last frame, at most 0.1.</summary>
public readonly record struct Frame(long Number, float Seconds);
