using System.Numerics;
using Tovix.Platform;
using Tovix3.Skies;
using static Tovix3.TovixSceneProfile;

namespace Tovix3;

// The sky, and the light and reflections that everything gets from it.
public sealed partial class AssetsCom
{
    static Surroundings Surroundings => Drawing.Surroundings;

    /// <summary>Null takes the sky away.</summary>
    public void AddSkyBox(Material? sky) => Surroundings.Sky = sky;

    /// <summary>One of the built-in skies.</summary>
    public void AddDefaultSkybox(string name) => AddSkyBox(Resources.Load<Material>(PaintedSkies.Folder + name));
    public void AddDefaultSkybox(SkyBoxType sky) => AddDefaultSkybox(sky.ToString());

    public void AddHDR(CubeMap? tex) => (Surroundings.CustomReflection, Surroundings.Reflection) = (tex, ReflectionSource.Custom);
    public void AddDefaultHDR(string name) => AddHDR(Resources.Load<CubeMap>(PaintedSkies.Folder + name));

    /// <summary>The sky is reflected.</summary>
    public void ResetReflection() => Surroundings.Reflection = ReflectionSource.Skybox;

    /// <summary>The same light from everywhere.</summary>
    public void AddDefaultShadowColor(Vector4 color) => (Surroundings.SkyColor, Surroundings.Ambient) = (color, AmbientMode.Flat);
}
