using System.Numerics;

namespace Tovix.Platform;

/// <summary>Dark lines around things and along creases. The widths count thousandths of the picture's height.</summary>
public sealed class ToonOutline : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1), CharacterIntensity = new(1, 0, 1), EnvironmentIntensity = new(1, 0, 1);
    public readonly Param<float> Width = new(1, 0, 10), CharacterWidth = new(1, 0, 10), EnvironmentWidth = new(1, 0, 10);
    public readonly Param<Vector4> Tint = new(Vector4.One), CharacterTint = new(Vector4.One), EnvironmentTint = new(new(0.12f, 0.12f, 0.12f, 1));
}

/// <summary>Light that falls from the top of the picture, dark that rises from its bottom.</summary>
public sealed class AnimeLight : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
    public readonly Param<float> TopHeight = new(0.5f, 0, 1), TopIntensity = new(1, 0, float.MaxValue), TopDesaturate = new(0, 0, 1);
    public readonly Param<Vector4> TopTint = new(Vector4.One);
    public readonly Param<float> BottomHeight = new(0.5f, 0, 1), BottomIntensity = new(1, 0, float.MaxValue);
}
