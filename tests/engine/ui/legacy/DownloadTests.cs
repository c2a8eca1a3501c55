/*
 * Runs DownloadManager against a local test server and checks what reaches the cache, the
 * catalogue in DataModel and the user. Answers maps request paths to responses, where null means
 * that no response comes. Requests and Tips record what was asked for and what was shown, and
 * LoggedErrors.Expect has to name an error before it occurs. Downloads finish asynchronously, so
 * the tests step the stage until a visible result appears and only then assert.
 */
using System.Text.Json;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using static Tovix.Tests.Captions;

namespace Tovix.Tests;

public class DownloadTests : ServerTest
{
    /// <summary>
    /// Turns the two callbacks into a return value. The variable stays null while the download
    /// runs, so the loop ends as soon as either callback has been called.
    /// </summary>
    static bool Download(string url)
    {
        bool? succeeded = null;
        DownloadManager.DownloadUrl(url, _ => succeeded = true, _ => succeeded = false);
        Stage.StepUntil(() => succeeded != null);
        return succeeded!.Value;
    }

    [Fact]
    public void Without_a_server_a_refresh_is_silent() => Run(() =>
    {
        // Without a server address the refresh at the end of loading has nothing to ask, and the
        // user must not be bothered with a failure.
        DownloadManager.ServerOverride = null;
        EventManager.Post(MainEvent.START_LOADING, LOADING_STEP.END);
        Frames(3);
        Assert.Empty(Tips);
    });

    [Fact]
    public void The_catalogue_is_loaded_from_the_server_and_from_the_cache_when_that_fails() => Run(() =>
    {
        LoggedErrors.Expect("下载失败404");
        var model = DataModel.Instance;
        DownloadManager.UpdateRes();
        // Neither a response nor a cached catalogue exists yet, so this first attempt ends with
        // the tip about both.
        Stage.StepUntil(() => Tips.Count == 1);

        ServeCatalogue("ch/basic/1001.txb", "pro/a.b.txb");
        DownloadManager.UpdateRes();
        DownloadManager.UpdateRes();   // The first one is aborted without a tip.
        Stage.StepUntil(() => model.resList.Count == 2);
        var record = Assert.Single(model.resDict!.Folders["ch"].Folders["basic"].Records);
        Assert.Equal("1001", record.file_name);
        Assert.Same(record, model.uriDict["ch/basic/1001"]);
        // Only the last extension is cut off, so "pro/a.b.txb" becomes "pro/a.b". The folder "pro"
        // puts the record into the obj group.
        Assert.Equal("pro/a.b", Assert.Single(model.GetRes()[RES_TYPE.obj]).url);

        // The server now has no answers and the catalogue in memory is empty, so two records can
        // come back only from the cached file.
        Answers.Clear();
        model.SetCatalogue([]);
        DownloadManager.UpdateRes();
        Stage.StepUntil(() => model.resList.Count == 2);
        // The list holds the tips of the two failed updates only. The aborted one and the
        // successful one added none.
        Assert.Equal(["服务器无法连接且本地无资源缓存", "资源更新失败"], Tips);
    });

    [Fact]
    public void An_answer_that_is_no_catalogue_leaves_the_cached_one() => Run(() =>
    {
        LoggedErrors.Expect("is not what was expected");
        LoggedErrors.Expect("The content is invalid");
        Files.Write(PathTools.GetFileCache("res.json"), """[{"uri": "ch/a.txb"}]""");
        // The request succeeds but brings a web page. It must not overwrite the cached catalogue,
        // which is then loaded instead.
        Answers["/android/res.json"] = new("<html>Please log in</html>");
        DownloadManager.UpdateRes();
        Stage.StepUntil(() => Tips.Count == 1);
        Assert.Equal("ch/a", Assert.Single(DataModel.Instance.resList).url);
    });

    [Theory]
    [InlineData(200, "内置资源刷新完毕", 1), InlineData(404, "shader更新失败", 0)]
    public void The_basic_shaders_are_announced_only_if_they_arrive(int status, string tip, int announcements) => Run(() =>
    {
        if (status != 200) LoggedErrors.Expect("下载失败");
        var count = 0;
        using var listener = EventManager.AddEventListener(SHADER_EVENT.LOAD_BASIC_SHADER, () => count++);
        // The package itself is complete in both cases, so only the status decides whether the
        // shaders are announced.
        Answers["/android/" + DownloadManager.DOWNLOAD_SHADER_URL] = ShippedPackage("shader/basic/basic_shader") with { Status = status };
        DownloadManager.UpdateBasicShader();
        Stage.StepUntil(() => Tips.Contains(tip));
        Assert.Equal(announcements, count);
    });

    [Fact]
    public void A_material_is_downloaded_and_opened_from_its_cell() => Run(() =>
    {
        var lab = Lab.Open("downloads");
        Stage.StepUntil(() => DataModel.Instance.resList.Count > 0);
        Tap("Materials", "basic_mat");
        // The cell starts a download, so the material becomes the chosen one only some steps after
        // the tap.
        Stage.StepUntil(() => GameModel.GetController<MatManager>()!.Chosen?.asset.mainAssetKey == "basic_mat");
        lab.Object.Destroy();
    });

