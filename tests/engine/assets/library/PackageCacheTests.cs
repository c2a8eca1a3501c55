using System.Text.Json;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>What the library client does with packages that do not open.</summary>
public sealed class PackageCacheTests : ServerTest
{
    const string Package = "quad/picture";

    static string CacheFile => $"{PackagePaths.Cache}/{Package}.txb";

    new void Run(Action test) => base.Run(() =>
    {
        Prefs.Set("libraryAddress", Address);
        PathTools.DeleteFile(CacheFile);
        Answers["/assets/get-assets"] =
            new(JsonSerializer.Serialize(new { data = new { md5 = Guid.NewGuid().ToString(), url = Address + "/picture.txb" } }));
        try { test(); }
        finally
        {
            Prefs.Remove("libraryAddress");
            PathTools.DeleteFile(CacheFile);
        }
    });

    static string Fetch()
    {
        string? found = null;
        LabAssetsTools.AddLabAssets(Package, (_, file, _) => found = file);
        Stage.StepUntil(() => found != null);
        return found!;
    }

    [Fact]
    public void A_login_page_is_not_cached_and_the_shipped_package_serves_meanwhile() => Run(() =>
    {
        LoggedErrors.Expect("is broken");
        Answers["/picture.txb"] = new("<html>Please log in</html>");
        Assert.Equal(PackagePaths.Find(Package), Fetch());
        Assert.False(File.Exists(CacheFile));

        Answers["/picture.txb"] = ShippedPackage(Package);
        Assert.Equal(Path.GetFullPath(CacheFile), Path.GetFullPath(Fetch()));
    });

    [Fact]
    public void A_cached_package_that_was_cut_off_is_downloaded_again() => Run(() =>
    {
        LoggedErrors.Expect("is broken");
        Answers["/picture.txb"] = ShippedPackage(Package);
        Fetch();
        var complete = File.ReadAllBytes(CacheFile);
        File.WriteAllBytes(CacheFile, complete[..(complete.Length / 2)]);
        Assert.StartsWith(PackagePaths.Shipped, PackagePaths.Find(Package));
        Fetch();
        Assert.Equal(complete, File.ReadAllBytes(CacheFile));
    });

    [Fact]
    public void A_package_is_read_again_only_after_its_file_was_replaced() => Run(() =>
    {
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
        File.Copy(PackagePaths.FindShipped("pro/windmill")!, Directory.CreateDirectory(Path.GetDirectoryName(CacheFile)!) + "/picture.txb");
        Assert.Equal(Path.GetFullPath(CacheFile), Path.GetFullPath(PackagePaths.Find(CacheFile)!));
        Prefs.Remove("libraryAddress");
        Assert.Equal(PackagePaths.FindShipped(Package), PackagePaths.Find(CacheFile));
    });
}
