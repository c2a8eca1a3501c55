using System.Text.Json;
using System.Text.Json.Nodes;
using Tovix.Platform;
using Tovix3;
using static Tovix3.Native.NativeBridge;

namespace RuruzAdi;

/// <summary>An entry in a folder of the asset library: a package if isTail is true, otherwise a subfolder.</summary>
public sealed record LabAssetsItem(string displayName, string id, string path, string fullPath, bool isTail);

/// <summary>
/// The client of the asset library. It lists folders, downloads new or changed packages into the cache and adds them to the scene.
/// A package is named by its path without extension, such as "pro/chair"; the first folder gives its type.
/// </summary>
public static class LabAssetsTools
{
    internal const string Root = "ruruzadi/android/";
    const string Extension = ".txb";

    static readonly string[] BasicPackages = ["shader/basic/basic_shader", "texture/basic/basic_tex", "mat/basic/basic_mat"];

    /// <summary>
    /// What happens to a fetched package if the caller gave no callback, by package type. Handlers receive the id and the file.
    /// </summary>
    static readonly Dictionary<string, Action<string, string>> DefaultHandlers = new()
    {
        ["ch"] = static (id, file) => Send(Method.AddActor, new AddActor { Id = id, Path = file }),
        ["pro"] = static (id, file) => Send(Method.AddProp, new AddProp { Id = id, Path = file }),
        ["bg"] = static (id, file) => { if (!file.Contains("/self/")) Send(Method.AddScene, new AddScene { Id = id, Path = file }); },
        ["quad"] = static (id, file) =>
            Send(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = id, Tex = new(), Path = file }),
        ["pose"] = AddPose,
        ["shader"] = Load,
        ["texture"] = Load,
        ["mat"] = Load,
    };

    /// <summary>The entry names of each folder, in the server's order. Until it has answered, those of the shipped packages.</summary>
    static Dictionary<string, string[]> AssetsTree { get => field ??= BuiltInLibrary.BuildTree(); set; }

    /// <summary>The checksums that the server reported for the cached files, by package path.</summary>
    static JsonObject assetsMD5 = [];
    static JsonObject? assetJson;

    /// <summary>The records of the resource server's catalogue, by address. The library itself does not need them.</summary>
    public static IReadOnlyDictionary<string, ResObject>? assetsMap { get; private set; }

    static string Md5File => Path.Combine(Paths.Data, "assets-md5.json");

    public static void Init()
    {
        LogTools.Log("LabAssetsTools  Init!!!!");
        BuiltInLibrary.Register();
        DownloadAssetsTree();
        assetsMD5 = ReadMd5s();
    }

    public static void InitAssetsMap(IReadOnlyDictionary<string, ResObject> records) => assetsMap = records;

    public static void DownloadAssetsTree() => Ask("assets/get-assets-tree", new() { ["platform"] = "android" }, folders =>
    {
        var tree = new Dictionary<string, string[]>();
        foreach (var (folder, names) in folders ?? [])
            if (names is JsonArray list) tree[folder] = [.. list.Select(static name => name?.ToString() ?? "")];
        if (tree.Count > 0) AssetsTree = tree;
        else
        {
            LogTools.LogError("资源列表获取失败！！！");
            EventManager.Tips("资源库没有提供列表，只能使用本机上的资源");
        }
        foreach (var path in BasicPackages) Fetch(path, file => GetAssetsFromCache(path, file));
    });

    /// <summary>Lists a folder. Returns null if it does not exist.</summary>
    public static List<LabAssetsItem>? GetAssets(string path)
    {
        if (!AssetsTree.TryGetValue($"{Root}{path}/", out var names)) return null;
        var items = new List<LabAssetsItem>();
        foreach (var name in names)
        {
            var parts = name.Split('.');
            if (parts.Length > 1 && parts[^1] != "txb") continue;
            var fullPath = $"{path}/{parts[0]}";
            items.Add(new(GetAssetsTrans(fullPath) ?? parts[0], parts[0], path, fullPath, isTail: parts.Length > 1));
        }
        return items;
    }

    /// <summary>Returns the display name for a path, or null if it has none.</summary>
    static string? GetAssetsTrans(string fullPath) =>
        GetAssetJson()?[fullPath] is JsonValue value && value.TryGetValue<string>(out var name) ? name : null;

    static JsonObject? GetAssetJson() => assetJson ??= Resources.Load<string>("AssetsTreeTrans") is { } text ? Parse(text) : null;

    /// <summary>
    /// Fetches a package and adds it to the scene, or passes its type, file and id to a callback that edits the scene with it.
    /// </summary>
    public static void AddLabAssets(string fullPath, Action<string, string, string>? replaceCb = null)
    {
        var edit = PendingEdit.Begin();
        FetchLabAssets(fullPath, file => edit.Make(() => GetAssetsFromCache(fullPath, file, replaceCb)), edit.Drop);
    }

    /// <summary>Fetches a package into the cache. The scene stays as it is.</summary>
    public static void FetchLabAssets(string fullPath, Action<string> found, Action? failed = null)
    {
        if (!LabServerTools.IsBuiltIn) EventManager.Post(UIEvent.IMMEDIATE_COMMAND, "加载中:0%");
        Fetch(fullPath, found, failed);
    }

    /// <summary>Passes on the file of the server's version or, if that cannot be had, of the one on this computer.</summary>
    static void Fetch(string fullPath, Action<string> found, Action? failed = null)
    {
        LogTools.Log("AddLabAssets : " + fullPath);
        // Checked without the extension, too, which would turn an empty name or ".." into that of a file.
        if (Paths.Inside(PackagePaths.Cache, fullPath) == null || Paths.Inside(PackagePaths.Cache, fullPath + Extension) is not { } file)
        {
            LogTools.LogError($"\"{fullPath}\" is no path in the library");
            failed?.Invoke();
            return;
        }
        Ask("assets/get-assets", new() { ["name"] = $"{Root}{fullPath}{Extension}" }, data =>
        {
            LogTools.Log($"The library's answer: {data?.ToJsonString()}");
            if (data?["md5"]?.ToString() is not { } md5 || data["url"]?.ToString() is not { } url)
            {
                UseLocal(fullPath, found, failed);
                return;
            }
            var cachedMd5 = assetsMD5[fullPath]?.ToString();
            if (cachedMd5 != null) LogTools.Log($"Cur MD5 : {md5} Old MD5 : {cachedMd5}");
            if (cachedMd5 == md5 && IsIntact(Files.Read(file), md5))
            {
                LogTools.Log("文件未更新直接加载: " + fullPath);
                found(file);
                return;
            }
            LogTools.Log("文件有更新重新下载: " + fullPath);
            DownloadAsset(fullPath, file, md5, url, found, failed);
        });
    }

    static bool IsIntact(byte[]? package, string md5) =>
        package != null && Convert.ToHexString(Md5.Hash(package)).Equals(md5, StringComparison.OrdinalIgnoreCase);

    static void DownloadAsset(string fullPath, string file, string md5, string url, Action<string> found, Action? failed)
    {
        var reportedPercent = 0;
        Http.Get(url, Check, Store, (received, total) => ReportProgress(received, total, ref reportedPercent),
            Http.DownloadTimeoutSeconds);

        // A 304 (Not Modified) response has no body and means that the cached file is still valid.
        (HttpReply, bool IsValid) Check(HttpReply reply)
        {
            if (reply.Status == 304) return (reply, IsIntact(Files.Read(file), md5));
            if (reply is not { Status: 200, Ok: true }) return (reply, false);
            if (IsIntact(reply.Body, md5)) return (reply, Package.IsReadable(reply.Body, url));
            LogTools.LogError($"{url} is damaged: its MD5 is not {md5}");
            return (reply, false);
        }

        void Store((HttpReply, bool) answer)
        {
            var (reply, isValid) = answer;
            LogTools.Log($"下载状态 {reply.Status} {reply.Error}");
            if (!isValid || reply.Status == 200 && !Files.Write(file, reply.Body))
            {
                UseLocal(fullPath, found, failed);
                return;
            }
            LogTools.Log("下载并写入本地成功" + file);
            if (reply.Status == 200) EventManager.Post(UIEvent.IMPORTEN_COMMAND, "下载资源完成");
            SaveMd5(fullPath, md5);
            DataModel.Instance.UnloadBundle(file);
            found(file);
        }
    }

    static void UseLocal(string fullPath, Action<string> found, Action? failed)
    {
        var local = PackagePaths.Find(fullPath);
        var exists = File.Exists(local);
        EventManager.Post(UIEvent.IMMEDIATE_COMMAND, exists ? "下载失败，已使用本机上的资源" : "下载失败");
        if (exists) found(local!);
        else failed?.Invoke();
    }

    /// <summary>Shows the download progress, at most once per whole percent.</summary>
    static void ReportProgress(long received, long total, ref int reportedPercent)
    {
        if (total <= 0) return;
        var percent = (int)Math.Ceiling(received * 100.0 / total);
        if (percent <= reportedPercent || percent > 99) return;
        reportedPercent = percent;
        EventManager.Post(UIEvent.IMMEDIATE_COMMAND, $"加载中:{percent}%");
    }

    static void GetAssetsFromCache(string fullPath, string file, Action<string, string, string>? replaceCb = null)
    {
        LogTools.Log("GetAssetsFromCache : " + file);
        var type = fullPath.Split('/')[0];
        var id = fullPath[(fullPath.LastIndexOf('/') + 1)..];
        LogTools.Log($"assetType : {type} id : {id}");
        if (replaceCb != null) replaceCb(type, file, id);
        else if (DefaultHandlers.TryGetValue(type, out var handler)) handler(id, file);
    }

    /// <summary>Returns the package's library path, or "" for an unknown id. If several packages share the id, the last one wins.</summary>
    public static string GetRelativePathById(string id)
    {
        if (AssetsTree.LastOrDefault(folder => folder.Key.Contains(Root) && folder.Value.Contains(id + Extension)).Key is { } found)
            return found.Replace(Root, "") + id;
        LogTools.LogError("未找到对应的资源");
        return "";
    }

    /// <summary>Returns the package's place in the cache.</summary>
    public static string GetFullPathById(string id) => $"{PackagePaths.Cache}/{GetRelativePathById(id)}{Extension}";

    /// <summary>Returns the file of a store of user-made items, or "" if it does not exist yet.</summary>
    public static string GetPosePath(int code)
    {
        var folder = Path.Combine(Paths.Data, "pose");
        if (!Directory.Exists(folder)) return "";
        var found = Directory.GetFiles(folder).Where(f => Path.GetFileNameWithoutExtension(f) == code.ToString());
        return found.MaxBy(static f => f.EndsWith(Extension)) ?? "";   // prefer the store to a backup next to it
    }

    /// <summary>Returns false if the store could not be written. The previous file is then left intact.</summary>
    public static bool WritePose2Local(byte[] bytes, int target)
    {
        LogTools.Log(Paths.Data);
        return Files.Write(Path.Combine(Paths.Data, "pose", target + Extension), bytes);
    }

    static void AddPose(string id, string file)
    {
        LogTools.Log($"path : {file} id : {id}");
        AssetsCom.Get.AddPose(id, file);
    }

    static void Load(string id, string file) => AssetsCom.Get.LoadAsset(id, file, AssetItem.Types.AssetType.Material);

    /// <summary>Adds an entry to the index, and to it those that other copies of the program have added.</summary>
    static void SaveMd5(string fullPath, string md5)
    {
        using var shared = DataLock.Take();
        assetsMD5 = ReadMd5s();
        assetsMD5[fullPath] = md5;
        Files.Write(Md5File, assetsMD5.ToJsonString());
    }

    static JsonObject ReadMd5s() => Files.Read(Md5File) is { } bytes ? Parse(System.Text.Encoding.UTF8.GetString(bytes)) ?? [] : [];

    /// <summary>Passes on the data of the server's answer, or null if there is none.</summary>
    static void Ask(string api, Dictionary<string, string> fields, Action<JsonObject?> answered) =>
        LabServerTools.LabServerReqN(api, fields, text =>
        {
            var data = Parse(text)?["data"] as JsonObject;
            if (data == null) LogTools.LogError("The library's answer has no data: " + text);
            answered(data);
        }, failed: () => answered(null));

    // An object with a repeated name throws when it is first used. The parser could check that, too, but loads OpenSSL to do so.
    static void CheckNames(JsonNode? node)
    {
        if (node is JsonArray array)
            foreach (var item in array) CheckNames(item);
        else if (node is JsonObject members)
            foreach (var (_, value) in members) CheckNames(value);
    }

    static JsonObject? Parse(string text)
    {
        try
        {
            var node = JsonNode.Parse(text);
            CheckNames(node);
            return node as JsonObject;
        }
        catch (Exception e) when (e is JsonException or ArgumentException) { return null; }
    }
}
