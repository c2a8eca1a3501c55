/*
 * Requests a library package through LabAssetsTools from a loopback server and checks which file
 * serves it, the cached download or the shipped package, and when it enters the scene. Run points
 * the library preference at the server, deletes the cached file and offers the package, so a test
 * need only supply the download or replace the offer. Fetch takes one request to its callback. The
 * preference and the cached file outlive a test, which is why Run removes both at the end.
 */
using System.Numerics;
using System.Text.Json;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>What the library client does with a server that answers late, wrongly or not at all.</summary>
public sealed class PackageCacheTests : ServerTest
{
    const string Package = "quad/picture";

    static string CacheFile => $"{PackagePaths.Cache}/{Package}.txb";

    new void Run(Action test) => base.Run(() =>
    {
        // Address has its value only once the base Run has started the server, so this setup must
        // stay inside the lambda.
        Prefs.Set("libraryAddress", Address);
        PathTools.DeleteFile(CacheFile);
        OfferPackage(Address + "/picture.txb");
        try { test(); }
        finally
        {
            Prefs.Remove("libraryAddress");
            PathTools.DeleteFile(CacheFile);
        }
    });

    /// <summary>
    /// Offers the package at the given URL with the checksum of the shipped file. A test can thus
    /// serve other bytes there and have them rejected.
    /// </summary>
    void OfferPackage(string url)
    {
        var md5 = Convert.ToHexString(Md5.Hash(ShippedPackage(Package).Body));
        Answers["/assets/get-assets"] = new(JsonSerializer.Serialize(new { data = new { md5, url } }));
    }

    /// <summary>
    /// Steps frames until the callback delivers a path, and returns it. A callback with a null path
    /// would leave it waiting.
    /// </summary>
    static string Fetch()
    {
        string? found = null;
        LabAssetsTools.AddLabAssets(Package, (_, file, _) => found = file);
        Stage.StepUntil(() => found != null);
        return found!;
    }

