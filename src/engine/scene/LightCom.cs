using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The lights of the scene.</summary>
public sealed class LightCom : ComSingleton<LightCom>
{
    public GoEntity? CreateLightObj(TXLightType t) => World.Com<AssetsCom>().AddLight(t);

    /// <summary>The strongest directional one that shines; of equal ones the first.</summary>
    public Light? GetMainLight()
    {
        Light? main = null;
        Ring.Get.Execute<ArchiveLight>(node =>
        {
            if (node.Get<Light>() is { Kind: LightKind.Directional, Intensity: > 0 } light && light.Intensity > (main?.Intensity ?? 0)) main = light;
        });
        return main;
    }
}
