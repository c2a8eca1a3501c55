/*
 * Checks the restart rows of the top menu and what a restart leaves behind. Choosing a page size,
 * posting a key or calling the developer restart reloads the scene, so the tests wait for
 * LoadTovixSceneFinished before they expect it to be empty. The chosen size and the prepared
 * painting message are static state on Tovix3TestCom, which is why some tests compare with the
 * size found at their start.
 */
using RuruzAdi;
using Tovix3;
using Tovix3.Painting;
using Xunit;

namespace Tovix.Tests;

public sealed class RestartMenuTests : MenuTest
{
    [Fact]
    public void The_size_rows_are_as_approved() => Run(() =>
    {
        TapAndRecord("新建重启", "互动插画");
        // A second tap on an open branch closes its row.
        Tap("互动插画");
        Assert.Null(TopRow(2));
        Tap("新建重启");
        AssertApproved(nameof(TopMenuRestartInfo));
    });

    [Theory]
    [InlineData("互动插画_竖屏_A4", 2480, 3508)]
    [InlineData("互动插画_横屏_4K", 4090, 2160)]
    public void A_size_empties_the_scene_and_prepares_a_page_of_that_shape(string button, int width, int height) => Run(() =>
    {
        AddActor();
        Tap("新建重启", "互动插画", button);
        WaitFor(Method.LoadTovixSceneFinished);
        Assert.Empty(All<ArchiveActor>());
        Assert.Null(TopRow(1));
        Assert.Equal((width, height), Tovix3TestCom.ChosenPageSizePx);
        var page = Tovix3TestCom.rstOpenPaintingMsg!.PageSize;
        // The page is not compared in pixels, only by shape: 2480 / 3508 is about 0.707 and 4090 /
        // 2160 about 1.894.
        Assert.Equal((float)width / height, page.Width / page.Height, 0.001f);
    });

    [Fact]
    public void The_harness_opens_the_prepared_page_once_and_then_its_samples() => Run(() =>
    {
        var harness = StartHarness();
        while (!harness.isDataLoaded) Frames();
        // The prepared 1000 by 3000 page has the ratio 1/3 and is used by the first opening. The
        // second must differ from it by more than 0.1, which shows that the page was consumed.
        Tovix3TestCom.SetOpenPaintingMsgByRestart(1000, 3000);
        Assert.Equal(1 / 3f, OpenedShape(), 0.001f);
        Assert.NotEqual(1 / 3f, OpenedShape(), 0.1f);

        float OpenedShape()
        {
            harness.SendOpenPainting3(harness.fileKey);
            Frames(2);
            var page = PaintingCom.Get.tempPaintingMsg!.PageSize;
            return page.Width / page.Height;
        }
    });

    [Fact]
    public void A_project_of_another_kind_has_no_page() => Run(() =>
    {
        AddActor();
        var size = Tovix3TestCom.ChosenPageSizePx;
        // A key of this kind still empties the scene but must leave the chosen page size alone.
        TopMenuRestartInfo.evtKey.Post(true, "互动动画_竖屏_A4");
        WaitFor(Method.LoadTovixSceneFinished);
        Assert.Empty(All<ArchiveActor>());
        Assert.Equal(size, Tovix3TestCom.ChosenPageSizePx);
    });

    [Fact]
    public void The_developer_restart_empties_the_scene_and_keeps_the_chosen_page_size() => Run(() =>
    {
        AddActor();
        var size = Tovix3TestCom.ChosenPageSizePx;
        Tap("新建重启");
        Tovix3TestCom.OnRestart();
        WaitFor(Method.LoadTovixSceneFinished);
        Assert.Empty(All<ArchiveActor>());
        Assert.Null(TopRow(1));
        Assert.Equal(size, Tovix3TestCom.ChosenPageSizePx);
    });

    [Fact]
    public void The_scene_stays_until_the_host_agrees_to_discard_it() => Run(() =>
    {
        var actor = AddActor();
        var original = TopMenuRestartInfo.ConfirmDiscard;
        Action? discard = null;
        TopMenuRestartInfo.ConfirmDiscard = (_, action) => discard = action;
        Tap("新建重启", "互动插画", "互动插画_竖屏_A4");
        TopMenuRestartInfo.ConfirmDiscard = original;
        Assert.Equal([actor], All<ArchiveActor>());
        // This throws if the menu never asked for confirmation.
        discard!();
        WaitFor(Method.LoadTovixSceneFinished);
        Assert.Empty(All<ArchiveActor>());
    });
}
