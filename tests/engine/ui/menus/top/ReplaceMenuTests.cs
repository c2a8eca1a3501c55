/*
 * Checks the top menu's replace rows for figures, props, cameras and lights. A test creates an
 * object and makes it the selected one, because the replacement acts on the selection, then taps a
 * package or a kind and inspects the archive objects in the scene. Prop replacement finishes
 * later, so those tests wait for the ReplaceObject message or settle before they look.
 */
using RuruzAdi;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class ReplaceMenuTests : MenuTest
{
    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        OpenLibrary();
        Select(AddActor());
        TapAndRecord("替换角色");
        TapAndRecord("已购");
        Select(AddProp("pro/ball"));
        TapAndRecord("替换道具");
        TapAndRecord("已购");
        TapAndRecord("形体");
        // No Select follows, because a newly created camera or light becomes the selection by
        // itself.
        Send(Method.CreateCamera, new CreateCamera());
        Settle();
        TapAndRecord("替换相机");
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        Settle();
        TapAndRecord("替换灯光");
        AssertApproved(nameof(TopReplaceInfo));
    });

    [Fact]
    public void A_prop_is_replaced_in_its_place() => Run(() =>
    {
        OpenLibrary();
        Select(AddProp("pro/ball", new(1, 0, 2)));
        Tap("替换道具", "已购", "家具", "桌子");
        WaitFor(Method.ReplaceObject);
        // Exactly one prop may remain, which also proves that the ball has gone.
        var prop = Assert.Single(All<ArchiveProp>());
        Assert.Equal("table", prop.id);
        Near(new(1, 0, 2), prop.Transform.Position);
        // The rows stay open, so that another package can be tried.
        Settle();
        // Without this, the message of the first replacement would satisfy the next wait at once.
        Received.Clear();
        Tap("落地灯");
        WaitFor(Method.ReplaceObject);
        Assert.Equal("lamp", Assert.Single(All<ArchiveProp>()).id);
    });

    [Fact]
    public void The_package_that_was_chosen_last_replaces_the_object_that_was_selected_then() => Run(() =>
    {
        OpenLibrary();
        var chair = AddProp("pro/chair");
        Select(AddProp("pro/ball"));
        Tap("替换道具", "已购", "家具");
        foreach (var caption in new[] { "桌子", "落地灯" })
        {
            // Posting the button's event directly puts both choices and the change of selection
            // ahead of the next Settle. The ball must become the lamp, the later choice, and the
            // chair must stay although it is selected by then.
            var package = Button(caption).Record;
            package.newEvent!.Post(true, package.eventParms);
        }
        InputCom.Get.SelectTargetObject(chair.Get<VuVOD.GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        Settle();
        Assert.Equal(["chair", "lamp"], All<ArchiveProp>().Select(static prop => prop.id).Order());
        Assert.Equal(chair, ObjSelectCom.Get.ActiveNode);
    });

    [Fact]
    public void Lights_and_cameras_change_their_kind_unless_they_are_locked() => Run(() =>
    {
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        Settle();
        Tap("替换灯光", "聚光");
        var light = Assert.IsType<ArchiveLight>(ObjSelectCom.Get.ActiveNode);
        Assert.Equal(TXLightType.Spot, light.GetLightData().LType);
        // This tap locks the light. The spot light must therefore ignore the request for a point
        // light that follows.
        Tap("解锁");
        Settle();
        Tap("替换灯光", "点光");
        Assert.DoesNotContain(All<ArchiveLight>(), static lamp => lamp.GetLightData().LType == TXLightType.Point);
        Send(Method.CreateCamera, new CreateCamera());
        Settle();
        Tap("替换相机", "目标摄像机");
        Assert.Single(All<ArchiveCamera>(), static camera => camera.isTargetCamera);
    });
}
