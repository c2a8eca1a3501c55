using System.Numerics;

namespace Tovix.Platform;

/// <summary>Temperature shifts from blue to orange, tint from green to magenta.</summary>
public sealed class WhiteBalance : VolumeEffect
{
    public readonly Param<float> Temperature = new(0, -100, 100);
    public readonly Param<float> Tint = new(0, -100, 100);
}

public sealed class ColorAdjustments : VolumeEffect
{
    /// <summary>In stops: each stop doubles the brightness.</summary>
    public readonly Param<float> Exposure = new(0, -2, 2);
    public readonly Param<float> Contrast = new(0, -100, 100);
    public readonly Param<Vector4> Filter = new(Vector4.One);
    /// <summary>In degrees.</summary>
    public readonly Param<float> HueShift = new(0, -180, 180);
    public readonly Param<float> Saturation = new(0, -100, 100);
}

/// <summary>
/// Colour wheels for shadows, midtones and highlights. The differences between R, G and B tint; W is a brightness offset.
/// </summary>
public sealed class LiftGammaGain : VolumeEffect
{
    public readonly Param<Vector4> Lift = new(new(1, 1, 1, 0));
    public readonly Param<Vector4> Gamma = new(new(1, 1, 1, 0));
    public readonly Param<Vector4> Gain = new(new(1, 1, 1, 0));
}

/// <summary>Like <see cref="LiftGammaGain"/>, but measured in stops and weighted by each pixel's luminance.</summary>
public sealed class ShadowsMidtonesHighlights : VolumeEffect
{
    public readonly Param<Vector4> Shadows = new(new(1, 1, 1, 0));
    public readonly Param<Vector4> Midtones = new(new(1, 1, 1, 0));
    public readonly Param<Vector4> Highlights = new(new(1, 1, 1, 0));
}

public enum TonemappingMode { None, Neutral, Filmic }

/// <summary>Maps HDR values to the displayable range.</summary>
public sealed class Tonemapping : VolumeEffect
{
    public readonly Param<TonemappingMode> Mode = new(TonemappingMode.None);
}

/// <summary>
/// Grades colours with a lookup table stored as a strip of square tiles. Blue selects the tile; within a tile red increases to the
/// right and green upward.
/// </summary>
public sealed class ColorLookup : VolumeEffect
{
    public readonly Param<Texture?> Texture = new(null);
}
