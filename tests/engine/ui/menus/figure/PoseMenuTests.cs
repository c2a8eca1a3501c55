using System.Numerics;
using RuruzAdi;
using Tovix3;
using Xunit;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix.Tests;

/// <summary>The menus for poses and gestures, used by what their buttons post.</summary>
public sealed class PoseMenuTests : FigureTest, IDisposable
{
    readonly Dictionary<int, ButtonParams[]> rows = [];
    readonly List<string> said = [];
    readonly IDisposable[] listeners;

    static DiyPoseData Store => ArchiveCom.Get.diyPoseData;

    public PoseMenuTests()
    {
        listeners =
        [
            EventManager.AddEventListener(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, (int row, object data) => { rows[row] = (ButtonParams[])data; }),
            EventManager.AddEventListener(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, (int row) => { foreach (var r in rows.Keys.Where(r => r >= row).ToArray()) rows.Remove(r); }),
            EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, (string text) => said.Add(text)),
        ];
    }

    public void Dispose()
    {
        foreach (var listener in listeners) listener.Dispose();
    }

    ArchiveActor Begin()
    {
        OpenLibrary();
        var mira = AddActor();
        Select(mira);
        rows.Clear();
        return mira;
    }

    /// <summary>Buttons by row and caption, one after another.</summary>
    void Tap(params (int Row, string Name)[] buttons)
    {
        foreach (var (row, name) in buttons) Switch(row, name, true);
    }

    void Switch(int row, string name, bool isOn)
    {
        var button = rows[row].Single(b => b.name == name);
        Assert.NotEqual(ButtonState.Disable, button.beginState);
        button.newEvent!.Post(isOn, button.eventParms);
        Frames(10);
    }

    void OpenPoses()
    {
        EventManager.Post(BMActorActionInfo.evtKey, true, "自带");
        Tap((2, "动作包1"), (3, "站立"));
    }

    void OpenGestures()
    {
        EventManager.Post(BMActorGestureInfo.evtKey, true);
        Tap((1, "自带"), (2, "动作包2"), (3, "手势"));
    }

    static Dictionary<string, Quaternion> After(ArchiveActor actor, string pose)
    {
        Play(pose, actors: actor);
        return JointRotations(actor);
    }

    [Fact]
    public void A_pose_is_tried_on_and_goes_unless_it_is_used() => Run(() =>
    {
        var mira = Begin();
        var (hips, relaxed) = (After(mira, "handsOnHips"), After(mira, "relaxed"));
        OpenPoses();
        Tap((4, "动作\n2"));
        AssertSamePose(relaxed, mira);
        Tap((5, "预览"), (4, "动作\n3"));
        AssertSamePose(hips, mira);
        EventManager.Post(UIEvent.CURRENT_SELETCED_ROW_BOTTOM, true, 0);
        Frames(3);
        AssertSamePose(relaxed, mira);

        Tap((5, "预览"), (5, "使用"));
        AssertSamePose(hips, mira);
        Assert.False(AssetsCom.Get.isPlayPreviewPose);
        Assert.Equal(ButtonState.UnSelected, rows[5].Single(static b => b.name == "预览").beginState);
        OperStackCom.Get.Undo();
        Frames(2);
        AssertSamePose(relaxed, mira);
    });

    // It may have been on its way for long.
    [Fact]
    public void A_package_that_comes_late_opens_nothing() => Run(() =>
    {
        Begin();
        EventManager.Post(BMActorActionInfo.evtKey, true, "自带");
        var package = rows[2][0];
        package.newEvent!.Post(true, package.eventParms);
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, 1);
        Frames(10);
        Assert.Empty(rows);
    });

    [Fact]
    public void A_pair_is_posed_at_once_or_role_by_role() => Run(() =>
    {
        var mira = Begin();
        EventManager.Post(BMActorActionInfo.evtKey, true, "自带");
        Tap((2, "动作包3"), (3, "双人"), (4, "动作\n1"), (5, "角色1"));
        Assert.Equal(["mira", "全部角色"], rows[6].Select(static b => b.name));
        var before = JointRotations(mira);
        Tap((6, "mira"));
        Assert.Contains(JointRotations(mira), t => Tovix.Platform.Maths.Angle(before[t.Key], t.Value) > 5);
        Assert.Single(All<ArchiveActor>());
        Tap((6, "全部角色"));
        Assert.Equal(2, All<ArchiveActor>().Count());
    });

    [Fact]
    public void A_gesture_goes_to_the_chosen_hand() => Run(() =>
    {
        var mira = Begin();
        Play("relaxed", actors: mira);
        var before = JointRotations(mira);
        OpenGestures();
        Tap((4, "手势\n4"), (5, "使用"));
        AssertSamePose(before, mira, static bone => !bone.StartsWith("RightHand"));
        Assert.Contains(JointRotations(mira), t => Tovix.Platform.Maths.Angle(before[t.Key], t.Value) > 5);
        var right = JointRotations(mira);
        Switch(1, "右手", false);   // as the row does when the other takes over
        Switch(1, "左手", true);
        AssertSamePose(right, mira, static bone => !bone.StartsWith("LeftHand"));
        Assert.Contains(JointRotations(mira), t => Tovix.Platform.Maths.Angle(right[t.Key], t.Value) > 5);

        // Choosing a hand for the next figure does not pose it.
        EventManager.Post(BMActorGestureInfo.evtKey, true);
        Play("relaxed", actors: mira);
        Switch(1, "左手", false);
        Switch(1, "右手", true);
        AssertSamePose(before, mira);
    });

    [Fact]
    public void Own_poses_are_kept_tried_on_copied_and_deleted() => Run(() =>
    {
        var mira = Begin();
        while (Store.diyposeList.Count > 0) Ask(OperTarget.Pose);
        var hips = After(mira, "handsOnHips");
        EventManager.Post(BMActorActionInfo.saveEvtKey, true, "保存动作");
        Frames(10);
        Assert.Contains("保存动作  已完成！", said);
        var relaxed = After(mira, "relaxed");
        EventManager.Post(BMActorActionInfo.evtKey, true, "自制");
        Tap((2, "动作_0"), (5, "预览"));
        AssertSamePose(hips, mira);
        Switch(5, "预览", false);
        AssertSamePose(relaxed, mira);
        Tap((5, "预览"), (5, "使用"));
        AssertSamePose(hips, mira);
        Tap((5, "复制"));
        Assert.Equal(["动作_0", "动作_1"], rows[2].Select(static b => b.name));
        Tap((2, "动作_1"), (5, "删除"));
        Assert.Single(rows[2]);

        InputCom.Get.UnSelectTargetObject();
        Frames(2);
        EventManager.Post(BMActorActionInfo.saveEvtKey, true, "保存左手");
        Frames(10);
        Assert.Equal("保存左手  失败！", said[^1]);

        static void Ask(OperTarget target)
        {
            Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = SaveTovixPose.Types.OperType.Delete });
            Frames(2);
        }
    });
}