    [Theory]
    [InlineData("ch/../../../prefs.json"), InlineData("/etc/a.txb"), InlineData("a.txb"), InlineData("ch.x/a"), InlineData(null)]
    public void A_catalogue_with_an_invalid_record_leaves_the_previous_one(string? uri) => Run(() =>
    {
        LoggedErrors.Expect("is refused");
        var previous = DataModel.Instance.resList;
        var path = PathTools.GetFileCache("res.json");
        // The first record is valid. A single refused record must discard the whole file, so
        // "ch/a" may not appear either.
        Files.Write(path, JsonSerializer.Serialize(new[] { new { uri = (string?)"ch/a.txb" }, new { uri } }));
        DownloadManager.LoadResConfig(path);
        // Same shows that the list was not even replaced by an equal one.
        Assert.Same(previous, DataModel.Instance.resList);
    });

    /// <summary>
    /// The last two addresses lead to the test server: one climbs out of the folder through encoded
    /// slashes, the other ends without a file name. An empty Requests proves that they were refused
    /// before anything was sent.
    /// </summary>
    [Theory]
    [InlineData("file:///etc/passwd"), InlineData("library:assets/get-assets-tree"), InlineData("{0}/a/..%2F..%2Fout"), InlineData("{0}/")]
    public void Only_http_addresses_of_files_inside_the_cache_are_requested(string address) => Run(() =>
    {
        LoggedErrors.Expect("not the HTTP address of a file");
        Assert.False(Download(string.Format(address, Address)));
        Assert.Empty(Requests);
    });

    /// <summary>
    /// A complete package with 200 replaces "ball" by "chair". With 304 the cached file counts as
    /// current, so the download succeeds and "ball" stays. A server error, a missing answer or a
    /// page in place of a package fails and leaves "ball" untouched.
    /// </summary>
    [Theory]
    [InlineData(200, "chair", true, "chair"), InlineData(304, "", true, "ball"), InlineData(500, "chair", false, "ball")]
    [InlineData(0, "", false, "ball"), InlineData(200, "<html>Please log in</html>", false, "ball")]
    public void Only_a_complete_new_package_replaces_the_cached_one(int status, string content, bool succeeds, string expected) => Run(() =>
    {
        if (!succeeds) LoggedErrors.Expect("下载失败");
        if (content.StartsWith('<')) LoggedErrors.Expect("is broken");
        // Status 0 stands for a server that does not answer, and the short limit makes the
        // download give up quickly.
        if (status == 0) DownloadManager.StallSeconds = 0.05;
        var body = content == "chair" ? ShippedPackage("pro/chair").Body : System.Text.Encoding.UTF8.GetBytes(content);
        // The server sees the escaped form of "a/b #.txb". An unescaped # would cut the address
        // off at that place.
        Answers["/android/a/b%20%23.txb"] = status == 0 ? null : new(status, body);
        var path = PathTools.GetFileCache("a/b #.txb");
        Files.Write(path, ShippedPackage("pro/ball").Body);
        // Enters the old package as loaded, so that the test can see whether the entry is dropped
        // when its file is replaced.
        DataModel.Instance.bundleList[path] = TovixAsset.LoadFromFile(PackagePaths.Find("pro/ball")!)!;
        Assert.Equal(succeeds, Download(DownloadManager.AddressOf("a/b #.txb")));
        Assert.Equal(ShippedPackage("pro/" + expected).Body, File.ReadAllBytes(path));
        // Remove returns true only if the entry was still there. It has to stay with the old file
        // and be gone once the new one has arrived.
        Assert.Equal(expected == "ball", DataModel.Instance.bundleList.Remove(path));
    });

    [Fact]
    public void A_file_is_found_by_its_name_even_if_the_address_of_the_server_has_a_path() => Run(() =>
    {
        // The server address has a path of its own, with an escaped space and a final slash. That
        // path belongs in the request but not in the name of the cached file.
        DownloadManager.ServerOverride = Address + "/a%20b/";
        Answers["/a%20b/android/pro/chair.txb"] = ShippedPackage("pro/chair");
        Assert.True(Download(DownloadManager.AddressOf("pro/chair.txb")));
        Assert.True(File.Exists(PathTools.GetFileCache("pro/chair.txb")));
    });

    [Fact]
    public void The_view_downloads_a_figure_that_the_panel_adds_and_then_deletes_it() => Run(() =>
    {
        ServeCatalogue("ch/basic/mira.txb", "pro/slow.txb");
        Answers["/android/ch/basic/mira.txb"] = ShippedPackage("ch/movable/mira");
        // This download gets no answer and stays pending, which gives the test time to cancel it.
        Answers["/android/pro/slow.txb"] = null;
        var lab = Lab.Open("downloads");
        DownloadManager.ServerOverride = Address;
        DownloadManager.ClearDownloads();
        DownloadManager.UpdateRes();
        Stage.StepUntil(() => DataModel.Instance.resList.Count == 2);
        Tap("下载", "obj", "slow", "下载", "取消", "actor", "mira", "下载");
        // The view keeps its own copy in a folder named after the type, apart from the cached file
        // under the catalogue's path.
        var copy = Path.Combine(PathTools.FileCache, "actor", "mira.txb");
        Stage.StepUntil(() => File.Exists(copy));

        Tap("本地资源", "Downloaded figures", "mira");
        Stage.StepUntil(() => SceneObject.All<ArchiveActor>().Count == 1);

        Tap("Downloaded figures", "actor", "mira", "删除", "删除");
        Assert.False(File.Exists(copy));
        // Deleting in the view removes the copy only. The cached file stays.
        Assert.True(File.Exists(PathTools.GetFileCache("ch/basic/mira.txb")));
        lab.Object.Destroy();
    });
}
