using Tovix.Platform;
using Parameter = Tovix3.EditAbleParmeter;

namespace Tovix3;

/// <summary>The editable parameters of each shader family, and the shader properties that hold them.</summary>
public static class ShaderUtils
{
    const string EngineLit = "Lit";
    const string TovixLit = "Tovix/Lit";
    const string Skin = "Tovix/Skin";
    const string Toon = "Tovix/Toon";
    const string Hair = "Tovix/Hair";

    // The order is that of the keys in saved records. The UV parameters have no property: they are the material's texture transform.
    static readonly Dictionary<string, OrderedDictionary<Parameter, string>> Families = new()
    {
        [EngineLit] = EngineFamily(),
        [Hair] = EngineFamily(),
        [TovixLit] = new()
        {
            [Parameter.MainTexture] = "_BaseTexture",
            [Parameter.MainTexture_Brightness] = "_Tex_Brightness",
            [Parameter.MainTexture_Hue] = "_Tex_Hue",
            [Parameter.MainTexture_Saturation] = "_Tex_Saturation",
            [Parameter.Color] = "_BaseColor",
            [Parameter.Metallic] = "_Metallic_intensity",
            [Parameter.MetallicTexture] = "_Metallic_Tex",
            [Parameter.Smoothness] = "_RoughSmooth",
            [Parameter.SmoothnessTexture] = "_Rough_Intensity",
            [Parameter.UVOffset] = "",
            [Parameter.UVScale] = "",
        },
        [Skin] = CharacterFamily(mainTexture: "_BaseTexture"),
        [Toon] = CharacterFamily(mainTexture: "_BaseMap"),
    };

    static OrderedDictionary<Parameter, string> EngineFamily() => new()
    {
        [Parameter.MainTexture] = "_BaseMap",
        [Parameter.Color] = "_BaseColor",
        [Parameter.Smoothness] = "_Smoothness",
        [Parameter.Metallic] = "_Metallic",
        [Parameter.UVOffset] = "",
        [Parameter.UVScale] = "",
    };

    static OrderedDictionary<Parameter, string> CharacterFamily(string mainTexture) => new()
    {
        [Parameter.Color] = "_BaseColor",
        [Parameter.MainTexture] = mainTexture,
        [Parameter.Smoothness] = "_Smoothness",
        [Parameter.Metallic] = "_Metallic",
        [Parameter.UVOffset] = "",
        [Parameter.UVScale] = "",
    };

    public static bool IsEngineLitMat(Material material) => material.Shader?.Name == EngineLit;
    public static bool IsTovixLitMat(Material material) => material.Shader?.Name == TovixLit;
    public static bool IsSkinMat(Material material) => material.Shader?.Name == Skin;
    public static bool IsToonMat(Material material) => material.Shader?.Name == Toon;

    /// <summary>Empty for a shader of no known family.</summary>
    public static List<Parameter> GetEditAbleParmeters(Material material) => FamilyOf(material)?.Keys.ToList() ?? [];

    /// <summary>Null if the material does not offer the parameter; empty if it does, but not as a shader property.</summary>
    public static string? GetShaderProprety(Material material, Parameter parameter) => FamilyOf(material)?.GetValueOrDefault(parameter);

    static OrderedDictionary<Parameter, string>? FamilyOf(Material material) => Families.GetValueOrDefault(material.Shader?.Name ?? "");
}
