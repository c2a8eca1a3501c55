using System.Numerics;

namespace Tovix.Platform;

/// <summary>Blurs what is in front of or behind the focus. The focus distance is in metres, the focal length in millimetres.</summary>
public sealed class DepthOfField : VolumeEffect
{
    public readonly Param<float> FocusDistance = new(10, 0.1f, 100);
    public readonly Param<float> FocalLength = new(50, 1, 300);
    public readonly Param<float> Aperture = new(5.6f, 1, 32);
    public readonly Param<int> Blades = new(5, 3, 9);
    /// <summary>The roundness of the aperture: 1 gives round bokeh and 0 a polygon.</summary>
    public readonly Param<float> Curvature = new(1, 0, 1);
    /// <summary>In degrees.</summary>
    public readonly Param<float> Rotation = new(0, -180, 180);
}

/// <summary>Blurs along the camera's movement since its previous frame.</summary>
public sealed class MotionBlur : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}

/// <summary>A positive intensity gives barrel distortion, a negative one pincushion distortion.</summary>
public sealed class LensDistortion : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, -1, 1);
    public readonly Param<float> Scale = new(1, 0.01f, 5);
    /// <summary>At 0 only the width is distorted, and upright lines stay straight as in a panorama.</summary>
    public readonly Param<float> Vertical = new(1, 0, 1);
}

public sealed class ChromaticAberration : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}

/// <summary>Makes bright areas glow beyond their edges.</summary>
public sealed class Bloom : VolumeEffect
{
    public readonly Param<float> Threshold = new(0.9f, 0, 2);
    public readonly Param<float> Intensity = new(0, 0, 10);
    public readonly Param<float> Scatter = new(0.7f, 0, 1);
    public readonly Param<Vector4> Tint = new(Vector4.One);
    /// <summary>The number of lowest-resolution blur levels to skip.</summary>
    public readonly Param<int> Skip = new(1, 0, 16);
}

public sealed class Vignette : VolumeEffect
{
    public readonly Param<Vector4> Color = new(new(0, 0, 0, 1));
    public readonly Param<Vector2> Center = new(new(0.5f));
    public readonly Param<float> Intensity = new(0, 0, 1);
    public readonly Param<float> Smoothness = new(0.2f, 0.01f, 1);
    /// <summary>Keeps the vignette circular regardless of the aspect ratio.</summary>
    public readonly Param<bool> Rounded = new(false);
}

/// <summary>Film grain. The noise depends only on the pixel position, so repeated renders are identical.</summary>
public sealed class FilmGrain : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
}
