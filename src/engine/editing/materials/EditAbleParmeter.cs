namespace Tovix3;

/// <summary>What can be edited on a material. <see cref="ShaderUtils"/> knows which shader offers which.</summary>
public enum EditAbleParmeter
{
    None, Material, Color, MainTexture, MainTexture_Hue, MainTexture_Saturation, MainTexture_Brightness, MetallicTexture, Metallic,
    Smoothness, SmoothnessTexture, UVScale, UVOffset, UVTiling,
}
