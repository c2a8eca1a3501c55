using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Keeps packages by name.</summary>
public sealed class ResModel : SceneSingleton<ResModel>
{
    readonly Dictionary<string, Package> _cacheBundle = [];

    /// <summary>Returns the package that was stored here, or else one of that name that the scene has loaded.</summary>
    public Package? GetAssetBundle(string name) => _cacheBundle.GetValueOrDefault(name) ?? AssetsCom.Get.FindLoadedPackage(name);

    public void SetAssetBundle(Package bundle) => _cacheBundle[bundle.Name] = bundle;
    public void RemoveAssetBundle(string name) => _cacheBundle.Remove(name);
}

/// <summary>Two server addresses. Nothing reads them yet.</summary>
public static class NetModel
{
    public static string url { get; set; } = "";
    public static string res_url { get; set; } = "";
}