    [Fact]
    public void The_shipped_package_serves_until_the_server_sends_a_sound_one() => Run(() =>
    {
        LoggedErrors.Expect("is damaged", "Req Failed", "has no data");
        var messages = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.IMPORTEN_COMMAND, messages.Add);
        var sound = ShippedPackage(Package);
        var damaged = new HttpReply(200, [.. sound.Body]);
        // One flipped bit keeps the length and changes the checksum. The body was copied above, so
        // the sound reply stays intact.
        damaged.Body[sound.Body.Length / 2] ^= 1;
        var offer = Answers["/assets/get-assets"];
        var loginPage = new HttpReply("<html>Please log in</html>");
        var ambiguous = new HttpReply("""{"data":{"md5":"1","md5":"2"}}""");
        // The first two pairs fail at the download, after a good offer. The other three fail at
        // the offer, by a page that is not JSON, a repeated md5 key or an error status, so their
        // sound package is of no use.
        foreach (var (answer, package) in new[]
            { (offer, loginPage), (offer, damaged), (loginPage, sound), (ambiguous, sound), (HttpReply.Failed("", 503), sound) })
        {
            Answers["/assets/get-assets"] = answer;
            Answers["/picture.txb"] = package;
            Assert.Equal(PackagePaths.FindShipped(Package), Fetch());
            Assert.False(File.Exists(CacheFile));
        }
        // Falling back is not announced; the one message comes from the successful download below.
        Assert.Empty(messages);
        Answers["/assets/get-assets"] = offer;
        // Both sides are made full paths, since the same file may be written with different
        // separators.
        Assert.Equal(Path.GetFullPath(CacheFile), Path.GetFullPath(Fetch()));
        Assert.Equal(["下载资源完成"], messages);
    });

    [Theory]
    [InlineData("../x"), InlineData("pro/.."), InlineData("pro/"), InlineData("")]
    public void A_path_that_names_no_package_is_refused(string path) => Run(() =>
    {
        LoggedErrors.Expect("is no path in the library");
        LabAssetsTools.AddLabAssets(path);
    });

    [Fact]
    public void A_package_that_arrives_in_another_scene_is_only_kept() => Run(() =>
    {
        using var gate = new ManualResetEventSlim();
        // The reply is held back until the new scene has finished loading, so the package arrives
        // in a scene other than the one that asked for it.
        using var slow = new LoopbackServer(_ => gate.Wait(TimeSpan.FromSeconds(20)) ? ShippedPackage(Package) : null);
        OfferPackage(slow.Address);
        LabAssetsTools.AddLabAssets(Package, static (_, _, _) => Assert.Fail("It was not meant for this scene"));
        Send(Method.LoadTovixScene, new LoadTovixScene());
        WaitFor(Method.LoadTovixSceneFinished);
        gate.Set();
        Stage.StepUntil(static () => File.Exists(CacheFile));
        // Gives the callback, which fails the test when called, time to run after the file has
        // appeared.
        Frames(2);
    });

    [Fact]
    public void What_arrives_during_a_drag_waits_for_the_release_and_is_another_undo_step() => Run(() =>
    {
        Answers["/picture.txb"] = ShippedPackage(Package);
        var ball = AssetsCom.Get.AddPropCheckLoad("ball", "pro/ball")!;
        Frames(5);
        Input.Send(new() { Kind = InputKind.Down, Position = new(160, 100) });
        Frames();
        // Starts the edit by calling the handler directly, so it does not matter what lies under
        // the pointer.
        ModelSublineCom.Get.onStartOpt!(ball.Transform);
        LabAssetsTools.AddLabAssets(Package);
        Stage.StepUntil(static () => File.Exists(CacheFile));
        Frames(5);
        // The download is already in the cache here, but the scene must not change in the middle
        // of an edit.
        Assert.Empty(SceneObject.All<ArchiveQuad>());
        ball.Transform.Position += Vector3.UnitX;
        Input.Send(new() { Kind = InputKind.Up, Position = new(160, 100) });
        Frames(5);
        Assert.Single(SceneObject.All<ArchiveQuad>());
        var moved = ball.Transform.Position;
        // One undo takes away the quad and leaves the ball where the drag put it. Had both shared
        // a step, the ball would have moved back by one unit as well.
        Undo();
        Assert.Empty(SceneObject.All<ArchiveQuad>());
        Assert.Equal(moved, ball.Transform.Position);
    });

    /// <summary>
    /// An error status and a successful reply without any entries must both count as having no
    /// list.
    /// </summary>
    [Theory]
    [InlineData(503), InlineData(200)]
    public void Without_a_list_from_the_server_the_shipped_packages_are_listed(int status) => Run(() =>
    {
        LoggedErrors.Expect("Req Failed", "资源列表获取失败");
        Answers["/assets/get-assets-tree"] = new(status, """{"data":{}}"""u8.ToArray());
        Answers["/assets/get-assets"] = HttpReply.Failed("", 503);
        var failedDownloads = 0;
        using var reports = EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, _ => failedDownloads++);
        LabAssetsTools.DownloadAssetsTree();
        Stage.StepUntil(() => failedDownloads == 3);   // the basic packages
        Assert.Single(Tips);
        Assert.Contains(LabAssetsTools.GetAssets("pro/furniture")!, static item => item.id == "chair");
    });

    [Fact]
    public void A_cached_package_that_was_cut_off_is_downloaded_again() => Run(() =>
    {
        LoggedErrors.Expect("is broken");   // the cut-off one, when the scene looks for it
        Answers["/picture.txb"] = ShippedPackage(Package);
        Fetch();
        var complete = File.ReadAllBytes(CacheFile);
        // The directory of a ZIP archive is at its end, so the first half cannot be opened as a
        // package.
        File.WriteAllBytes(CacheFile, complete[..(complete.Length / 2)]);
        // Find must pass over the broken file, or the next request would be content with it.
        Assert.StartsWith(PackagePaths.Shipped, PackagePaths.Find(Package));
        Fetch();
        Assert.Equal(complete, File.ReadAllBytes(CacheFile));
    });

    [Fact]
    public void A_package_is_read_again_only_after_its_file_was_replaced() => Run(() =>
    {
        // Both pose packages are written to the same path, so the path alone cannot tell AddPose
        // that the contents have changed.
        void Download(string package) => Assert.True(Files.Write(CacheFile, File.ReadAllBytes(PackagePaths.FindShipped(package)!)));

        Download("pose/ch/movable/basic");
        AssetsCom.Get.AddPose("pair", CacheFile);
        var old = AssetsCom.Get.GetAsset("pair");
        AssetsCom.Get.AddPose("pair", CacheFile);
        Assert.Same(old, AssetsCom.Get.GetAsset("pair"));
        Download("pose/ch/movable/pair");
        AssetsCom.Get.AddPose("pair", CacheFile);
        Assert.True(AssetsCom.Get.GetPoseInfoByID("pair")!.isMutiActor);
    });

    [Fact]
    public void Packages_cached_by_an_older_program_are_replaced_by_those_of_the_new_one() => Run(() =>
    {
        // Run deletes just the cached file, so its folder may not exist yet.
        File.Copy(PackagePaths.FindShipped("pro/windmill")!, Directory.CreateDirectory(Path.GetDirectoryName(CacheFile)!) + "/picture.txb");
        Assert.Equal(Path.GetFullPath(CacheFile), Path.GetFullPath(PackagePaths.Find(CacheFile)!));
        // With a library address the cached file wins; without one, the same path leads to the
        // shipped package.
        Prefs.Remove("libraryAddress");
        Assert.Equal(PackagePaths.FindShipped(Package), PackagePaths.Find(CacheFile));
    });
}
