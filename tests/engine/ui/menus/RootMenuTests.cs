/*
 * Checks the first rows of both menu bars, and rows opened from them, by tapping buttons and
 * comparing the menu with the scene. The two approval tests post a selection type, so that its
 * rows appear without an object of that type, then collect rows with Record and TapAndRecord and
 * compare them once at the end. Tests of what a button does to an object add real props or layers
 * instead. The captions 解锁 and 显示 name the present state, so a tap on 解锁 locks.
 */
using RuruzAdi;
using Tovix3;
using Xunit;
using LayerEdit = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix.Tests;

/// <summary>The first rows of both bars, and the rows that they open.</summary>
public sealed class RootMenuTests : MenuTest
{
    [Fact]
    public void The_top_bar_says_whether_all_selected_objects_are_locked_and_shown() => Run(() =>
    {
        // Two objects are used because the bar sums up the whole selection. After the deselection
        // the same pair is selected again, so the captions must come from the objects and not from
        // the earlier taps.
        var chair = AddProp("pro/chair");
        var ball = AddProp("pro/ball");
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, ball]);
        Settle();
        Tap("解锁", "显示");
        Assert.Equal((true, false), (chair.tranInfo.IsLock, ball.Object.Active));
        Deselect();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, ball]);
        Settle();
        Assert.True(IsOn("锁定"));
        Assert.False(IsOn("隐藏"));
        // Shown directly and not through the menu, which leaves the ball hidden. Unlocking the
        // pair afterwards must not touch this.
        chair.Object.Active = true;
        Tap("锁定");
        Assert.Equal((false, true), (IsOn("解锁"), chair.Object.Active));
    });

    [Fact]
    public void An_open_list_shows_the_lights_of_a_newly_loaded_scene() => Run(() =>
    {
        AssetsCom.Get.AddLight(TXLightType.Point);
        Tap("灯光");
        // The point light added above makes the list one longer than the loaded scene needs, so a
        // list that is not refreshed fails the last assertion. Two captions of the row are not
        // lights: a scene with n lights shows n + 2.
        var before = Captions(BottomRow(1)).Length;
        Send(Method.LoadTovixScene, new LoadTovixScene());
        WaitFor(Method.LoadTovixSceneFinished);
        Settle();
        Assert.Equal(LightCom.Get.GetLightIds().Count, Captions(BottomRow(1)).Length - 2);
        Assert.Equal(before - 1, Captions(BottomRow(1)).Length);
    });

    /// <summary>
    /// None must stay last: the approval tests go on tapping in the rows that the final type of
    /// their loop leaves open.
    /// </summary>
    static readonly ObjType[] typesWithRows =
    [
        ObjType.Actor, ObjType.Prop, ObjType.Scene, ObjType.Quad, ObjType.Effect, ObjType.Camera, ObjType.Light, ObjType.Path,
        ObjType.Locator, ObjType.Group, ObjType.MultiSelect, ObjType.None,
    ];

    /// <summary>
    /// Nothing gets selected by this, so it suits only checks of the rows themselves; a button that
    /// needs an object needs a real selection, as the windmill below.
    /// </summary>
    static void ShowRowsFor(ObjType type) => EventManager.Post(MODEL_EVENT.SELECT_TYPE, type);

    [Fact]
    public void The_top_rows_are_as_approved() => Run(() =>
    {
        foreach (var type in typesWithRows)
        {
            ShowRowsFor(type);
            Record($"{type}: top row 0", TopRow(0));
        }
        TapAndRecord("新建重启");
        ShowRowsFor(ObjType.Actor);
        TapAndRecord("复制");
        TapAndRecord("保存自制");
        Select(AddProp("pro/windmill"));
        TapAndRecord("道具动画");
        ShowRowsFor(ObjType.None);
        AssertApproved(nameof(TopMenuInfo));
    });

    [Fact]
    public void The_animation_of_a_still_prop_cannot_be_played() => Run(() =>
    {
        Select(AddProp("pro/chair"));
        Tap("道具动画");
        Assert.True(IsDisabled("播放进度") && IsDisabled("播放/暂停"));
    });

    [Fact]
    public void The_row_of_an_animated_prop_shows_its_progress_also_after_an_undo() => Run(() =>
    {
        Select(AddProp("pro/windmill"));
        Tap("道具动画");
        // A number is found by its caption, which changes with the value; hence the second edit
        // looks for 25 and no longer for 0.
        Type("0", "25");
        Assert.Contains("25", Captions(TopRow(1)));
        Type("25", "75");
        Undo();
        Assert.Contains("25", Captions(TopRow(1)));
    });

    [Fact]
    public void The_bottom_rows_are_as_approved() => Run(() =>
    {
        foreach (var type in typesWithRows)
        {
            ShowRowsFor(type);
            Record($"{type}: bottom row 0", BottomRow(0));
        }
        string[] branches =
        [
            "添加角色", "添加道具", "添加场景", "添加面片", "辅助工具", "偏好设置", "编辑工具", "额外功能",
        ];
        foreach (var branch in branches) TapAndRecord(branch);
        ShowRowsFor(ObjType.Actor);
        foreach (var branch in new[] { "动作", "表情", "动画", "材质", "关系", "位置" }) TapAndRecord(branch);
        ShowRowsFor(ObjType.Locator);
        TapAndRecord("关系");

        Send(Method.CreateCamera, new CreateCamera());
        Settle();
        Record("a selected camera: bottom row 2", BottomRow(2));
        // From here a real camera and then a real light are created, because their list entries
        // carry the index or the object as parameter. These parameters are asserted beside the
        // recording.
        Assert.Equal(BMCameraInfo.evtKey.Event, Button("新建").Record.newEvent);
        Assert.Equal(BMCameraInfo.curCameraNode!.CameraIndex, Button(BMCameraInfo.curCameraNode.Name).Record.eventParms);
        Tap("解锁");
        Record("a locked camera: bottom row 0", BottomRow(0));
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        Settle();
        Record("a selected light: bottom row 2", BottomRow(2));
        Assert.Equal(BMLightInfo.evtKey.Event, Button("新建").Record.newEvent);
        Assert.Equal(BMLightInfo.lightNode!.Object, BottomRow(1)!.Buttons[^1].Record.eventParms);
        Tap("解锁");
        Record("a locked light: bottom row 0", BottomRow(0));
        AssertApproved(nameof(BottomMenuInfo));
    });

    [Fact]
    public void Opening_the_copy_menu_of_a_group_keeps_the_toolbar() => Run(() =>
    {
        ShowRowsFor(ObjType.Group);
        Tap("复制");
        Assert.Single(Platform.SceneObject.All<LeftBar>());
        ShowRowsFor(ObjType.None);
    });

    [Fact]
    public void Locking_an_object_disables_the_bottom_row_until_it_is_unlocked() => Run(() =>
    {
        // There are two separate locks. The object's own lock is toggled first; then the layer is
        // locked, which disables the row as well but leaves the caption at 解锁. Tapping that must
        // give a single tip that names the display layer.
        Select(AddProp("pro/ball"));
        Tap("解锁");
        Assert.True(IsDisabled("位置"));
        Tap("锁定");
        Assert.False(IsDisabled("位置"));

        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.CreateSelected });
        Settle();
        var layer = Assert.Single(DisplayLayerCom.Get.GetData()).LayerID;
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.Lock, LayerID = layer, IsOn = true });
        Settle();
        Assert.True(IsDisabled("位置"));
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Tap("解锁");
        Assert.Contains("显示层", Assert.Single(tips));
    });
}
