/*
 * Sends the commands that name handles and bones and checks the outcome, either by asking for data
 * back or by reading the rig directly. The commands carry no figure, so a test must select one
 * first. Do sends one operation and then advances frames, so that the assertions after it see the
 * effect, while Read fetches one kind of data. The local Run wraps each test and resets
 * multi-select and the selection even when an assertion fails.
 */
using Google.Protobuf.Collections;
using Tovix.Platform;
using Tovix3;
using Xunit;
using DataType = Tovix3.GetIKFKData.Types.OperType;
using OperType = Tovix3.IKFKOperation.Types.OperType;

namespace Tovix.Tests;

/// <summary>Tests the commands that address handles and bones by name, with no panel open.</summary>
public sealed class OperationTests : FigureTest
{
    static IReadOnlyList<ObjTranInfo> Selected => ObjSelectCom.Get.Selected;

    /// <summary>
    /// An omitted flag goes out as false, so Do(OperType.Show, "ikLeftHand") hides the handle and
    /// only on: true shows it.
    /// </summary>
    static void Do(OperType type, string name = "", bool on = false, int index = 0, float value = 0)
    {
        Send(Method.Ikfkoperation, new IKFKOperation { OperType = type, Ikfkname = name, OptBool = on, Index = index, OptFloat = value });
        Frames();
    }

    static GetIKFKData Read(DataType type) => Ask(Method.GetIkfkdata, new GetIKFKData { OperType = type });
    /// <summary>
    /// Asks again on each access, so two reads around a command can differ.
    /// </summary>
    static RepeatedField<string> Names => Read(DataType.CurrentSelectedIkfknames).IkFkNames;

    static new void Run(Action test) => EngineTest.Run(() =>
    {
        try { test(); }
        finally
        {
            // Resets multi-select before the selection is dropped, and runs after a failed
            // assertion as well, so neither is left over from a failing test.
            Do(OperType.MultiSelect, on: false);
            InputCom.Get.UnSelectTargetObject();
        }
    });

    [Fact]
    public void Listed_names_can_be_selected_and_are_reported_as_selected() => Run(() =>
    {
        Select(AddActor());
        var names = Read(DataType.Ikfknames).IkFkNames;
        // Distinct makes a duplicated name lower the total, so the sum holds only if the 133 names
        // all differ.
        Assert.Equal(30 + 103, names.Distinct().Count());
        Assert.Contains("ikSpine", names);
        // The && binds more tightly than the ||, so this takes the "ik" names that do not end in
        // "Heel", plus two bones. Multi-select is off, so each selection must replace the one
        // before it and leave exactly one name.
        foreach (var name in names.Where(static n => n.StartsWith("ik") && !n.EndsWith("Heel") || n is "fkHead" or "fkLeftHand"))
        {
            Do(OperType.Select, name, on: true);
            Assert.Equal([name], Names);
        }
        Do(OperType.Select, "fkHead");
        Do(OperType.ClearSelect);
        Assert.Empty(Names);
    });

    [Fact]
    public void A_bone_is_highlighted_until_its_figure_is_selected_as_a_whole() => Run(() =>
    {
        var figure = AddActor();
        var bone = Bone(figure, BonePath.LeftArm).Object;
        // Reads the materials anew on each call, because the highlight shows only as a material
        // whose name starts with "SelectBone".
        bool IsHighlighted() => bone.AllBelow<Renderer>(hidden: true).SelectMany(static renderer => renderer.Materials)
            .Any(static material => material.Name.StartsWith("SelectBone", StringComparison.Ordinal));
        Select(figure);
        Do(OperType.Select, "fkLeftArm", on: true);
        Assert.True(IsHighlighted());
        Select(figure);
        Assert.False(IsHighlighted());
    });

    [Fact]
    public void Operations_go_to_the_figure_that_is_selected() => Run(() =>
    {
        var first = AddActor();
        var second = AddActor("tomo", new(1.5f, 0, 0));
        Select(first);
        Do(OperType.Show, "ikLeftHand");
        Select(second);
        Do(OperType.IkmainSwitch);
        // The first figure lost only the left hand, by name. The main switch was sent after the
        // second figure was selected, so it must turn off that figure's right hand and leave the
        // first figure's right hand on.
        Assert.Equal((false, true, false), (first.rig.GetIK(IKtype.LeftHand)!.active,
            first.rig.GetIK(IKtype.RightHand)!.active, second.rig.GetIK(IKtype.RightHand)!.active));
        second.Object.Destroy();
        Frames();
        Do(OperType.Show, "ikRightHand");   // the current figure is gone, so this must be ignored
        Select(first);
        Do(OperType.SetPoseMixWeight, "ikLeftHand", value: 0.99f);
        // The weight must read back as 0 and not as the 0.99 that was sent.
        Assert.Equal(0, Read(DataType.IkposeMixWeight).IkPoseMixWeight.Single(static w => w.IkName == "ikLeftHand").MixWeight);
    });

