/*
 * Opens the entries of the lab and uses them as a person would, mostly by tapping controls or
 * captions. One theory runs over the whole entry list, so a new entry is covered without a new
 * test. Loads and page switches started by a tap run over several frames, so the tests step until
 * the flags for them are clear. Further tests cover the list itself, the avatar loader and line
 * drawing off the main thread.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public class LabTests : EngineTest
{
    /// <summary>
    /// Public and static because xUnit reads theory data through such a member; each name becomes a
    /// case of its own.
    /// </summary>
    public static TheoryData<string> Names => [.. Lab.Entries.Select(static entry => entry.Name)];

    [Theory, MemberData(nameof(Names))]
    public void Every_entry_opens_and_its_controls_work_without_an_error(string name) => Run(() =>
    {
        StartHarness();
        var lab = Lab.Open(name);
        lab.Object.Persistent = false;   // no entry may outlive its test
        Frames(10);
        Assert.NotEmpty(lab.Contents.SelectMany(static item => item.AllBelow<Graphic>()));
        // The gallery's controls are connected to nothing.
        if (name == "gallery") return;
        // Copied to an array first, because a tap can create or destroy controls. The Alive check
        // below skips those already gone.
        foreach (var control in lab.Contents.SelectMany(static item => item.AllBelow<Control>()).ToArray())
        {
            if (!control.Alive()) continue;
            var centre = ((RectNode)control.Transform).Middle();
            Ui.Tap(centre + Vector2.UnitX);
            // A tap may start a page switch or a load, which has to end before the next control is
            // touched.
            Frames(3);
            while (Tovix3TestCom.Get.IsSwitchingPage || ArchiveCom.Get.isLoading || Scenes.Loading) Frames(3);
        }
    });

    /// <summary>
    /// Comparing the instance also catches two entries that share a name, since Find could return
    /// just one of them.
    /// </summary>
    [Fact]
    public void Every_entry_is_found_by_its_name() => Assert.All(Lab.Entries, static entry => Assert.Same(entry, Lab.Find(entry.Name)));

    [Fact]
    public void The_list_opens_the_entry_that_is_tapped() => Run(() =>
    {
        Lab.Open("");
        Frames(2);
        UiTree.Tap("safe-area");
        Frames(3);
        var area = (RectNode)Assert.Single(SceneObject.All<SafeAreaChecker>()).Transform;
        Assert.Equal(Screen.Size.X, area.Size.X * area.WorldScale.X, 0.01f);
    });

    [Fact]
    public void Entries_are_opened_from_the_list_one_after_another_and_leave_nothing_behind() => Run(() =>
    {
        StartInterface();
        Lab.Open("");
        foreach (var name in (string[])["gallery", "keyframes", "panorama", "Tut_1"])
        {
            var scroll = Assert.Single(SceneObject.All<LabScene>()).Object.Below<ScrollView>()!;
            // Scrolls in proportion to the entry's place in the list: the first gives 0, the last
            // MaxOffset. This brings the caption into view, so that it can be tapped.
            var offset = scroll.MaxOffset * Lab.Entries.ToList().IndexOf(Lab.Find(name)!) / (Lab.Entries.Count - 1);
            scroll.Offset = offset;
            Frames(2);
            TapAndWait(name);
            TapAndWait("Lab list");
            // The list is built anew on return and must come back at the same scroll position.
            Assert.Equal(offset, Assert.Single(SceneObject.All<LabScene>()).Object.Below<ScrollView>()!.Offset, 0.1f);
            Assert.Empty(SceneObject.All<ArchiveActor>());
            Assert.Empty(SceneObject.All<TimelineView>(hidden: true));
            Assert.Empty(SceneObject.All<PanoramaProjecter>(hidden: true));
        }
        // The list would outlive this test, so it is destroyed by hand.
        SceneObject.All<LabScene>().Single().Object.Destroy();

        static void TapAndWait(string caption)
        {
            UiTree.Tap(caption);
            // The frames run before the flags are first read, because a load may begin only after
            // the tap has been handled.
            do Frames(10);
            while (ArchiveCom.Get.isLoading || Scenes.Loading);
        }
    });

    [Theory]
    [InlineData(true), InlineData(false)]
    public void The_avatar_loader_adds_the_avatar_or_fails_without_one(bool exists) => Run(() =>
    {
        var path = Path.Combine(Directory.CreateDirectory(Paths.Data).FullName, $"{exists}.vrm");
        // Without the file the task must end in failure and leave no avatar behind.
        if (exists) File.WriteAllBytes(path, TestAvatar.Bytes());
        var loading = new SceneObject().Add<VrmLoader>(loader => loader.vrmPath = path).LoadVrm();
        while (!loading.IsCompleted) Frames();
        Assert.Equal(exists, loading.IsCompletedSuccessfully);
        Assert.Equal(exists ? 1 : 0, SceneObject.All<FacePresets>().Count);
    });

    [Fact]
    public void The_arm_twist_search_draws_its_lines_only_on_the_main_thread() => Run(() =>
    {
        var lab = Lab.Open("arm-twist");
        Frames(3);
        var lines = lab.Object.AllBelow<MeshRenderer>().Count;
        Assert.InRange(lines, 8, 107);
        var worker = new Thread(static () => MovementUtils.GetArmWristAngle(default, Quaternion.Identity, default, Quaternion.Identity));
        worker.Start();
        // Joined before counting, so lines drawn by the worker would be included.
        worker.Join();
        Assert.Equal(lines, lab.Object.AllBelow<MeshRenderer>().Count);
    });
}
