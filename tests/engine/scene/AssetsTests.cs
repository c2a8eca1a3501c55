/*
 * Checks how packages are found and loaded and how props, figures, cameras and planes made from
 * them enter the scene. Many tests act as the app's other side: they Send a message, let frames
 * run or wait for the answer with WaitFor or Ask, and then look at the scene through All. Others
 * call AssetsCom, PackagePaths or LabAssetsTools directly. Listeners, preferences and cached files
 * outlive a single test, so the tests that touch them put them back.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditCreateSettings.Types;

namespace Tovix.Tests;

public sealed class AssetsTests : SceneFileTest
{
    [Fact]
    public void Loading_ends_at_the_first_package_that_fails() => Run(() =>
    {
        // The second package fails and logs an error with this name, which the test announces
        // beforehand.
        LoggedErrors.Expect("missing.txb");
        var tips = new List<string>();
        // A named function, so that the same listener can be removed again; EventManager is shared
        // and would keep it beyond this test.
        void OnTip(string text, bool fades) => tips.Add(text);
        EventManager.AddEventListener(UIEvent.SHOW_TIPS, OnTip);
        // The missing package stands in the middle: the one before it stays loaded and the one
        // after it is not loaded.
        AssetItem[] items = [new() { Id = "a", Path = "pro/chair" }, new() { Id = "b", Path = "pro/missing" },
            new() { Id = "c", Path = "pro/table" }];
        Send(Method.LoadAsset, new LoadAsset { List = { items } });
        Assert.Equal(1, WaitFor<LoadAssetFinished>(Method.LoadAssetFinished).ErrCode);
        Assert.NotNull(AssetsCom.Get.GetAsset("a"));
        Assert.Null(AssetsCom.Get.GetAsset("c"));
        EventManager.RemoveEventListener(UIEvent.SHOW_TIPS, OnTip);
        Assert.Contains("missing", Assert.Single(tips));
        // WaitFor can return an answer that arrived earlier, so the first one has to go before the
        // second is awaited.
        Received.Clear();
        // The id is loaded already, so the different path does not matter and the answer reports
        // success.
        Send(Method.LoadAsset, new LoadAsset { List = { new AssetItem { Id = "a", Path = "elsewhere" } } });
        Assert.Equal(0, WaitFor<LoadAssetFinished>(Method.LoadAssetFinished).ErrCode);
    });

    [Fact]
    public void A_package_without_an_id_is_not_loaded() => Run(() =>
    {
        Send(Method.LoadAsset, new LoadAsset { List = { new AssetItem { Path = "pro/chair" } } });
        var answer = WaitFor<LoadAssetFinished>(Method.LoadAssetFinished);
        Assert.Equal((1, "pro/chair needs an id, such as its file name"), (answer.ErrCode, answer.Error));
    });

    [Fact]
    public void Adding_a_prop_package_as_a_figure_adds_nothing() => Run(() =>
    {
        var before = Scenes.Roots.Count;
        Send(Method.AddActor, new AddActor { Id = "ball", Path = "pro/ball" });
        Frames(2);
        Assert.Empty(All<ArchiveActor>());
        // Counting the roots also catches a leftover object that is no ArchiveActor.
        Assert.Equal(before, Scenes.Roots.Count);
    });

    [Fact]
    public void A_prop_is_a_pivot_with_a_model() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Assert.Equal(("chair_parent", "chair"), (chair.Object.Name, chair.Transform.Children.Single().Object.Name));
        Assert.NotEmpty(chair.Object.AllBelow<MeshCollider>());
        Assert.Contains(Received, static c => c.Main == Method.SceneSnapshot);
        Assert.Equal(0, WaitFor<GetProjectInfo>(Method.GetProjectInfo).Prop);   // the first report predates the new prop
        Assert.Equal(1, Ask(Method.GetProjectInfo, new GetProjectInfo()).Prop);
    });

    // The narrow table blocks every row of candidate positions; the wide one counts as ground.
    [Theory]
    [InlineData(12f, false)]
    [InlineData(1e9f, true)]
    public void New_props_and_figures_appear_nearby_when_a_huge_prop_covers_the_floor(float scaleX, bool findsRoom) => Run(() =>
    {
        AddProp("pro/table").Transform.LocalScale = new(scaleX, 1, 1e9f);
        Send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
        for (var i = 0; i < 2; i++) Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(2);
        ArchiveBase[] nodes = [.. All<ArchiveProp>(), .. All<ArchiveActor>()];
        Assert.Equal(4, nodes.Length);
        // Guards against a place beside the bounds of the huge prop, which reach far beyond any
        // useful distance.
        Assert.All(nodes, node => Assert.InRange(node.Transform.Position.Length(), 0, 50));
        var chair = All<ArchiveProp>().Single(static prop => prop.id == "chair").Transform.Position;
        // Without room, at least one figure ends within 0.5 of the chair; with room, both figures
        // keep a greater distance from it.
        Assert.Equal(findsRoom, All<ArchiveActor>().All(actor => (actor.Transform.Position - chair).Length() > 0.5f));
    });

    [Fact]
    public void New_figures_find_room_beside_each_other_in_a_scene_from_a_file() => Run(() =>
    {
        AddProp("pro/table");
        SaveAndReload();
        for (var i = 0; i < 2; i++)
        {
            Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
            // The frames let the first figure take its place before the second looks for one.
            Frames(3);
        }
        var places = All<ArchiveActor>().Select(static actor => actor.Transform.Position).ToArray();
        Assert.True(Vector3.Distance(places[0], places[1]) > 0.5f, $"{places[0]} {places[1]}");
        Assert.All(places, static place => Assert.True(place.Length() > 0.5f, $"{place} is in the table"));
    });

    [Fact]
    public void Node_indices_are_unique() => Run(() =>
    {
        var first = AssetsCom.Get.AddLocator()!;
        Assert.Equal(first.id + 1, AssetsCom.Get.AddLocator()!.id);
        // An explicit id that is in use is refused with null, whereas AddCamera hands back the
        // same camera for the same number.
        Assert.Null(AssetsCom.Get.AddLocator(first.id));
        Assert.Same(AssetsCom.Get.AddCamera(0), AssetsCom.Get.AddCamera(0));
        Near(default, AssetsCom.Get.AddCamera(5)!.Transform.Position);
    });

    [Fact]
    public void A_framed_picture_has_no_second_back() => Run(() =>
    {
        Send(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Path = "quad/picture", Tex = new() });
        Frames();
        Assert.InRange(TovixUtils.CalculateBounds(All<ArchiveQuad>().Single().Transform).Min.Y, -0.01f, 0.01f);
        Assert.Equal(2, AssetsCom.Get.AddPlane()!.Object.AllBelow<MeshRenderer>().Count);
    });

    [Fact]
    public void A_package_that_loads_in_the_background_is_used_for_its_own_path() => Run(() =>
    {
        // The table is requested first while the chair was the one preloaded, so a pending package
        // handed to whichever name comes next would give the table the key of the chair.
        AssetsCom.Preload("pro/chair");
        foreach (var name in new[] { "table", "chair", "ball" })
        {
            Assert.True(AssetsCom.Get.LoadAsset(name, "pro/" + name));
            Assert.Equal(name, AssetsCom.Get.GetAsset(name)!.bundle.Key);
        }
        Assert.NotEmpty(AddProp("pro/chair").Object.AllBelow<MeshRenderer>());
    });

    [Fact]
    public void Figure_packages_list_their_material_variants() => Run(() =>
    {
        Assert.True(AssetsCom.Get.LoadAsset("tomo", "ch/movable/tomo"));
        var profile = AssetsCom.Get.GetTovixActorMaterialProfile("tomo")!;
        Assert.All(profile.materialProfiles, variant => Assert.Equal(profile.partsConfig.Select(static p => p.partName).Order(),
            variant.partMatConfig.Select(static p => p.partName).Order()));
        // Assert.All passes on an empty list, so the profile must be shown to have variants.
        Assert.NotEmpty(profile.materialProfiles);
        Assert.NotNull(AssetsCom.Get.GetAsset("tomo")!.bundle.Load<Material>(profile.materialProfiles[0].partMatConfig[0].mats[0]));
        Assert.Null(AssetsCom.Get.GetTovixActorMaterialProfile("nobody"));
    });

    [Fact]
    public void An_empty_plane_fills_half_the_view() => Run(() =>
    {
        var plane = AssetsCom.Get.AddEmptyPlane()!.Transform;
        var camera = LayerCom.Get.cameraDeputy;
        // The plane spans -0.5 to 0.5 in its own space; projecting both edges gives its width in
        // pixels.
        Assert.Equal(Screen.Size.X / 2,
            camera.ToPixel(plane.ToWorld(new(0.5f, 0, 0))).X - camera.ToPixel(plane.ToWorld(new(-0.5f, 0, 0))).X, 1f);
        Assert.Equal(Screen.Size.X / 2, camera.ToPixel(plane.Position).X, 1f);
    });

    [Fact]
    public void An_animated_prop_starts_paused() => Run(() =>
    {
        var blades = AddProp("pro/windmill").Object.Below<ClipPlayer>()!;
        var before = blades.Current?.Progress;
        Frames(30);
        // Current may still be null before the frames run, which counts as progress 0; afterwards
        // it has to exist and must not have advanced.
        Assert.Equal(before ?? 0, blades.Current!.Progress);
    });

    [Theory]
    [InlineData("pro/furniture/chair", "pro/furniture/chair")]
    [InlineData("/storage/other/dazovuvo_didi_raded/pro/furniture/chair.txb", "pro/furniture/chair")]
    [InlineData("C:\\Users\\x\\dazovuvo_didi_raded\\pro\\chair.txb.txb", "pro/furniture/chair")]   // from before there were folders
    [InlineData("../../etc/passwd", null)]
    [InlineData("/storage/dazovuvo_didi_raded/../../../etc/passwd", null)]
    [InlineData("/etc/passwd", null)]
    [InlineData("", null)]
    public void Package_paths_are_portable_and_cannot_escape_the_library(string path, string? inLibrary) => Run(() =>
    {
        // In a path from another device, what precedes the library folder is dropped, and so is a
        // repeated .txb. Null means that the path leads to nothing inside the library; a file that
        // is found must turn back into its stored form.
        var file = PackagePaths.Find(path);
        Assert.Equal(inLibrary == null ? null : Path.Combine(PackagePaths.Shipped, inLibrary + ".txb"), file);
        if (file != null) Assert.Equal(inLibrary, PackagePaths.ToStored(file));
    });

    [Fact]
    public void Preferences_are_saved_as_a_bit_mask() => Run(() =>
    {
        try
        {
            // 24 is 8 + 16, so two bits are set and two of the four flags below are on.
            Send(Method.EditCreateSettings, new EditCreateSettings { OperType = OperType.SetData, OptValue = 24 });
            Assert.Equal(24, Ask(Method.EditCreateSettings, new EditCreateSettings()).OptValue);
            Assert.Equal((false, false, true, true), (PreferenceSettingCom.isSkewing,
                PreferenceSettingCom.isAutoBox, PreferenceSettingCom.isAutoSelect, PreferenceSettingCom.isAlignGrid));
            Assert.Equal(24, Prefs.Get("newSetType_ByPreferenceSetting", 0));
        }
        finally
        {
            // Without OptValue the message carries 0, which clears the flags; they are static and
            // saved, so they would otherwise leak into other tests.
            Send(Method.EditCreateSettings, new EditCreateSettings { OperType = OperType.SetData });
            Frames();
        }
        Assert.False(PreferenceSettingCom.isAutoSelect);
    });

    [Fact]
    public void The_library_lists_its_folders_and_brings_a_package_into_the_scene() => Run(() =>
    {
        LoggedErrors.Expect("../../../x");
        LabAssetsTools.Init();
        Frames(10);
        // The last value tells a package from a folder: false here, true for the chair below.
        Assert.Contains(new("家具", "furniture", "pro", "pro/furniture", false), LabAssetsTools.GetAssets("pro")!);
        Assert.Contains(new("椅子", "chair", "pro/furniture", "pro/furniture/chair", true), LabAssetsTools.GetAssets("pro/furniture")!);
        Assert.Null(LabAssetsTools.GetAssets("nothing"));
        Assert.Equal("pro/furniture/chair", LabAssetsTools.GetRelativePathById("chair"));
        Assert.NotNull(AssetsCom.Get.GetAsset("basic_mat"));

        // The first round downloads, the second uses the cache, and the third downloads again after the file was deleted.
        for (var i = 1; i <= 3; i++)
        {
            LabAssetsTools.AddLabAssets("pro/chair");
            Frames(10);
            Assert.Equal(i, All<ArchiveProp>().Count());
            if (i == 2) System.IO.File.Delete(PackagePaths.Cache + "/pro/chair.txb");
        }
        Assert.True(System.IO.File.Exists(PackagePaths.Cache + "/pro/chair.txb"));
        // The cache outlives the test, so a file left here would turn the first download of the
        // next run into a cache hit.
        System.IO.File.Delete(PackagePaths.Cache + "/pro/chair.txb");
        LabAssetsTools.AddLabAssets("pose/ch/movable/basic");
        Frames(10);
        Assert.NotNull(AssetsCom.Get.GetPosePathByID("basic"));
        // A path that leaves the library leads to the logged error that is announced at the top.
        LabAssetsTools.AddLabAssets("../../../x");
        Frames(5);
    });
}
