using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws dark lines along silhouettes and creases. Widths are in thousandths of the image height.</summary>
public sealed class ToonOutline : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
    public readonly Param<float> CharacterIntensity = new(1, 0, 1);
    public readonly Param<float> EnvironmentIntensity = new(1, 0, 1);
    public readonly Param<float> Width = new(1, 0, 10);
    public readonly Param<float> CharacterWidth = new(1, 0, 10);
    public readonly Param<float> EnvironmentWidth = new(1, 0, 10);
    public readonly Param<Vector4> Tint = new(Vector4.One);
    public readonly Param<Vector4> CharacterTint = new(Vector4.One);
    public readonly Param<Vector4> EnvironmentTint = new(new(0.12f, 0.12f, 0.12f, 1));

    /// <summary>
    /// How far skin and clothes are shaded as in a drawing, too: with one soft shadow instead of one for every form of a face, and in two
    /// tones.
    /// </summary>
    public readonly Param<float> FlatSkin = new(0, 0, 1);
}

/// <summary>Brightens the top of the image and darkens its bottom with gradients.</summary>
public sealed class AnimeLight : VolumeEffect
{
    public readonly Param<float> Intensity = new(0, 0, 1);
    public readonly Param<float> TopHeight = new(0.5f, 0, 1);
    public readonly Param<float> TopIntensity = new(1, 0, float.MaxValue);
    public readonly Param<float> TopDesaturate = new(0, 0, 1);
    public readonly Param<Vector4> TopTint = new(Vector4.One);
    public readonly Param<float> BottomHeight = new(0.5f, 0, 1);
    public readonly Param<float> BottomIntensity = new(1, 0, float.MaxValue);
}
