/*
 * Drives the user interface inside the test process, with taps from UiTree and script lines from
 * TestHost, and checks the UI tree, the scene state or the replies. The tests share the one
 * program that TestHost starts, so what one leaves switched on is seen by the next. Each test
 * begins with two frames, which also start the engine if no earlier test has.
 */
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.App.Tests;

/// <summary>Tests of the standalone program, driven by simulated clicks.</summary>
public class MenuBarTests
{
    /// <summary>
    /// The engine starts only once per process, so its persistent objects have to outlast a single
    /// Stage.Run.
    /// </summary>
    static MenuBarTests() => Stage.KeepsPersistent = true;

    /// <summary>
    /// Cuts each path after "content/", which is 8 characters long: "x/content/abc" becomes "abc".
    /// A path without that part would be cut at the wrong place.
    /// </summary>
    static string[] Bar(string name) =>
        [.. UiTree.Read().Where(i => i.Kind == "Toggle" && i.Path.Contains($"/{name}/ButtonGroup"))
            .Select(static i => i.Path[(i.Path.IndexOf("content/") + 8)..])];

    // The click must take effect within a single frame.
    static void Tap(string text)
    {
        UiTree.Tap(text);
        TestHost.Do("""{"frames":1}""");
    }

    [Fact]
    public void A_tap_on_a_root_button_opens_its_row_at_once() => Stage.Run(() =>
    {
        TestHost.Do("""{"frames":2}""");
        var root = Bar("bottom");
        Assert.Equal((12, "添加角色"), (root.Length, root[0]));
        Tap("偏好设置");
        // An opened row is listed after the root buttons. Another root button replaces the row,
        // and a second tap on the same button closes it.
        Assert.Equal([.. root, "视图设置", "控制设置", "新建设置", "常规设置", "项目信息"], Bar("bottom"));
        Tap("编辑工具");
        Assert.Equal([.. root, "场景工具"], Bar("bottom"));
        Tap("编辑工具");
        Assert.Equal(root, Bar("bottom"));
    });

    [Fact]
    public void Hiding_the_UI_leaves_one_button_that_restores_it() => Stage.Run(() =>
    {
        TestHost.Do("""{"frames":2}""");
        static string[] Texts() => [.. UiTree.Read().Where(static i => i.Text != "" && i.Kind == "Label").Select(static i => i.Text!)];
        Tap("大纲");   // Shows a feedback message.
        var before = Texts();
        Tap("显示UI");
        Assert.Equal(["关闭UI"], Texts());
        Tap("关闭UI");
        // Only the number of labels is compared, not their texts.
        Assert.Equal(before.Length, Texts().Length);
        // Undoes the first tap for the tests that follow in the same program.
        Tap("大纲");
    });

    [Fact]
    public void A_new_scene_shows_everything_and_lets_it_be_selected() => Stage.Run(() =>
    {
        TestHost.Do("""{"frames":2}""");
        var original = Tovix3.LayerCom.Get.cameraMain.Mask;
        TestHost.Do(
            """{"main":"SwitchDisplay","details":{"@type":"type.googleapis.com/tovix3.SwitchDisplay","operType":"SetData"}}""",
            """{"main":"SetSelectionType","details":{"@type":"type.googleapis.com/tovix3.SetSelectionType"}}""",
            """{"frames":2}""");
        // Makes sure that the payloads without further fields did switch something off; otherwise
        // the checks after loading would prove nothing.
        Assert.False(Tovix3.ObjSelectCom.Get.CanSelectObjType(Tovix3.NodeType.Actor));
        TestHost.Do(
            """{"main":"LoadTovixScene","details":{"@type":"type.googleapis.com/tovix3.LoadTovixScene"}}""",
            """{"wait":"LoadTovixSceneFinished"}""",
            """{"frames":2}""");
        Assert.Equal(original, Tovix3.LayerCom.Get.cameraMain.Mask);
        Assert.True(Tovix3.ObjSelectCom.Get.CanSelectObjType(Tovix3.NodeType.Actor));
    });

    [Fact]
    public void A_scene_is_loaded_automatically_only_at_startup() => Stage.Run(() =>
    {
        TestHost.Do("""{"frames":2}""");
        // The 20 extra frames give an unwanted scene load time to show up in the replies.
        var received = TestHost.Do(
            """{"main":"LoadAsset","details":{"@type":"type.googleapis.com/tovix3.LoadAsset"}}""",
            """{"wait":"LoadAssetFinished"}""",
            """{"frames":20}""");
        Assert.Contains(received, static a => a.Contains("LoadAssetFinished"));
        Assert.DoesNotContain(received, static a => a.Contains("LoadTovixSceneFinished"));
    });
}
