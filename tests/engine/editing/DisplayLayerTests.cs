/*
 * Checks that display layers control the visibility, locking and materials of their members, and
 * that membership survives copying and reloading. Do sends a layer command and steps frames;
 * commands on members act on the current selection, so what was selected last matters. CreateLayer
 * builds on Do and hands back the id that later commands need.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;
using OperType = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix.Tests;

public sealed class DisplayLayerTests : FigureTest
{
    static void Do(OperType operation, int layer = 0, bool isOn = false)
    {
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = operation, LayerID = layer, IsOn = isOn });
        Frames();
    }

    /// <summary>
    /// Passing a member changes the selection, while an empty layer leaves it as it was. The id is
    /// read from the last entry, which relies on new layers being appended.
    /// </summary>
    static int CreateLayer(ArchiveBase? member = null)
    {
        if (member != null) Select(member);
        Do(member == null ? OperType.CreateEmpty : OperType.CreateSelected);
        return DisplayLayerCom.Get.GetData()[^1].LayerID;
    }

    static bool IsPickable(ArchiveBase node) => node.Object.Below<Collider>(hidden: true)!.Enabled;
    static string[] MaterialsOf(ArchiveBase node) => [.. node.Object.Below<Renderer>(hidden: true)!.Materials.Select(static m => m.Name)];

    [Fact]
    public void Layer_ids_are_never_reused() => Run(() =>
    {
        var first = CreateLayer();
        Do(OperType.Delete, CreateLayer());
        CreateLayer();
        var reply = Ask(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = OperType.GetData });
        // The deleted layer had the id first + 1, so the layer created after it must get first +
        // 2.
        Assert.Equal([first, first + 2], reply.Infos.Select(static layer => layer.LayerID));
    });

    [Fact]
    public void A_member_follows_its_layer_until_it_leaves() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        // The outline material is left out here, but the later comparison does not filter, so it
        // also requires the outline to be gone by then.
        string[] own = [.. MaterialsOf(ball).Where(static name => name != "OutlineMat")];
        var layer = CreateLayer(ball);
        Do(OperType.Show, layer, false);
        Do(OperType.Lock, layer, true);
        Do(OperType.ChangeBorderType, layer, true);
        // The ball is still selected from CreateLayer. Switching it on by hand must not override
        // its hidden layer.
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.SetActive, OptBool = true });
        Frames();
        Assert.False(ball.Object.Active);

        Do(OperType.Show, layer, true);
        Assert.True(ball.Object.Active);
        Assert.False(IsPickable(ball));
        Assert.Equal("tovix3_Normal", MaterialsOf(ball)[0]);

        // The new layer is created empty, so the ball stays selected and moves over. Lock and
        // replaced material belong to the old layer and must be lifted.
        Do(OperType.AddSelected, CreateLayer());
        Assert.True(IsPickable(ball));
        Assert.Equal(own, MaterialsOf(ball));

        Do(OperType.RemoveSelected, int.MaxValue);   // there is no such layer
        Assert.True(DisplayLayerCom.Get.IsInDisplayLayer(ObjSelectCom.Get.Selected[0]));
        // The ball has since moved to another layer, yet naming this existing one still takes it
        // out of its layer.
        Do(OperType.RemoveSelected, layer);
        Assert.False(DisplayLayerCom.Get.IsInDisplayLayer(ObjSelectCom.Get.Selected[0]));
    });

    [Fact]
    public void Choosing_a_layer_selects_the_members_that_still_exist() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        var chair = AddProp("pro/chair");
        var layer = CreateLayer(ball);
        Select(chair);
        Do(OperType.AddSelected, layer);
        // The chair is the current selection, so it is deleted while still a member. Choosing the
        // layer must skip it and select only the ball.
        Send(Method.DelObject);
        Do(OperType.ChooseSelected, layer);
        Assert.Same(ball, Assert.Single(ObjSelectCom.Get.Selected).archiveBase);
        Do(OperType.ChooseSelected, 0);
        Assert.Empty(ObjSelectCom.Get.Selected);
    });

    [Fact]
    public void Layers_of_nodes_handles_and_bones_survive_copying_and_saving() => Run(() =>
    {
        var mira = AddActor();
        var ball = AddProp("pro/ball");
        var layer = CreateLayer(ball);
        ObjSelectCom.Get.ClearAndAddSelectEntity(Bone(mira, BonePath.LeftHand), ObjType.FK, startOpt: false);
        ObjSelectCom.Get.AddSelect(mira.rig.ikDict[IKtype.LeftFoot].Transform, ObjType.IK);
        Do(OperType.AddSelected, layer);
        Do(OperType.Lock, layer, true);
        Do(OperType.Show, layer, false);
        // The copy is made while its source is in the layer and must be restricted with it, so two
        // hidden props are expected after the reload.
        AssetsCom.Get.CopyAsset(ball);

        SaveAndReload();
        mira = All<ArchiveActor>().Single();
        AssertState(isRestricted: true);
        // The id from before the save must still name the layer, and deleting it has to release
        // the props, the bone and the foot handle.
        Do(OperType.Delete, layer);
        AssertState(isRestricted: false);

        void AssertState(bool isRestricted)
        {
            Assert.Equal([!isRestricted, !isRestricted], All<ArchiveProp>().Select(static prop => prop.Object.Active));
            Assert.Equal(isRestricted, Bone(mira, BonePath.LeftHand).Get<FKBone>()!.lockInDisplayer);
            Assert.Equal(!isRestricted, mira.rig.ikDict[IKtype.LeftFoot].activeInDisplayer);
        }
    });
}
