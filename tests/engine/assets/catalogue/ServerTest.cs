using System.Collections.Concurrent;
using System.Text.Json;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Tests;

/// <summary>The base of tests with a resource server on the loopback interface and an empty download cache.</summary>
public abstract class ServerTest : EngineTest
{
    /// <summary>The server's answers by path. A null is never answered, and an unknown path is not found.</summary>
    protected ConcurrentDictionary<string, HttpReply?> Answers { get; } = [];
    /// <summary>The path, query and body of each request.</summary>
    protected ConcurrentQueue<string> Requests { get; } = [];
    protected List<string> Tips { get; } = [];
    protected string Address { get; private set; } = "";

    protected new void Run(Action test) => EngineTest.Run(() =>
    {
        using var tips = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (text, _) => Tips.Add(text));
        using var server = new LoopbackServer(request =>
        {
            Requests.Enqueue(request.RawUrl + new StreamReader(request.InputStream).ReadToEnd());
            return Answers.GetValueOrDefault(request.Url!.AbsolutePath, HttpReply.Failed("", 404));
        });
        DownloadManager.ServerOverride = Address = server.Address;
        var stallSeconds = DownloadManager.StallSeconds;
        if (Directory.Exists(PathTools.FileCache)) Directory.Delete(PathTools.FileCache, recursive: true);
        DataModel.Instance.SetCatalogue([]);
        try { test(); }
        finally
        {
            DownloadManager.ClearDownloads();
            DownloadManager.ServerOverride = null;
            DownloadManager.StallSeconds = stallSeconds;
        }
    });

    protected void ServeCatalogue(params string[] uris) =>
        Answers["/android/res.json"] = new(JsonSerializer.Serialize(uris.Select(static uri => new { uri, url = "overwritten" })));

    protected static HttpReply ShippedPackage(string path) => new(200, File.ReadAllBytes(PackagePaths.FindShipped(path)!));
}
