/*
 * Tests the harness, which keeps scenes as numbered pages on disk and offers buttons and keys for
 * trying out the engine. Most page tests run through OnFirstPage, which starts at page 0 with one
 * prop, so the prop count tells which page is loaded. A page switch takes several frames, and
 * FinishSwitch must run before its result is read. The page folder and the view mode outlast a
 * test, so OnFirstPage restores both even when the test fails.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Painting;
using VuVOD;
using Xunit;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

public sealed class HarnessTests : EngineTest
{
    static int PropCount => Ring.Get.GetGoEntities<ArchiveProp>().Count;

    /// <summary>Runs a test on page 0, which has one prop and no file yet.</summary>
    static void OnFirstPage(Action<Tovix3TestCom> test) => Run(() =>
    {
        var harness = StartHarness();
        // Pages left by an earlier run would change the index that a new page gets.
        DeletePages();
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(2);
        try { test(harness); }
        finally
        {
            // Opening a page can leave the camera view mode on, so the default mode is restored
            // over the whole screen.
            Tovix3TestCom.SendViewMode(ViewMode.Default, new(Vector2.Zero, Screen.Size));
            Frames();
            DeletePages();
        }
    });

    static void DeletePages()
    {
        // Listing folders as well as files matters, since one test puts a folder where a page file
        // belongs. Delete on a folder works only while it is empty.
        foreach (var entry in new DirectoryInfo(Tovix3TestCom.TmpFolder).GetFileSystemInfos("*_*")) entry.Delete();
    }

    static void FinishSwitch()
    {
        // The limit of 100 rounds turns a switch that hangs into a failed assertion instead of an
        // endless loop.
        for (var i = 0; i < 100 && Tovix3TestCom.Get.IsSwitchingPage; i++) Frames();
        Assert.False(Tovix3TestCom.Get.IsSwitchingPage);
        Frames();
    }

    [Fact]
    public void Pages_keep_their_scenes_and_pictures() => OnFirstPage(harness =>
    {
        harness.CreateNewManga();
        // A switch is already running, so this call has no effect and the index ends at 1, not 2.
        harness.CreateNewManga();   // ignored
        FinishSwitch();
        Assert.Equal((1, 1, 0), (harness.saveIndex, harness.saveIndexMax, PropCount));
        Assert.True(LayerCom.Get.IsViewModeCamera);
        // Leaving page 0 saved its picture, while page 1 has not been saved yet.
        Assert.NotNull(harness.LoadSaveFilePic(0));
        Assert.Null(harness.LoadSaveFilePic(1));

        harness.PreMangaIndex();
        FinishSwitch();
        Assert.Equal((0, 1), (harness.saveIndex, PropCount));

        harness.CreateNewManga();
        FinishSwitch();
        // A new page goes after the highest index, not after the current one: from page 0 with a
        // maximum of 1 it becomes page 2.
        Assert.Equal((2, 2), (harness.saveIndex, harness.saveIndexMax));
    });

    [Fact]
    public void A_scene_that_replaces_a_page_does_not_overwrite_it() => OnFirstPage(harness =>
    {
        harness.ReopensPage = true;   // as in the lab
        harness.SaveManga();
        Send(Method.LoadTovixScene, new LoadTovixScene());
        Frames(10);
        // Hands the harness the message that ends a load. It must then move on to page 1, so that
        // the now empty scene is not saved over page 0.
        harness.Recv(new() { Main = Method.LoadTovixSceneFinished });
        Assert.Equal((1, 0), (harness.saveIndex, PropCount));
        harness.PreMangaIndex();
        FinishSwitch();
        Assert.Equal((0, 1), (harness.saveIndex, PropCount));
    });

    [Fact]
    public void A_new_page_comes_after_those_of_earlier_runs() => OnFirstPage(harness =>
    {
        // Just the number in the file's path counts here: the highest existing page is 7, so the
        // new one is 8.
        File.WriteAllText(Tovix3TestCom.MangaScenePath(7), "earlier");
        harness.CreateNewManga();
        FinishSwitch();
        Assert.Equal(8, harness.saveIndex);
    });

    /// <summary>
    /// One entry reopens page 0, the other starts a new page after the highest saved one, 2, and so
    /// at 3.
    /// </summary>
    [Theory]
    [InlineData("manga-pages", 0), InlineData("test-strip", 3)]
    public void The_lab_keeps_the_pages_of_earlier_runs(string entry, int firstPage) => OnFirstPage(harness =>
    {
        harness.SaveManga();
        Frames(2);
        File.Copy(Tovix3TestCom.MangaScenePath(0), Tovix3TestCom.MangaScenePath(2));
        // This second ball is not saved. Finding one prop on page 0 at the end shows that opening
        // the lab did not write the running scene over that page.
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Lab.Open(entry).Object.Persistent = false;
        Frames(10);
        Assert.Equal(firstPage, harness.saveIndex);
        // The maximum stays 2 when page 0 is reopened and becomes 3 when a page is added.
        Assert.InRange(harness.saveIndexMax, 2, 3);
        harness.LoadIndexManga(0);
        FinishSwitch();
        Assert.Equal(1, PropCount);
    });

    [Fact]
    public void The_target_is_deleted_and_not_the_selection() => OnFirstPage(static _ =>
    {
        var target = Ring.Get.GetGoEntity<ArchiveProp>()!;
        Send(Method.AddProp, new AddProp { Id = "chair", Path = "pro/chair" });
        Frames(2);
        var other = Ring.Get.GetGoEntities<ArchiveProp>().Single(prop => prop != target);
        // Target and selection differ on purpose, so deleting by selection would remove the chair
        // and leave the wrong prop.
        Send(Method.SelectObject, new SelectObject { Object = other.id });
        Tovix3TestCom.DelTarget(target);
        Frames(2);
        Assert.Same(other, Assert.Single(Ring.Get.GetGoEntities<ArchiveProp>()));
    });

    [Fact]
    public void A_page_without_a_size_is_refused() => OnFirstPage(static _ =>
    {
        LoggedErrors.Expect("The page cannot be opened");
        Tovix3TestUICB.OnOpenPainting();
        Frames(2);
        Assert.Null(PaintingCom.Get.tempPaintingMsg);
    });

    [Fact]
    public void A_failed_save_stops_the_switch() => OnFirstPage(harness =>
    {
        LoggedErrors.Expect("could not be written");
        // A folder at the page's path makes writing the file fail. The harness must then stay on
        // page 0 with its prop, since going on would lose the scene.
        Directory.CreateDirectory(Tovix3TestCom.MangaScenePath(0));
        harness.CreateNewManga();
        FinishSwitch();
        Assert.Equal((0, 0, 1), (harness.saveIndex, harness.saveIndexMax, PropCount));
    });

    [Fact]
    public void A_damaged_page_is_not_entered() => OnFirstPage(harness =>
    {
        LoggedErrors.Expect("holds no");
        // A single byte that cannot be read as a page. The current page and its prop must survive
        // the attempt.
        File.WriteAllBytes(Tovix3TestCom.MangaScenePath(3), [0xff]);
        harness.LoadIndexManga(3);
        FinishSwitch();
        Assert.Equal((0, 1), (harness.saveIndex, PropCount));
    });

    /// <summary>
    /// F with D1 toggles the focus mode, but F with S or Z does nothing, because two command keys
    /// pressed together cancel each other. Without HarnessKeys in the scene, F has no effect.
    /// </summary>
    [Theory]
    [InlineData(true, Key.D1, true), InlineData(true, Key.S, false), InlineData(true, Key.Z, false), InlineData(false, Key.D1, false)]
    public void Keys_act_only_in_the_lab_and_one_at_a_time(bool isInLab, Key other, bool togglesFocus) => Run(() =>
    {
        var harness = StartHarness();
        if (isInLab) new SceneObject().Add<HarnessKeys>();
        Ui.Send(new() { Kind = InputKind.KeyDown, Key = Key.F }, new() { Kind = InputKind.KeyDown, Key = other });
        Assert.Equal(togglesFocus, harness.forcusMode);
    });

    [Fact]
    public void The_view_mode_button_goes_round() => Run(() =>
    {
        var strip = new SceneObject().Add<Tovix3TestUICB>();
        // The third click returns to the default mode, so the test leaves the mode as it began. A
        // collection expression has no type of its own, hence the cast.
        foreach (var expected in (ViewMode[])[ViewMode.Camera, ViewMode.Mixed, ViewMode.Default])
        {
            strip.OnClickOpenPting();
            Frames();
            Assert.Equal(expected, LayerCom.Get.curViewMode);
        }
    });

    [Fact]
    public void The_test_poses_move_their_parts_of_the_selected_figure() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(3);
        var actor = Ring.Get.GetGoEntityCom<ArchiveActor>()!;
        // The poses act on the selected figure, so the actor must be selected before they are
        // played.
        Send(Method.SelectObject, new SelectObject { Object = actor.index });
        AssertMoves(HumanBone.RightRingProximal, Tovix3TestCom.PlayHandPoses);
        AssertMoves(HumanBone.Head, Tovix3TestCom.PlayFacePose);
        AssertMoves(HumanBone.LeftUpperLeg, Tovix3TestUICB.OnClickPlayPose);

        void AssertMoves(HumanBone id, Action play)
        {
            var bone = actor.Object.Below<Humanoid>()!.Bone(id)!;
            // Read just before each pose, so a movement caused by the previous pose does not
            // count.
            var before = bone.LocalRotation;
            play();
            Frames(2);
            Assert.True(Maths.Angle(before, bone.LocalRotation) > 3, $"{id} has not moved");
        }
    });

    [Fact]
    public void The_built_in_tree_opens_as_a_page_and_its_masks_are_scaled() => Run(() =>
    {
        var harness = StartHarness();
        var tree = Tovix3TestCom.BuiltInTree();
        // Decoding scales the mask in place, so the width is kept beforehand for the comparison.
        var width = tree.Nodes[0].Mask[4];
        harness.DecodeTovixLayerNode(tree);
        Assert.Equal(0.8f * width, tree.Nodes[0].Mask[4]);

        harness.SendOpenPainting();
        Frames();
        Assert.Equal(new Vector2(256, 144), PaintingCom.Get.curGridRect.Size);
    });

    [Fact]
    public void A_lens_changes_only_the_volumes_that_have_the_effect() => Run(() =>
    {
        // Fetched before the second volume is registered, so this is the scene's own volume.
        var plain = Ring.Get.GetGoEntityCom<Volume>()!;
        var volume = new SceneObject().Add<Volume>(static added => added.OwnProfile = new());
        var lens = volume.Profile!.Get<LensDistortion>();
        // Registering the object lets the ring find the new volume.
        Ring.Get.AddGoEntity(volume.Object);
        Tovix3TestCom.SelectLens(2);
        Assert.Equal((true, 0.69f, 1.23f), (lens.Active, lens.Intensity.Value, lens.Scale.Value));
        // Find gives null for a missing effect, which shows that selecting a lens did not add one
        // here.
        Assert.Null(plain.Profile!.Find<LensDistortion>());
        Tovix3TestCom.SelectLens(0);
        Assert.False(lens.Active);
    });
}
