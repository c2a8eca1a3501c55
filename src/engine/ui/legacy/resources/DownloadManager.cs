using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Downloads files from the resource server into the download cache, and loads the server's catalogue.</summary>
public sealed class DownloadManager : ViewManager
{
    public const string DOWNLOAD_CONFIG_URL = "res.json";
    public const string DOWNLOAD_SHADER_URL = "shader/basic/basic_shader.txb";
    const string ServerKey = "resourceServerAddress";
    const string PackageExtension = ".txb";
    const int NotModified = 304;

    /// <summary>What the failure callback of a download receives when it is cancelled or replaced by a newer one.</summary>
    public static readonly HttpReply Aborted = HttpReply.Failed("Aborted");

    static readonly Dictionary<string, (HttpCall Call, Action<HttpReply>? Failure)> requests = [];

    DownloadView? _downloadView;

    /// <summary>Replaces the server of the preferences without changing them.</summary>
    public static string? ServerOverride { get; set; }
    /// <summary>How long a download may go without receiving anything.</summary>
    internal static double StallSeconds { get; set; } = Http.DownloadTimeoutSeconds;

    public static bool HasServer => Server != "";
    public static string DOWNLOAD_URL => Server.TrimEnd('/') + "/android";

    static string Server => ServerOverride ?? Prefs.Get(ServerKey, "");

    public override void BindEvent()
    {
        this.Listen(START_EVENT.OPEN_DOWNLOAD, ShowDownloadView);
        this.Listen(DOWNLOAD_EVENT.UPDATE_RES_CONFIG, UpdateRes);
        this.Listen(DOWNLOAD_EVENT.IMPORT_RES, ImportRes);
    }

    public void ShowDownloadView(bool isShow) => ShowView(ref _downloadView, isShow);

    public static void ImportRes(RES_TYPE type, FileInfo file)
    {
        Log.Info("导入资源:" + file.FullName);
        if (type == RES_TYPE.zip) EventManager.PostParam(MODEL_EVENT.LOAD_MODEL, 1, file);
    }

    /// <summary>Loads the server's catalogue, or the cached one if that fails. Does nothing while no server is set.</summary>
    public static void UpdateRes()
    {
        if (!HasServer) return;
        Log.Info("正在刷新服务器资源");
        var address = AddressOf(DOWNLOAD_CONFIG_URL);
        var cached = CachePathOf(address);
        DownloadUrl(address, _ => LoadResConfig(cached!), reply =>
        {
            if (ReferenceEquals(reply, Aborted)) return;
            EventManager.Tips(File.Exists(cached) ? "资源更新失败" : "服务器无法连接且本地无资源缓存");
            if (File.Exists(cached)) LoadResConfig(cached);
        }, isValid: body => ReadRecords(body, address) != null);
    }

    /// <summary>Replaces the catalogue. A file with an invalid record is refused as a whole, and the previous catalogue stays.</summary>
    public static void LoadResConfig(string path)
    {
        if (ReadRecords(Files.Read(path), path) is not { } records) return;
        DataModel.Instance.SetCatalogue(records);
        LabAssetsTools.InitAssetsMap(DataModel.Instance.uriDict);
        EventManager.Post(DOWNLOAD_EVENT.UPDATE_DOWNLOADVIEW);
    }

    static List<ResObject>? ReadRecords(byte[]? json, string source)
    {
        if (Json.Read<List<ResObject>>(json, source) is not { } records) return null;
        foreach (var record in records)
        {
            if (record?.DeriveNames() == true) continue;
            LogTools.LogError($"{source} is refused: \"{record?.uri}\" is no file in a folder of the catalogue");
            return null;
        }
        return records;
    }

    public static void UpdateBasicShader()
    {
        Log.Info("正在检查内置shader资源");
        DownloadUri(DOWNLOAD_SHADER_URL, static reply =>
        {
            if (reply.Status != NotModified) EventManager.Tips("内置资源刷新完毕");
            EventManager.Post(SHADER_EVENT.LOAD_BASIC_SHADER);
        }, static _ => EventManager.Tips("shader更新失败"));
    }

    /// <summary>The address of a file on the resource server.</summary>
    public static string AddressOf(string uri) =>
        $"{DOWNLOAD_URL}/{string.Join('/', uri.TrimStart('/').Split('/').Select(Uri.EscapeDataString))}";

