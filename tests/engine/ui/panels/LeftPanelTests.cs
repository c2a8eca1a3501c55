/*
 * Checks that the left toolbar tolerates unknown modes and keeps its open view list in step with
 * the cameras in the scene. Changes are sent as messages and settled before the state or the
 * captions are read.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LeftPanelTests : MenuTest
{
    /// <summary>
    /// Read afresh at each use, whereas a local such as before keeps the earlier captions for
    /// comparison.
    /// </summary>
    static string[] ListedViews => Captions(Assert.Single(SceneObject.All<LeftPanel>()).Object.Below<ButtonGroup>());

    [Fact]
    public void Modes_that_do_not_exist_are_ignored() => Run(() =>
    {
        // An enum can hold 99 although no member has that value, so each message carries an
        // undefined mode.
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = (SetBoneShowMode.Types.BoneShowMode)99 });
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = (SetSelectionMode.Types.SelectionMode)99 });
        Send(Method.SetSublineOptMode, new SetSublineOptMode { Mode = (SublineOptMode)99 });
        Settle();
        Assert.Equal(ShowBoneType.BLEND, OptModelIkCom.Get.curShowBoneType);
        Assert.Equal(SetSelectionMode.Types.SelectionMode.Single, ObjSelectCom.Get.selectMode);
        // The starting mode is not assumed here, just that 99 was not taken over.
        Assert.True(Enum.IsDefined(ModelSublineCom.Get.transformType));
    });

    [Fact]
    public void The_open_view_list_follows_added_and_deleted_cameras() => Run(() =>
    {
        UiTree.Tap("视图");
        Settle();
        var before = ListedViews;
        Assert.Contains("默认视图", before);

        Send(Method.CreateCamera, new CreateCamera());
        Settle();
        var camera = All<ArchiveCamera>().Last();
        Deselect();
        Assert.Equal([.. before, $"摄像机{camera.cameraIndex}"], ListedViews);

        Select(camera);
        // DelObject names no target and acts on the selection, so the camera has to be selected
        // first.
        Send(Method.DelObject, new DelObject());
        Settle();
        Assert.Equal(before, ListedViews);
        UiTree.Tap("视图");
        Settle();
    });
}
