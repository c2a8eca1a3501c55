using Tovix.Platform;

namespace Tovix3.Tools;

/// <summary>Switches for what is drawn besides the scene. A feature that is missing is no error.</summary>
public static class RenderFeatureUtils
{
    /// <summary>The first whose type name contains the text, in the exact letter case.</summary>
    public static RenderFeature? GetRendererFeature(string typeName) => Drawing.Feature(typeName);
    public static T? GetRendererFeature<T>() where T : RenderFeature => Drawing.Features.OfType<T>().FirstOrDefault();

    public static bool IsRendererFeatureActive(string typeName, bool otherwise = false) => GetRendererFeature(typeName)?.Active ?? otherwise;
    public static bool IsRendererFeatureActive<T>(bool otherwise = false) where T : RenderFeature => GetRendererFeature<T>()?.Active ?? otherwise;

    public static void SetRendererFeatureActive(string typeName, bool active) => Switch(GetRendererFeature(typeName), active);
    public static void SetRendererFeatureActive<T>(bool active) where T : RenderFeature => Switch(GetRendererFeature<T>(), active);

    public static void EnableCameraPost(Camera camera, bool enable) => camera.Post = enable;

    static void Switch(RenderFeature? feature, bool active)
    {
        if (feature != null) feature.Active = active;
    }
}
