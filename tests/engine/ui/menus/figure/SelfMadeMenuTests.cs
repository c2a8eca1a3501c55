/*
 * Checks the user's own library of props, figures, poses, hands and scenes: what is stored, how it
 * is added again or put in place of the selection, and when the user is asked first. The usual
 * path is to clear the list for one target, store something by menu or message, remove or change
 * the original, and load the entry to compare the two. The list in ArchiveCom.Get.diyPoseData is
 * shared, so a test clears its target before it relies on captions or counts. Selection matters
 * too: the replace menus need a selected node, the add menus are used after it is deselected or
 * deleted.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix.Tests;

public sealed class SelfMadeMenuTests : MenuTest
{
    [Fact]
    public void A_stored_prop_is_added_again_until_it_is_deleted() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Prop);
        Select(AddProp("pro/ball", name: "first"));
        // The prop is stored and then removed from the scene, so what is counted later can only
        // come from the list.
        Tap("保存自制", "删除");
        var chair = AddProp("pro/chair", name: "second");
        // Scale and place differ from the defaults, so that the test can tell whether they were
        // stored.
        chair.Transform.LocalScale = new(2);
        chair.Transform.Position = new(1, 0, 2);
        Select(chair);
        Tap("保存自制", "删除");

        TapAndRecord("添加道具", "自制");
        TapAndRecord("second");
        AssertApproved(nameof(BMDiyInfo));
        // Loading twice gives two chairs of scale 2; the first stands at the stored place, the
        // second has to move aside.
        Tap("加载", "加载");
        Assert.Equal([2, 2], All<ArchiveProp>().Select(static prop => prop.Transform.LocalScale.X));
        Near(new(1, 0, 2), All<ArchiveProp>().First().Transform.Position);
        AssertApart(All<ArchiveProp>());   // the second one would be hidden in the first
        Tap("first", "删除");
        Assert.Equal(["second"], Captions(BottomRow(2)));
        // The row of the deleted entry closes with it.
        Assert.Null(BottomRow(3));
    });

    [Fact]
    public void A_stored_prop_is_added_after_a_locked_one_could_not_be_replaced() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Prop);
        Select(AddProp("pro/ball", name: "stored"));
        Tap("保存自制", "解锁", "替换道具");
        // The replacement of the locked prop was started but could not happen. Deselecting has to
        // end it, so that 加载 adds a second prop to the first.
        Deselect();
        Tap("添加道具", "自制", "stored", "加载");
        Assert.Equal(2, All<ArchiveProp>().Count());
        ClearSelfMade(OperTarget.Prop);
    });

    [Fact]
    public void A_stored_scene_brings_the_sky_of_its_background() => Run(() =>
    {
        var before = CameraCom.Get.GetCurVCameraNode()!.HdrName;
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Settle();
        var sky = CameraCom.Get.GetCurVCameraNode()!.HdrName;
        Assert.NotEqual(before, sky);
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = OperTarget.Scene });
        Settle();
        // The list was not cleared beforehand, so the entry just saved is the last one. The record
        // stays usable after the list is cleared.
        var record = ArchiveCom.Get.diyPoseData.diySceneList[^1];
        ClearSelfMade(OperTarget.Scene);
        // With the former sky back in place, the stored one can only return by way of the record.
        CameraCom.Get.GetCurVCameraNode()!.HdrName = before;
        AssetsCom.Get.AddSelfMade(record);
        Assert.Equal(sky, CameraCom.Get.GetCurVCameraNode()!.HdrName);
    });

    [Fact]
    public void A_stored_scene_brings_its_sunlight_but_no_second_sun() => Run(() =>
    {
        // This is opaque red, (1, 0, 0, 1). The light is set to white before the record is added,
        // so red at the end must come from the record, and Single fails if a second light came
        // along.
        All<ArchiveLight>().Single().thisLight.Color = Vector4.UnitX + Vector4.UnitW;
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = OperTarget.Scene });
        Settle();
        var record = ArchiveCom.Get.diyPoseData.diySceneList[^1];
        ClearSelfMade(OperTarget.Scene);
        All<ArchiveLight>().Single().thisLight.Color = Vector4.One;
        AssetsCom.Get.AddSelfMade(record);
        Assert.Equal(Vector4.UnitX + Vector4.UnitW, All<ArchiveLight>().Single().thisLight.Color);
    });

    [Fact]
    public void The_user_is_asked_before_an_entry_is_lost() => Run(() =>
    {
        OpenLibrary();
        OperTarget[] targets = [OperTarget.Pose, OperTarget.RightHand, OperTarget.Actor];
        Select(AddActor());
        foreach (var target in targets)
        {
            ClearSelfMade(target);
            Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target });
        }
        Settle();
        // The lists are serialized so that their content can be compared after the taps.
        var stored = Array.ConvertAll(targets, static target => ArchiveCom.Get.diyPoseData.Serialize(target));
        var questions = new List<string>();
        var original = SelfMadeStore.ConfirmLoss;
        SelfMadeStore.ConfirmLoss = (question, choice, _) => questions.Add($"{choice}: {question}");
        try
        {
            Tap("动作", "自制", "动作_0", "保存覆盖", "删除");
            Tap("手势", "自制", "0", "删除");
            Deselect();
            Tap("添加角色", "自制", "mira", "删除");
        }
        finally { SelfMadeStore.ConfirmLoss = original; }
        Assert.Equal(
        [
            "覆盖: 要覆盖自制动作“动作_0”吗？",
            "删除: 要删除自制动作“动作_0”吗？",
            "删除: 要删除自制右手手势“0”吗？",
            "删除: 要删除自制角色“mira”吗？",
        ], questions);
        Assert.Equal(stored, Array.ConvertAll(targets, static target => ArchiveCom.Get.diyPoseData.Serialize(target)));
    });

    [Theory]
    [InlineData(OperTarget.Actor, "添加角色")]
    [InlineData(OperTarget.Prop, "添加道具")]
    [InlineData(OperTarget.Quad, "添加面片")]
    [InlineData(OperTarget.Scene, "添加场景")]
    [InlineData(OperTarget.Pose, "动作")]
    [InlineData(OperTarget.RightHand, "手势")]
    public void An_empty_list_tells_how_to_fill_it(OperTarget target, string menu) => Run(() =>
    {
        ClearSelfMade(target);
        // The menus for poses and gestures are those of a selected figure; the other targets start
        // from menus that add something.
        if (target is OperTarget.Pose or OperTarget.RightHand) Select(AddActor());
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Tap(menu, "自制");
        Assert.Contains("保存自制", Assert.Single(tips));
    });

    [Fact]
    public void A_stored_figure_is_added_beside_the_one_that_it_was_made_from() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Actor);
        var figure = AddActor(at: new(0.5f, 0, 0));
        figure.Transform.Euler = new(0, 70, 0);
        Select(figure);
        Tap("保存自制", "保存人偶", "保存人偶");
        Assert.Single(ArchiveCom.Get.diyPoseData.diyActorList);   // it was a double click
        // The wait separates the next tap from the double click, so it counts as a new save and
        // gives the second entry, mira 2.
        Frames(30);
        Tap("保存人偶");
        Deselect();
        Tap("添加角色", "自制");
        Assert.Equal(["mira", "mira 2"], Captions(BottomRow(2)));
        Tap("mira 2", "加载");
        AssertApart(All<ArchiveActor>());
        Near(new(0, 70, 0), All<ArchiveActor>().Last().Transform.Euler);
    });

    [Fact]
    public void A_stored_figure_comes_with_what_it_holds_in_the_size_that_was_seen() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Actor);
        var figure = AddActor(at: new(1, 0, 0));
        // This pose puts a prop into the figure's hand, so there is one figure and one prop before
        // anything is stored.
        Play("throwing", actors: figure);
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        group.AddToGroup(figure);
        // The figure is halved by its group and not by its own scale. The stored copy comes
        // without the group and must still have the size that was seen.
        group.Transform.LocalScale = new(0.5f);
        Select(figure);
        Tap("保存自制", "保存人偶");
        Frames(30);
        var seen = HandAndSword(figure);
        Deselect();
        Tap("添加角色", "自制", "mira", "加载");
        Assert.Equal((2, 2), (All<ArchiveActor>().Count(), All<ArchiveProp>().Count()));
        Near(seen, HandAndSword(All<ArchiveActor>().Last()));
        // Figure and prop came in one step, so a single undo takes the counts from (2, 2) to (1,
        // 1).
        Undo();
        Assert.Equal((1, 1), (All<ArchiveActor>().Count(), All<ArchiveProp>().Count()));

        // The prop nearest to the hand is taken as the one held, which tells the two copies apart.
        // The result is an offset from the hand, so it can be compared although the figures stand
        // in different places.
        static Vector3 HandAndSword(ArchiveActor holder)
        {
            var hand = Bone(holder, BonePath.RightHand).Position;
            return All<ArchiveProp>().MinBy(prop => Vector3.Distance(prop.Transform.Position, hand))!.Transform.Position - hand;
        }
    });

    [Fact]
    public void A_stored_prop_replaces_the_selected_one() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Prop);
        var ball = AddProp("pro/ball", name: "own");
        ball.Transform.LocalScale = new(2);
        Select(ball);
        Tap("保存自制", "删除");
        var chair = AddProp("pro/chair", name: "chair");
        // The replacement has to take its place from the chair but its name and its scale of 2
        // from the stored ball.
        chair.Transform.Position = new(3, 0, 1);
        Select(chair);
        Tap("替换道具", "自制", "own", "加载");
        var replacement = Assert.Single(All<ArchiveProp>());
        Assert.Equal("own", replacement.Object.Name);
        Near(new(3, 0, 1), replacement.Transform.Position);
        Near(new(2, 2, 2), replacement.Transform.LocalScale);

        // Once the replacement is done and nothing is selected, the same entry must add a prop
        // instead of replacing one.
        Deselect();
        Tap("添加道具", "自制", "own", "加载");
        Assert.Equal(2, All<ArchiveProp>().Count());
    });

    [Fact]
    public void A_stored_figure_replaces_the_selected_one_in_its_own_clothes() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Actor);
        Select(AddActor());
        Tap("材质", "自带", "彩色", "编辑", "局部材质", "上衣", "填充色");
        PickColor(0.6f, 0.5f);
        Tap("材质", "保存自制", "保存人偶", "删除");
        // Another figure at another place is replaced: the position must come from it, the changed
        // colour from the stored figure.
        Select(AddActor("tomo", at: new(2, 0, 0)));
        Tap("替换角色", "自制", "mira", "加载");
        var replacement = Assert.Single(All<ArchiveActor>());
        Near(new(2, 0, 0), replacement.Transform.Position);
        Assert.True(TovixUtils.FindDeepChild(replacement.Transform, "Top")!.Get<Renderer>()!.Overrides.Has("_BaseColor"));
    });

    /// <summary>
    /// Expects exactly two nodes, from 0.5 to 3 units apart: any closer and one would hide the
    /// other, any farther and they would not stand side by side.
    /// </summary>
    static void AssertApart(IEnumerable<ArchiveBase> nodes)
    {
        var places = nodes.Select(static node => node.Transform.Position).ToArray();
        Assert.Equal(2, places.Length);
        Assert.InRange(Vector3.Distance(places[0], places[1]), 0.5f, 3);
    }

    [Fact]
    public void The_whole_scene_is_stored_and_added_again() => Run(() =>
    {
        OpenLibrary();
        ClearSelfMade(OperTarget.Scene);
        AddProp("pro/chair");
        Tap("编辑工具", "场景工具", "保存自制");
        Assert.Equal("保存场景 已完成！", Feedback[^1]);
        Tap("添加场景", "自制", "0", "加载");
        // The stored scene is added to the present one and does not replace it, so its chair joins
        // the one already there.
        Assert.Equal(2, All<ArchiveProp>().Count());
    });
}
