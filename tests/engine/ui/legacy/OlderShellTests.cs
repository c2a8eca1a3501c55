/*
 * Checks the main window, its side windows, the scene cycle, full scenes and camera captures, with
 * canned server answers where a view asks for a version. Tests usually build a LabScene or open a
 * named lab, show a view, then post events or taps and step the stage until a tip or label
 * appears. Shows and Area turn the visible result into a text match or a rectangle that can be
 * compared. Tests that change lasting state, such as the screen orientation or a persistent entry,
 * undo it themselves.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using static Tovix.Tests.Captions;

namespace Tovix.Tests;

public class OlderShellTests : ServerTest
{
    static bool Shows(string text) => SceneObject.All<Label>().Exists(label => label.Text == text);

    /// <summary>
    /// Exactly one T must exist. Both corners of its box are converted to world space, so areas of
    /// views with different parents can be compared directly.
    /// </summary>
    static Rect Area<T>() where T : Component
    {
        var node = (RectNode)Assert.Single(SceneObject.All<T>()).Transform;
        return Rect.Between(node.ToWorld(new(node.Box.Min, 0)).AsVector2(), node.ToWorld(new(node.Box.Max, 0)).AsVector2());
    }

    [Fact]
    public void The_main_view_hides_comes_back_and_closes_its_tabs() => Run(() =>
    {
        Answers["/android/versionLab.txt"] = new("7");
        var lab = new SceneObject().Add<LabScene>();
        lab.Show<RuruzAdiView>();
        // The empty tip comes last in loading, so waiting for it makes the exact order of tips
        // below complete.
        Stage.StepUntil(() => Tips.Contains(""));
        Assert.Equal(["加载中:100%", ""], Tips);
        Assert.False(File.Exists(PathTools.GetFileCache("versionLab.txt")));

        // Listening starts only after loading, so the list holds just what the taps post: false
        // for hiding, then true for showing.
        List<bool> leftBar = [];
        lab.Listen(UIEvent.SHOW_LEFT_BAR, leftBar.Add);
        Tap("隐藏", "显示UI", "存档", "特效");
        Assert.Equal([false, true], leftBar);
        Assert.True(Shows("保存") && Shows("创建面片"));
        EventManager.Post(UIEvent.CLOSE_ALL_TOGGLE);
        Assert.False(Shows("保存") || Shows("创建面片"));
    });

    [Fact]
    public void The_channel_panel_opens_beside_the_main_view() => Run(() =>
    {
        Lab.Open("main-window").Object.Persistent = false;   // the entry must not outlive the test
        EventManager.Post(AnimateEvent.OPEN_ANIMATE_VIEW, true);
        Frames(2);
        Assert.True(Area<BoxPanel>().Max.X < Area<RuruzAdiView>().Min.X);
    });

    [Fact]
    public void The_float_window_opens_beside_the_model_view() => Run(() =>
    {
        Lab.Open("model-view");
        Tap("浮窗");
        Assert.True(Area<FloatView>().Max.X < Area<ModelView>().Min.X);
    });

    [Fact]
    public void The_quick_panel_runs_the_action_under_the_pointer_once() => Run(() =>
    {
        var lab = new SceneObject().Add<LabScene>();
        var locks = 0;
        lab.Listen(MODEL_EVENT.IK_LOCK, () => locks++);
        var panel = lab.Show<ToolPanel>();
        // The first pass moves off the entry before hiding, the second stays on it. Each pass
        // hides twice, so a total of one lock proves that leaving cancels the action and that a
        // second OnHide does not repeat it.
        foreach (var staysOnIt in new[] { false, true })
        {
            panel.OnShow(Screen.Size / 2);
            Frames(2);
            Ui.Move(panel.Object.AllBelow<Label>()[1].Node.Middle());
            if (!staysOnIt) Ui.Move(Screen.Size / 2);
            panel.OnHide();
            panel.OnHide();
        }
        Assert.Equal(1, locks);
    });

    [Fact]
    public void The_modal_wait_covers_windows_that_were_opened_after_it() => Run(() =>
    {
        var lab = new SceneObject().Add<LabScene>();
        var modal = lab.Show<LoadingView2>();
        var button = lab.Show<StartView>().Object.Below<PushButton>()!;
        var clicks = 0;
        button.Clicked += () => clicks++;
        // The modal was created before the start view. Showing it again must bring it in front, or
        // the tap would reach the button and clicks would be 1.
        modal.OnShow();
        Frames(2);
        Ui.Tap(button.Node.Middle());
        Assert.Equal(0, clicks);
    });

    [Fact]
    public void The_bottom_bar_shows_the_version_without_its_quotes() => Run(() =>
    {
        // The body contains the quotes as characters, while the label must match 2.1 exactly.
        Answers["/version/get/ios"] = new("\"2.1\"");
        new SceneObject().Add<LabScene>().Show<BottomBar>().RequestVersion(Address);
        Stage.StepUntil(() => Shows("2.1"));
    });

    [Fact]
    public void The_scene_cycle_turns_the_window_waits_for_its_timer_and_wraps() => Run(() =>
    {
        var size = Screen.Size;
        try
        {
            // A request for -5 ends in scene 1 and swaps width and height; the request for 20
            // further down turns the window back at once and ends in scene 11.
            EventManager.Post(MainEvent.CHANGE_SCENE, -5);
            WaitForScene(1);
            Assert.Equal(new(size.Y, size.X), Screen.Size);

            EventManager.Post(MainEvent.CHANGE_SCENE_RUN, false);
            EventManager.Post(MainEvent.CHANGE_SCENE, 20);
            Assert.Equal(size, Screen.Size);
            // These 11 seconds pass while the cycle is stopped and must not count. After the
            // restart the scene is still 1 at 8 seconds, and the change comes once 2 more have
            // passed.
            Pass(seconds: 11);
            EventManager.Post(MainEvent.CHANGE_SCENE_RUN, true);
            Pass(seconds: 8);
            Assert.Equal(1, TovixSceneManager.currScene);
            Pass(seconds: 2);
            WaitForScene(11);
            Assert.Equal(3, SceneObject.All<ArchiveActor>().Count);
            Pass(seconds: 10);
            // The cycle wraps here: the scene after 11 is 4, not 12.
            WaitForScene(4);
        }
        finally
        {
            // The cycle and the screen size are shared beyond this test, so both are put back even
            // when an assertion fails.
            GameModel.GetController<TovixSceneManager>()!.Stop();
            Screen.Turn(isPortrait: false);
        }

        static void Pass(double seconds)
        {
            Loop.Step(seconds);
            Frames(8);
        }

        void WaitForScene(int number)
        {
            // The tip names the scene that is preloaded next, so scene 11 is recognised by a tip
            // ending in 12.
            Stage.StepUntil(() => Tips.Contains($"场景读取完毕,开始下一个场景预加载{number + 1}"));
            Frames(2);
        }
    });

    [Fact]
    public void A_full_scene_registers_its_movable_children_and_removes_them() => Run(() =>
    {
        var root = new SceneObject("hall");
        var door = new SceneObject("door", root.Transform);
        door.Add<MeshRenderer>().Mesh = Shapes.Cube();
        // The config is set while the component is being added, before InitData reads it. It names
        // one existing child and one that does not exist, and the unknown name must not stop the
        // registration of the door.
        var scene = root.Add<TovixFullScene>(static added => added.configs = """{"config": {"movable": {"val": "door,missing"}}}""");
        scene.InitData(TovixAsset.LoadFromFile(PackagePaths.Find("pro/ball")!)!);
        Assert.Null(root.Get<ArchiveScene>());
        Assert.NotNull(door.Get<MeshCollider>());
        // Counted before the deletion, so the difference of one is the door's entry, whatever else
        // is registered.
        var nodes = VuVOD.Ring.Get.GetGoEntities<ArchiveScene>().Count();
        scene.DeleteScene();
        Frames();
        Assert.Equal(nodes - 1, VuVOD.Ring.Get.GetGoEntities<ArchiveScene>().Count());
    });

    [Fact]
    public void Captures_stay_in_bounds_and_give_the_camera_its_target_back() => Run(() =>
    {
        var camera = new SceneObject().Add<Camera>(static added => added.Enabled = false);
        var target = camera.Target = RenderTexture.Take(4, 4, Format.Byte);
        // The region starts at x 1070 and y -2, so region pixel (9, 2) is screen pixel (1079, 0),
        // the last column inside. Pixel (10, 2) falls on x 1080, (9, 1) on y -1 and (1089, 5) on x
        // 2159; these lie outside and must stay transparent.
        var region = CameraManager.Capture(camera, new(1070, -2), 1090, 6).Read();
        Assert.Equal([1, 0, 0, 0], new[] { region[9, 2].W, region[10, 2].W, region[9, 1].W, region[1089, 5].W });

        var whole = CameraManager.CaputreCameraOrin(camera).Read();
        var upper = CameraManager.CaputreReverseCamera(camera, 2, 0.25f).Read();
        // Rows lie one after another in memory, so a full-width strip can be compared with the
        // tail of the whole picture's bytes.
        Assert.Equal(whole.Bytes[^upper.Bytes.Length..], upper.Bytes);
        var reduced = CameraManager.CaputreCamera(camera, 0.5f, 0.5f, outputWidth: 90);
        Assert.Equal(new Vector2(90, 160), new(reduced.Width, reduced.Height));
        // Each capture renders elsewhere for a moment; the camera must end with the same target
        // object, still usable.
        Assert.Same(target, camera.Target);
        Assert.False(target.Released);
    });
}
