using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A background's sky and lighting settings, stored as "SceneProfile" in its package.</summary>
public sealed class TovixSceneProfile
{
    /// <summary>The members after Custom are the names of built-in skies.</summary>
    public enum SkyBoxType
    {
        None, Custom, white, pink, cayley_interior_1k, sunset_in_the_chalk_quarry_2k, dusk, indoor_day, indoor_night, nature,
        outdoor_day, outdoor_night, outdoor_night_1, skylight,
    }

    /// <summary>The source of reflections. None uses the sky.</summary>
    public enum ReflectHDRType
    {
        None, Custom, cayley_interior_1k, sunset_in_the_chalk_quarry_2k, dusk, indoor_day, indoor_night, nature, outdoor_day, outdoor_night,
        outdoor_night_1, skylight,
    }

    public SkyBoxType skyBoxType = SkyBoxType.sunset_in_the_chalk_quarry_2k;
    public ReflectHDRType reflectHDRType;
    /// <summary>The name of a material in the package, for <see cref="SkyBoxType.Custom"/>.</summary>
    public string skybox = "";
    /// <summary>The name of a cube map in the package, for <see cref="ReflectHDRType.Custom"/>.</summary>
    public string reflectHDRTex = "";

    public bool isAmbientColorOn;
    public bool isMainLightOn = true;
    public bool isGradientBgOn;
    public AmbientMode ambientMode;
    public Vector4 ambientColor;
    public Vector4 skyColor;
    public Vector4 equatorColor;
    public Vector4 groundColor;
    public float skyIntensityMul = 0.86f;
}