    [Fact]
    public void A_handle_hidden_by_name_can_be_undone_and_stays_hidden_in_the_file() => Run(() =>
    {
        Select(AddActor());
        Frames(5);
        Do(OperType.Show, "ikLeftHand");
        Frames(5);
        Do(OperType.Show, "fkHead");
        Frames(5);
        // Takes back only the later of the two commands, so the head shows again while the hand
        // stays hidden.
        Undo();
        Assert.Equal((false, true), AreShown());
        Redo();
        Assert.Equal((false, false), AreShown());
        SaveAndReload();
        Assert.Equal((false, false), AreShown());
        Select(All<ArchiveActor>().Single());
        Do(OperType.Show, "fkHead", on: true);
        SaveAndReload();
        Assert.Equal((false, true), AreShown());

        static (bool Hand, bool Head) AreShown()
        {
            // Looks the figure up on every call instead of keeping a reference across a reload.
            var rig = All<ArchiveActor>().Single().rig;
            return (rig.GetIK(IKtype.LeftHand)!.active, rig.fk.GetBoneInfo(BonePath.Head)!.active);
        }
    });

    [Fact]
    public void Sets_are_kept_in_the_first_free_slot() => Run(() =>
    {
        var actor = AddActor();
        Select(actor);
        Do(OperType.SaveSelection);
        // Nothing is selected as a handle yet, so no set may be stored. An ID of -1 marks a free
        // slot.
        Assert.All(Read(DataType.QuickSelect).QuickSelect, static s => Assert.Equal(-1, s.ID));
        Do(OperType.MultiSelect, on: true);
        Do(OperType.Select, "ikSpine", on: true);
        Do(OperType.Select, "ikLeftHand", on: true);
        // There are five slots, so the sixth save finds no room and must change nothing.
        for (var i = 0; i < 6; i++) Do(OperType.SaveDisplay);
        Do(OperType.SaveSelection);
        Do(OperType.DeleteDisplay, index: 2);
        Assert.Equal([0, 1, -1, 3, 4], Read(DataType.QuickDisplay).QuickDisplay.Select(static s => s.ID));
        // Slot 2 was just freed between used ones, so the new set must land there and not at the
        // end.
        Do(OperType.SaveDisplay);
        Assert.Equal(2, Read(DataType.QuickDisplay).QuickDisplay[2].ID);
        Do(OperType.QuickDisplay, index: 0);
        // The set holds only the two selected handles. Hiding it must turn off the spine and leave
        // the right hand alone.
        Assert.Equal((false, true), (actor.rig.GetIK(IKtype.spine)!.active, actor.rig.GetIK(IKtype.RightHand)!.active));
        Do(OperType.DeleteDisplay, index: 0);
        Assert.True(actor.rig.GetIK(IKtype.spine)!.active);   // no button could bring it back
        // Valid indexes run from 0 to 4. These two lie just outside and must neither throw nor
        // damage the selection set in slot 0, which is recalled below.
        foreach (var outside in new[] { -1, 5 })
        {
            Do(OperType.QuickDisplay, index: outside, on: true);
            Do(OperType.DeleteSelection, index: outside);
        }
        Do(OperType.MultiSelect, on: false);
        Do(OperType.QuickSelect, index: 0);
        Frames(10);
        Assert.Equal(["ikSpine", "ikLeftHand"], Names);
    });

    [Fact]
    public void Loading_the_saved_pose_can_be_undone() => Run(() =>
    {
        var actor = AddActor();
        Select(actor);
        PoseByHand(actor);
        var saved = JointRotations(actor);
        Do(OperType.SavePose);
        Play("bowing", actors: actor);
        // This is the pose the animation left. Undo must return here and not to the saved pose.
        var before = JointRotations(actor);
        Do(OperType.LoadPose);
        Frames(2);
        AssertSamePose(saved, actor);
        Undo();
        AssertSamePose(before, actor);
    });

    [Fact]
    public void A_hidden_display_set_stays_hidden_through_saving_and_the_main_switch() => Run(() =>
    {
        Select(AddActor());
        Do(OperType.Select, "ikLeftHand", on: true);
        Do(OperType.SaveDisplay);
        Do(OperType.QuickDisplay, index: 0);
        SaveAndReload();
        AssertOnlyLeftHandIsHidden();
        Select(All<ArchiveActor>().Single());
        // Switching everything off and on again must not show the handles of a set that was hidden
        // by itself.
        Do(OperType.IkmainSwitch);
        Do(OperType.IkmainSwitch, on: true);
        AssertOnlyLeftHandIsHidden();

        static void AssertOnlyLeftHandIsHidden()
        {
            var figure = All<ArchiveActor>().Single();
            Assert.False(figure.quickDisplays[0].IsShow);
            Assert.Equal([IKtype.LeftHand], figure.rig.ikDict.Values.Where(static h => !h.active).Select(static h => h.ikType));
        }
    });
}
