/*
 * Checks several small managers and models one by one: materials, textures, packages, the gizmo
 * type, saved data, the main light and the start order of behaviours. Package tests build their
 * content in memory with PackageWriter, and Cache stores it where the loaders look for it.
 * Event-driven managers are bound first, then an event is posted and the model is read. Files and
 * singletons are shared between tests, so some of them set or remove such state explicitly.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public class SmallManagerTests : EngineTest
{
    /// <summary>
    /// Writes the package to the cache path derived from the record's uri, so loading the record
    /// finds a file there without a download.
    /// </summary>
    static ResObject Cache(string name, PackageWriter package)
    {
        var record = new ResObject { uri = $"mat/{name}.txb" };
        Files.Write(record.CachePath, package.ToBytes());
        return record;
    }

    static Texture TextureOfWidth(int width) => new(new Pixels(width, 1));

    [Fact]
    public void A_material_package_stays_chosen_when_the_next_one_is_missing() => Run(() =>
    {
        LoggedErrors.Expect("missing.txb");
        var steel = new Material("Lit", "steel");
        steel.Set("_Metallic", 0.75f);
        EventManager.Post(MODEL_EVENT.ADD_MAT, Cache("steel", new PackageWriter("mat/steel").AddMaterial("steel.mat", steel)));
        // No file is cached for this record, so loading fails with the expected log entry. The
        // chosen package must still be steel, recognised by its metallic value of 0.75.
        EventManager.Post(MODEL_EVENT.ADD_MAT, new ResObject { uri = "mat/missing.txb" });
        Assert.Equal(0.75f, GameModel.GetController<MatManager>()!.Chosen!.GetMainMaterial()!.Get<float>("_Metallic"));
    });

    [Theory]
    [InlineData(new[] { "a_b.png" }, null), InlineData(new[] { "a_b.png", "x/a.png", "y/a.png" }, 2)]
    public void The_main_texture_is_the_first_that_has_the_key_of_its_package(string[] names, int? width) => Run(() =>
    {
        var package = new PackageWriter("texture/a");
        // Each texture is one pixel wider than the one before, so the width tells which was taken.
        // The key is "a": "a_b.png" does not match, "x/a.png" has width 2 and wins over "y/a.png"
        // with width 3. With "a_b.png" alone the result is null.
        foreach (var (index, name) in names.Index()) package.AddTexture(name, TextureOfWidth(index + 1));
        var asset = TovixAsset.LoadFromFile(Cache("a", package).CachePath)!;
        Assert.Equal(width, new TovixTexture(asset).GetTexture2D()?.Width);
    });

    [Fact]
    public void A_package_is_keyed_without_its_extension_and_the_last_table_of_a_name_counts() => Run(() =>
    {
        static tovix_face[] Table(string name) => [new() { face_name = name }];
        // The template is found under "b", without folder or extension. Both tables are called
        // face.json and differ only in folder, so the one added later must win.
        var package = new PackageWriter("ch/b.txb").AddTemplate("b", new("b"))
            .AddData("old/face.json", Table("old")).AddData("face.json", Table("new"));
        var asset = TovixAsset.LoadFromFile(Cache("b", package).CachePath)!;
        Assert.Equal("b", asset.GetModelResource()?.Name);
        Assert.Equal("new", asset.GetFaceConfig()!.Single().face_name);
    });

    [Fact]
    public void A_stored_package_hides_the_loaded_one_of_its_name() => Run(() =>
    {
        AssetsCom.Get.LoadAsset("ball", "pro/ball");
        var loaded = AssetsCom.Get.GetAsset("ball")!.bundle;
        // The stored package has the same name as the loaded one but is another object. Removing
        // it must uncover the loaded package again, not unload it.
        var stored = Package.Open(new PackageWriter(loaded.Name).ToBytes(), "test")!;
        ResModel.Instance.SetAssetBundle(stored);
        Assert.Same(stored, ResModel.Instance.GetAssetBundle(loaded.Name));
        ResModel.Instance.RemoveAssetBundle(loaded.Name);
        Assert.Same(loaded, ResModel.Instance.GetAssetBundle(loaded.Name));
    });

    [Theory]
    [InlineData(0, 1), InlineData(2, 3), InlineData(3, 1), InlineData(7, 1)]
    public void The_gizmo_type_goes_round(int before, int after) => Run(() =>
    {
        new SceneObject().Add<GlobalSettingManager>().BindEvent();
        // The values run from 1 to 3 and back to 1. The cases 0 and 7 lie outside that round and
        // both lead to 1.
        GlobalSettingModel.Instance.gidzmoType = before;
        EventManager.Post(SettingEvent.CHANGE_GIDZMO);
        Assert.Equal(after, GlobalSettingModel.Instance.gidzmoType);
    });

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Loading_goes_on_only_without_user_data(bool hasData) => Run(() =>
    {
        var manager = new SceneObject().Add<SaveManager>();
        manager.BindEvent();
        List<LOADING_STEP> steps = [];
        manager.Listen(MainEvent.START_LOADING, steps.Add);
        // An empty file is enough: its existence alone counts as user data and holds back the
        // RESTORE step.
        if (hasData) Files.Write(PathTools.GetSavePath(), "");
        EventManager.Post(SaveEvent.LOADING_SAVEDATA);
        // Deleted in both cases, so that a later test does not find user data.
        PathTools.DeleteFile(PathTools.GetSavePath());
        Assert.Equal(hasData ? [] : [LOADING_STEP.RESTORE], steps);
    });

    [Fact]
    public void The_camera_model_forgets_a_light_that_is_gone() => Run(() =>
    {
        var first = new SceneObject("defaultlight").Add<Light>();
        Assert.Same(first, CameraModel.Instance.GetMainLight());
        // Destroyed at once and before the second light is made, so only one light of this name
        // exists when the model is asked again. A remembered reference to the first would fail the
        // check.
        first.Object.DestroyNow();
        var second = new SceneObject("defaultlight").Add<Light>();
        Assert.Same(second, CameraModel.Instance.GetMainLight());
    });

    /// <summary>
    /// Notes the order in which the base class calls its two hooks; adding the component is enough
    /// to trigger both.
    /// </summary>
    sealed class Recorder : Tovix3.Probes.BaseBehaviour
    {
        public readonly List<string> Calls = [];

        protected override void Init() => Calls.Add(nameof(Init));
        protected override void BindEvent() => Calls.Add(nameof(BindEvent));
    }

    [Fact]
    public void A_behaviour_listens_before_it_initializes() => Run(() =>
        Assert.Equal(["BindEvent", "Init"], new SceneObject().Add<Recorder>().Calls));
}
