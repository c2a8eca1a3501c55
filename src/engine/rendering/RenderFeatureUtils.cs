using Tovix.Platform;

namespace Tovix3.Tools;

/// <summary>Looks up and toggles render features. A missing feature is not an error.</summary>
public static class RenderFeatureUtils
{
    /// <summary>Returns the first feature whose type name contains the text (case-sensitive).</summary>
    public static RenderFeature? GetRendererFeature(string typeName) => Drawing.Feature(typeName);
    public static T? GetRendererFeature<T>() where T : RenderFeature => Drawing.Features.OfType<T>().FirstOrDefault();

    public static bool IsRendererFeatureActive(string typeName, bool fallback = false) => GetRendererFeature(typeName)?.Active ?? fallback;
    public static bool IsRendererFeatureActive<T>(bool fallback = false) where T : RenderFeature =>
        GetRendererFeature<T>()?.Active ?? fallback;

    public static void SetRendererFeatureActive(string typeName, bool active) => SetActive(GetRendererFeature(typeName), active);
    public static void SetRendererFeatureActive<T>(bool active) where T : RenderFeature => SetActive(GetRendererFeature<T>(), active);

    public static void EnableCameraPost(Camera camera, bool enable) => camera.Post = enable;

    static void SetActive(RenderFeature? feature, bool active)
    {
        if (feature != null) feature.Active = active;
    }
}
