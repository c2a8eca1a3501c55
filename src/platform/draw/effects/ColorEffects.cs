using System.Numerics;

namespace Tovix.Platform;

/// <summary>Temperature from blue to orange, tint from green to magenta.</summary>
public sealed class WhiteBalance : VolumeEffect
{
    public readonly Param<float> Temperature = new(0, -100, 100), Tint = new(0, -100, 100);
}

public sealed class ColorAdjustments : VolumeEffect
{
    /// <summary>In stops: one more is twice the light.</summary>
    public readonly Param<float> Exposure = new(0, -2, 2);
    public readonly Param<float> Contrast = new(0, -100, 100);
    public readonly Param<Vector4> Filter = new(Vector4.One);
    /// <summary>In degrees.</summary>
    public readonly Param<float> HueShift = new(0, -180, 180);
    public readonly Param<float> Saturation = new(0, -100, 100);
}

/// <summary>For dark, middle and bright parts. The differences of the three channels colour them, the fourth number lights them.</summary>
public sealed class LiftGammaGain : VolumeEffect
{
    public readonly Param<Vector4> Lift = new(new(1, 1, 1, 0)), Gamma = new(new(1, 1, 1, 0)), Gain = new(new(1, 1, 1, 0));
}

/// <summary>The same numbers as <see cref="LiftGammaGain"/>, in stops, by brightness.</summary>
public sealed class ShadowsMidtonesHighlights : VolumeEffect
{
    public readonly Param<Vector4> Shadows = new(new(1, 1, 1, 0)), Midtones = new(new(1, 1, 1, 0)), Highlights = new(new(1, 1, 1, 0));
}

public enum TonemappingMode { None, Neutral, Filmic }

/// <summary>How light beyond white comes into the picture.</summary>
public sealed class Tonemapping : VolumeEffect
{
    public readonly Param<TonemappingMode> Mode = new(TonemappingMode.None);
}

/// <summary>Each colour by a picture: tiles side by side, blue from tile to tile, in each red to the right and green up.</summary>
public sealed class ColorLookup : VolumeEffect
{
    public readonly Param<Texture?> Texture = new(null);
}
