using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Receives either a package or one of its assets; the other argument is null.</summary>
public delegate void OnResBundleLoad<in T>(Package? bundle, T? asset);

/// <summary>Gives the legacy views built-in resources, assets of remote packages, and a way to save files.</summary>
public sealed class ResManager : BaseManager
{
    /// <summary>Null before the interface has started.</summary>
    public static ResManager? GetInstance() => GameModel.GetController<ResManager>();

    /// <summary>Returns null if there is no such resource or it cannot be loaded.</summary>
    public static T? LoadResources<T>(string path) where T : class
    {
        try { return Resources.Load<T>(path); }
        catch (Exception e)
        {
            LogTools.LogError(e, "资源加载出错");
            EventManager.Tips("资源加载出错");
            return null;
        }
    }

    public static BaseRequest Get(string path, Action<HttpReply>? success, Action<HttpReply>? failure = null) =>
        NetManager.Get(path, success, failure);

    /// <summary>As <see cref="GetAssetBundle"/>, but does nothing for an empty address.</summary>
    public static BaseRequest? GetRes<T>(string? path, string resName, OnResBundleLoad<T> loaded, Action<HttpReply>? failure = null,
        NETWORK_TYPE mode = NETWORK_TYPE.NORMAL) where T : class =>
        string.IsNullOrEmpty(path) ? null : GetAssetBundle(path, resName, loaded, failure, mode);

    public static BaseRequest? GetBundle<T>(string? path, string resName, NETWORK_TYPE mode, OnResBundleLoad<T> loaded,
        Action<HttpReply>? failure = null) where T : class =>
        GetRes(path, resName, loaded, failure, mode);

    /// <summary>Fetches a package into memory and passes it to <see cref="OnLoadBundle"/>.</summary>
    public static BaseRequest GetAssetBundle<T>(string path, string resName, OnResBundleLoad<T> loaded, Action<HttpReply>? failure = null,
        NETWORK_TYPE mode = NETWORK_TYPE.NORMAL) where T : class
    {
        return NetManager.Get(path, mode, Open, reply => Fail(reply, $"下载出错{reply.Error}\n地址:{path}\n资源名称{resName}"));

        void Open(HttpReply reply)
        {
            if (Package.Open(reply.Body, path) is { } bundle) OnLoadBundle(bundle, resName, loaded);
            else Fail(reply, "加载bundle失败");
        }

        void Fail(HttpReply reply, string message)
        {
            LogTools.LogError(message);
            failure?.Invoke(reply);
        }
    }

    /// <summary>Passes on one asset and closes the package. Ask for a <see cref="Package"/> to get all of it, still open.</summary>
    public static void OnLoadBundle<T>(Package bundle, string resName, OnResBundleLoad<T> loaded) where T : class
    {
        if (typeof(T) == typeof(Package))
        {
            loaded(bundle, null);
            return;
        }
        try { loaded(null, bundle.Load<T>(resName)); }
        finally { bundle.Close(); }
    }

    /// <summary>A routine that passes on an asset once it has been loaded in the background; null if that has failed.</summary>
    public static IEnumerator<Wait> LoadBundle<T>(Task<T> request, OnResBundleLoad<T> loaded) where T : class
    {
        yield return Wait.Until(() => request.IsCompleted);
        loaded(null, request.IsCompletedSuccessfully ? request.Result : null);
    }

    /// <summary>Looks a picture up in a built-in atlas, ignoring case. Returns null if either is missing.</summary>
    public static Sprite? GetSpriteFromPacker(string atlasName, string spriteName)
    {
        atlasName = atlasName.ToLowerInvariant();
        spriteName = spriteName.ToLowerInvariant();
        if (LoadResources<SpriteAtlas>(PathTools.PATH_SPRITE_UI + atlasName) is not { } atlas) return null;
        if (atlas.Regions.TryGetValue(spriteName, out var region)) return new(atlas.Texture, region);
        LogTools.Log($"图集:{atlasName}中sprite:{spriteName};不存在");
        return null;
    }

    /// <summary>Returns false if the file could not be written. The previous one is then left intact.</summary>
    public static bool SaveFile(string path, byte[] bytes) => Files.Write(path, bytes);

    /// <summary>Shows a tip and returns false if the file could not be written, or if its name would leave the folder.</summary>
    public static bool SaveFile(string folder, string fileName, byte[] bytes)
    {
        if (Paths.Inside(folder, fileName) is { } path && SaveFile(path, bytes)) return true;
        EventManager.Tips($"文件保存出错:{fileName}");
        return false;
    }

    /// <summary>Saves a text. Despite the name, the file is complete when this returns.</summary>
    public static bool SaveFileAsync(string path, string text) => Files.Write(path, text);
}
