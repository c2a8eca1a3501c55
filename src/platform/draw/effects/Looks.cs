/*
 * Holds settings as plain data, with no logic of its own. The drawing passes fetch the current
 * values through Drawing.Volumes while they set up their materials, so a change takes effect the
 * next time a pass reads it.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Adjusts the ambient light for all objects.</summary>
public sealed class EnvironmentLook : VolumeEffect
{
    public readonly Param<Vector4> Tint = new(Vector4.One);
    public readonly Param<Vector4> Add = new(new(0, 0, 0, 1));
}

/// <summary>Adjusts the shadows on characters.</summary>
public sealed class ShadowLook : VolumeEffect
{
    public readonly Param<float> Strength = new(1, 0, 2);
    public readonly Param<Vector4> Tint = new(Vector4.One);
}

/// <summary>Adjusts the shading of characters, which are the renderers on <see cref="Drawing.CharacterLayers"/>.</summary>
public sealed class CharacterLook : VolumeEffect
{
    const float Unbounded = float.MaxValue;
    static readonly Vector4 white = Vector4.One;
    /// <summary>
    /// White with zero alpha, so it differs from white only in W.
    /// </summary>
    static readonly Vector4 clear = new(1, 1, 1, 0);

    public readonly Param<float> BaseMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> BaseTint = new(white);
    public readonly Param<float> MulIntensity = new(1, 0, Unbounded);
    public readonly Param<Vector4> MulColor = new(white);
    public readonly Param<float> LerpUsage = new(0, 0, 1);
    public readonly Param<Vector4> LerpColor = new(clear);
    /// <summary>
    /// Goes to the occlusion composite as _OnCharacters; the CHARACTERS variant is chosen only if
    /// there is a marks texture.
    /// </summary>
    public readonly Param<float> OcclusionUsage = new(1, 0, 1);
    public readonly Param<float> IndirectMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> IndirectMin = new(new(0.01f, 0.01f, 0.01f, 0));
    public readonly Param<float> MainLightMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> MainLightColor = new(white);
    public readonly Param<float> OtherLightsMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> OtherLightsColor = new(white);
    public readonly Param<float> SpecularMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> SpecularTint = new(clear);
    public readonly Param<float> RimWidth = new(1, 0, Unbounded);
    public readonly Param<float> ShadowStrength = new(1, 0, 2);
    public readonly Param<Vector4> ShadowTint = new(clear);
    public readonly Param<float> RimMultiply = new(1, 0, Unbounded);
    public readonly Param<Vector4> RimTint = new(clear);
    /// <summary>
    /// Multiplies ToonOutline's character width but not its environment width. The product is
    /// capped at 0.05 of the image height: with both ToonOutline widths at 1, a value of 2 gives
    /// 0.002, or 2.16 pixels at 1080 rows.
    /// </summary>
    public readonly Param<float> OutlineWidth = new(1, 0, Unbounded);
    /// <summary>
    /// Converted to linear, then multiplied with ToonOutline's Tint and CharacterTint, so white
    /// keeps their product.
    /// </summary>
    public readonly Param<Vector4> OutlineColor = new(white);
}