    /// <summary>Downloads a file of the resource server; see <see cref="DownloadUrl"/>.</summary>
    public static void DownloadUri(string uri, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        Action<long, long>? progress = null, bool isCache = true) =>
        DownloadUrl(AddressOf(uri), success, failure, progress, isCache);

    /// <summary>Downloads from an HTTP address and always stores the file in the download cache; see <see cref="DownloadUrl"/>.</summary>
    public static void OnDownloadCache(string url, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        Action<long, long>? progress = null) =>
        DownloadUrl(url, success, failure, progress);

    /// <summary>Downloads from an HTTP address, and aborts an earlier download of it. Exactly one of the two results is reported.</summary>
    /// <param name="progress">Receives the bytes read so far and the total, which is -1 when unknown.</param>
    /// <param name="isCache">Also stores the file in the download cache, under the path of its address.</param>
    /// <param name="isValid">
    /// Checks the content before it is stored, so that a proxy's error page does not replace a good copy. By default, packages must open.
    /// </param>
    public static void DownloadUrl(string url, Action<HttpReply>? success, Action<HttpReply>? failure = null,
        Action<long, long>? progress = null, bool isCache = true, Predicate<byte[]>? isValid = null)
    {
        LogTools.Log("下载:" + url);
        ClearDownload(url);
        var path = isCache ? CachePathOf(url) : null;
        if (AsHttp(url) == null || isCache && path == null)
        {
            Fail(HttpReply.Failed("It is not the HTTP address of a file"));
            return;
        }
        if (path?.EndsWith(PackageExtension) == true) isValid ??= body => Package.IsReadable(body, url);
        requests[url] = (Http.Get(url, Complete, progress, StallSeconds), failure);

        void Complete(HttpReply reply)
        {
            requests.Remove(url);
            Log.Info("下载状态" + (reply.Error ?? "Finished"));
            if (reply is not ({ Status: 200, Ok: true } or { Status: NotModified })) Fail(reply);
            else if (isValid?.Invoke(ContentOf(reply)) == false) Fail(HttpReply.Failed("The content is invalid"));
            else if (path != null && !WriteToCache(path, reply)) Fail(HttpReply.Failed("The file could not be stored"));
            else success?.Invoke(reply);
        }

        byte[] ContentOf(HttpReply reply) => IsCurrent(path, reply) ? Files.Read(path!) ?? [] : reply.Body;

        void Fail(HttpReply reply)
        {
            LogTools.LogError($"下载失败{reply.Error ?? reply.Status.ToString()}\n{url}");
            failure?.Invoke(reply);
        }
    }

    /// <summary>Aborts the download of an address, if there is one.</summary>
    public static void ClearDownload(string url)
    {
        if (!requests.Remove(url, out var request)) return;
        request.Call.Abort();
        Log.Info("下载状态" + Aborted.Error);
        request.Failure?.Invoke(Aborted);
    }

    /// <summary>Aborts all downloads.</summary>
    public static void ClearDownloads()
    {
        foreach (var url in requests.Keys.ToArray()) ClearDownload(url);
    }

    /// <summary>
    /// Where the file of an address is cached; null if it is no HTTP address or its path would leave the cache. Files of the resource
    /// server are found by their catalogue name, so the path of the server's own address is left out.
    /// </summary>
    public static string? CachePathOf(string url)
    {
        if (AsHttp(url) is not { } address) return null;
        var path = address.AbsolutePath;
        var isOnServer = url.StartsWith(DOWNLOAD_URL + "/", StringComparison.Ordinal);
        if (isOnServer) path = path[AsHttp(Server)!.AbsolutePath.TrimEnd('/').Length..];
        return Paths.Inside(PathTools.FileCache, Uri.UnescapeDataString(path[1..]));
    }

    /// <summary>Whether the server has said that the cached file is still valid.</summary>
    static bool IsCurrent(string? path, HttpReply reply) => reply.Status == NotModified && File.Exists(path);

    /// <summary>Returns false if the file could not be written. The previous one is then left intact.</summary>
    internal static bool WriteToCache(string path, HttpReply reply)
    {
        if (IsCurrent(path, reply)) return true;
        DataModel.Instance.UnloadBundle(path);
        if (!Files.Write(path, reply.Body)) return false;
        Log.Info("下载并写入本地成功" + path);
        return true;
    }

    static Uri? AsHttp(string url) =>
        Uri.TryCreate(url, UriKind.Absolute, out var address) && address.Scheme is "http" or "https" ? address : null;
}
