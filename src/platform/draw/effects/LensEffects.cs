using System.Numerics;

namespace Tovix.Platform;

/// <summary>Blurs what is nearer or further than the focus. Metres, and millimetres for the lens.</summary>
public sealed class DepthOfField : VolumeEffect
{
    public readonly Param<float> FocusDistance = new(10, 0.1f, 100), FocalLength = new(50, 1, 300), Aperture = new(5.6f, 1, 32);
    public readonly Param<int> Blades = new(5, 3, 9);
    /// <summary>1: round discs, 0: straight sides.</summary>
    public readonly Param<float> Curvature = new(1, 0, 1), Rotation = new(0, -180, 180);
}

/// <summary>Along the way that the camera went since its last picture.</summary>
public sealed class MotionBlur : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}

/// <summary>Positive bulges like a barrel, negative pulls in like a cushion.</summary>
public sealed class LensDistortion : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, -1, 1), Scale = new(1, 0.01f, 5);
}

public sealed class ChromaticAberration : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}

/// <summary>Bright parts shine over their edges.</summary>
public sealed class Bloom : VolumeEffect
{
    public readonly Param<float> Threshold = new(0.9f, 0, 2), Intensity = new(0, 0, 10), Scatter = new(0.7f, 0, 1);
    public readonly Param<Vector4> Tint = new(Vector4.One);
    /// <summary>How many of the widest levels are left out.</summary>
    public readonly Param<int> Skip = new(1, 0, 16);
}

public sealed class Vignette : VolumeEffect
{
    public readonly Param<Vector4> Color = new(new(0, 0, 0, 1));
    public readonly Param<Vector2> Center = new(new(0.5f));
    public readonly Param<float> Intensity = new(0, 0, 1), Smoothness = new(0.2f, 0.01f, 1);
    /// <summary>A circle, whatever the shape of the picture.</summary>
    public readonly Param<bool> Rounded = new(false);
}

/// <summary>Fixed by the pixel, so that still pictures stay equal.</summary>
public sealed class FilmGrain : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}
