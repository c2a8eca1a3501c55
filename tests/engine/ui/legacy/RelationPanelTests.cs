/*
 * Exercises the panels that tie one object to another: attaching a prop to an actor's bones,
 * constraining it to a source, and picking a target from a list. Each test adds actors and props,
 * selects one, shows a panel and taps its captions, with choices made in the PickView that the
 * panel opens. Results are read from the engine's own state or from the commands that Commands
 * collects, so that collection has to begin before the taps it should record.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class RelationPanelTests : LegacyViewTest
{
    /// <summary>
    /// Looked up anew on each use, because a pick may replace the view. It fails when none or more
    /// than one is open.
    /// </summary>
    static PickView Picker => Assert.Single(SceneObject.All<PickView>());

    /// <summary>
    /// The order matters: the new entry opens the picker, the actor is chosen first, and only then
    /// are its bones offered.
    /// </summary>
    static void Attach(AdsorbPanel panel, ArchiveActor actor, BonePath bone)
    {
        Tap(panel, "新建");
        Tap(Picker, Menu.NodeLabel(actor.Object.Name));
        Tap(Picker, bone.ToString());
    }

    /// <summary>
    /// All four events go out in one call and the panel settles only afterwards, so the second
    /// click arrives before the result of the first has been shown.
    /// </summary>
    static void TapTwiceInOneFrame(Control button)
    {
        var down = new InputEvent { Kind = InputKind.Down, Position = button.Node.Middle() };
        var up = down with { Kind = InputKind.Up };
        Ui.Send(down, up, down, up);
        Settle();
    }

    [Fact]
    public void The_adsorb_panel_attaches_cycles_and_removes_by_the_numbers_of_the_engine() => Run(() =>
    {
        var actor = AddActor();
        // Another prop takes the first number, so the panel could not guess the following ones.
        var other = new SetAdsorbNode { PropIndex = AddProp("pro/chair").index, Info = new() { ActorIndex = actor.index } };
        Send(Method.SetAdsorbNode, other);
        var ball = AddProp("pro/ball");
        Select(ball);
        var panel = Show<AdsorbPanel>();
        // Switching with nothing attached yet must do no harm.
        Tap(panel, "切换");
        foreach (var bone in (BonePath[])[BonePath.Hips, BonePath.Spine, BonePath.Neck]) Attach(panel, actor, bone);
        // The attachment added last is the active one, so the ball hangs on the neck after hips,
        // spine and neck.
        Assert.Equal(Bone(actor, BonePath.Neck), ball.Transform.Parent);
        Assert.Contains("pos:(0.00,0.00,0.00)", Texts(panel));

        // From the last entry the switch wraps round to the first.
        Tap(panel, "切换");
        Assert.Equal(Bone(actor, BonePath.Hips), ball.Transform.Parent);
        // The index counts from zero, so this removes the spine and leaves hips and neck in their
        // order. The next switch therefore goes from hips straight to neck.
        Tap(panel, "移除", nth: 1);
        Assert.Equal(["Hips", "Neck"], AdsorbCom.Get.GetAdsorb(ball.index)!.Infos.Select(static info => info.BoneInfo.Path));
        Tap(panel, "切换");
        Assert.Equal(Bone(actor, BonePath.Neck), ball.Transform.Parent);
        // With two entries, two switches lead from neck to hips and back. If the second click
        // still worked from the old state, the ball would end on the hips.
        TapTwiceInOneFrame(Controls<Control>(panel, "切换")[0]);
        Assert.Equal(Bone(actor, BonePath.Neck), ball.Transform.Parent);

        Tap(panel, "全部删除");
        Assert.Null(AdsorbCom.Get.GetAdsorb(ball.index));
        Assert.Empty(Controls<PushButton>(panel, "移除"));
        // Deleting all entries concerns the ball alone; the attachment of the chair stays.
        Assert.NotNull(AdsorbCom.Get.GetAdsorb(other.PropIndex));
    });

    [Fact]
    public void Without_a_selection_the_adsorb_panel_lists_nothing_until_it_adds_to_the_last_object() => Run(() =>
    {
        var actor = AddActor();
        var ball = AddProp("pro/ball");
        Select(ball);
        var panel = Show<AdsorbPanel>();
        Attach(panel, actor, BonePath.Hips);
        Assert.Single(Controls<PushButton>(panel, "移除"));
        panel.OnHide();
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        Settle();
        panel.OnShow();
        Settle();
        Assert.Empty(Controls<PushButton>(panel, "移除"));
        Attach(panel, actor, BonePath.Neck);
        // Two rows appear, the earlier hips and the new neck, which shows that the addition went
        // to the ball although nothing is selected.
        Assert.Equal(2, Controls<PushButton>(panel, "移除").Length);
    });

    [Fact]
    public void Without_an_object_the_panels_send_nothing() => Run(() =>
    {
        var adsorbs = Commands<SetAdsorbNode>(Method.SetAdsorbNode);
        var constraints = Commands<SetConstraintInfo>(Method.SetConstraintInfo);
        // The handlers are called directly, so the check does not depend on which buttons are
        // present without an object.
        Show<AdsorbPanel>().OnDeleteBtnClick();
        Show<ConstraintPanel>().SaveConstraint();
        Settle();
        Assert.Equal((0, 0), (adsorbs.Count, constraints.Count));
    });

    [Fact]
    public void The_constraint_panel_sends_the_whole_set_after_every_change() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        var ball = AddProp("pro/ball");
        Select(ball);
        var panel = Show<ConstraintPanel>();
        var sent = Commands<SetConstraintInfo>(Method.SetConstraintInfo);
        Tap(panel, "移动约束");
        Tap(panel, "添加", nth: 1);
        Tap(Picker, "chair");
        SliderOf(panel, "chair")!.Value = 40;
        Settle();
        var source = new ConstraintSlider { CstIndex = chair.index, CstName = chair.Object.Name, Value = 40 };
        ConstraintNode move = new() { CstType = ConstraintType.CstPos, IsOn = true };
        ConstraintNode rotate = new() { CstType = ConstraintType.CstRot, Sliders = { source } };
        // The three messages come from the toggle, the picked source and the slider; opening the
        // picker sends none. The second still holds the starting value 100 after the slider has
        // moved to 40, so sent messages are not altered by later edits.
        Assert.Equal(3, sent.Count);
        Assert.Equal(100, sent[1].Info.Nodes[0].Sliders[0].Value);
        // The rotation node comes before the position node, although the position was switched on
        // first.
        Assert.Equal(new ConstraintInfo { TargetIndex = ball.index, Nodes = { rotate, move } }, sent[2].Info);

        Tap(panel, "清空", nth: 1);
        // Clearing the rotation's sources drops its node from the set, while the position node
        // stays because it is on.
        Assert.Equal([move], sent[^1].Info.Nodes);
        Assert.Null(SliderOf(panel, "chair"));
    });

    [Fact]
    public void The_object_picker_leaves_one_node_out_and_its_background_cancels() => Run(() =>
    {
        var actor = AddActor();
        var chair = AddProp("pro/chair");
        var ball = AddProp("pro/ball");
        var view = SelectTransformView.SetShow(static _ => Assert.Fail("Nothing was picked"), exclude: chair.index);
        Frames(2);
        // The index is the last word of an entry's text, so splitting at spaces isolates it. The
        // chair is missing and the other two keep their order.
        Assert.Equal([$"index:{actor.index}", $"index:{ball.index}"],
            Texts(view).Where(static text => text.Contains("index:")).Select(static text => text.Split(' ')[^1]));
        // A point near the corner hits the background. The callback fails the test if this counts
        // as a pick.
        Ui.Tap(new(5, 5));
        Settle();
        Assert.False(view.isShowing);
    });
}
