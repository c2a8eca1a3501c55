using System.Numerics;
using Tovix.Platform;
using Tovix3.Skies;
using static Tovix3.TovixSceneProfile;

namespace Tovix3;

// The environment: sky, ambient light and reflections.
public sealed partial class AssetsCom
{
    static Surroundings Surroundings => Drawing.Surroundings;

    /// <summary>Sets the sky material. Null removes the sky.</summary>
    public void AddSkyBox(Material? sky) => Surroundings.Sky = sky;

    /// <summary>Sets one of the built-in skies.</summary>
    public void AddDefaultSkybox(string name) => AddSkyBox(DefaultSky(name));
    internal static Material? DefaultSky(string name) => Resources.Load<Material>(PaintedSkies.Folder + name);
    public void AddDefaultSkybox(SkyBoxType sky) => AddDefaultSkybox(sky.ToString());

    public void AddHDR(CubeMap? tex)
    {
        Surroundings.CustomReflection = tex;
        Surroundings.Reflection = ReflectionSource.Custom;
    }
    public void AddDefaultHDR(string name) => AddHDR(Resources.Load<CubeMap>(PaintedSkies.Folder + name));

    /// <summary>Uses the sky for reflections.</summary>
    public void ResetReflection() => Surroundings.Reflection = ReflectionSource.Skybox;

    /// <summary>Sets a uniform ambient light colour.</summary>
    public void AddDefaultShadowColor(Vector4 color)
    {
        Surroundings.SkyColor = color;
        Surroundings.Ambient = AmbientMode.Flat;
    }
}
