using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LeftPanelTests : MenuTest
{
    static string[] ListedViews => Captions(Assert.Single(SceneObject.All<LeftPanel>()).Object.Below<ButtonGroup>());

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
        Send(Method.DelObject, new DelObject());
        Settle();
        Assert.Equal(before, ListedViews);
        UiTree.Tap("视图");
        Settle();
    });
}
