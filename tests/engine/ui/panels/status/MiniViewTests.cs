/*
 * Exercises the small camera window and the panel that controls it, opened by the "小窗" button on
 * the toolbar. The tests drag the picture, choose its camera, reopen it, resize the program and
 * read the picture's anchored position. That position must survive a change of camera and a
 * reopening, yet give way to window edges and menu rows.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class MiniViewTests() : FloatingPanelTest<MiniView>(UIEvent.SHOW_MINI_VIEW)
{
    [Fact]
    public void The_window_moves_the_picture_chooses_its_camera_and_closes_it() => Run(() =>
    {
        var toolbar = Assert.Single(SceneObject.All<LeftPanel>());
        toolbar.SetRestart();
        UiTree.Tap("小窗");
        Settle();
        var picture = LayerCom.Get.miniFrame;
        var before = picture.Anchored;
        // The expected offset equals the drag, so the picture has to follow the pointer one to
        // one.
        DragBy(picture, new(-30, -20));
        Assert.Equal(before + new Vector2(-30, -20), picture.Anchored);

        Click("默认视图");
        Assert.Equal(["默认视图", "时间视图", "摄像机1"], Texts(Panel.Object.Below<DynamicLayout>()));
        Click("摄像机1");
        Assert.Equal(1, LayerCom.Get.miniCameraIndex);
        Assert.Equal(before + new Vector2(-30, -20), picture.Anchored);

        // A drag far beyond the corner must be clamped, leaving both coordinates above zero.
        DragBy(picture, new(-5000, -5000));
        Assert.True(picture.Anchored is { X: > 0, Y: > 0 });
        Click("关闭");
        Assert.False(picture.Object.Active || Panel.isShowing || toolbar.IsMiniViewOpen);
    });

    [Fact]
    public void It_opens_again_where_the_user_has_put_it() => Run(() =>
    {
        Assert.Single(SceneObject.All<LeftPanel>()).SetRestart();
        UiTree.Tap("小窗");
        Settle();
        var picture = LayerCom.Get.miniFrame;
        DragBy(picture, new(5000, 5000));   // over the view cube
        var place = picture.Anchored;
        // The first tap closes the window and the second opens it, so the place has to outlive the
        // closing.
        for (var i = 0; i < 2; i++)
        {
            UiTree.Tap("小窗");
            Settle();
        }
        Assert.Equal(place, picture.Anchored);
        Click("关闭");
    });

    [Fact]
    public void It_stays_clear_of_the_open_rows_when_the_program_is_resized() => Run(() =>
    {
        Assert.Single(SceneObject.All<LeftPanel>()).SetRestart();
        UiTree.Tap("小窗");
        Settle();
        // Opens nested menu rows, which take up space that the picture must then avoid.
        foreach (var caption in new[] { "摄像机", "c_1", "功能" })
        {
            UiTree.Tap(caption);
            Settle();
        }
        var size = Screen.Size;
        var picture = LayerCom.Get.miniFrame;
        try
        {
            foreach (var (width, height) in new[] { (640, 400), (400, 250) })
            {
                // Pushes the picture into the low corner before each resize, so that the smaller
                // window forces it to make way for the rows.
                DragBy(picture, new(-5000, -5000));
                Screen.Resize(width, height);
                Settle();
                Assert.False(NewRuruzAdiView.HasRowOver(new(picture.Anchored, picture.Size)), $"{width} x {height}: {picture.Anchored}");
            }
        }
        finally
        {
            // Later tests share the screen, so its size is restored even after a failure.
            Screen.Resize((int)size.X, (int)size.Y);
            Settle();
        }
    });

    [Fact]
    public void It_moves_out_from_under_a_panel() => Run(() =>
    {
        Assert.Single(SceneObject.All<LeftPanel>()).SetRestart();
        UiTree.Tap("小窗");
        Settle();
        EventManager.Post(UIEvent.SHOW_CONTROL_PANEL, true);
        Settle();
        // This click reaches the small window's own close button only if the control panel does
        // not cover it.
        Click("关闭");
        EventManager.Post(UIEvent.SHOW_CONTROL_PANEL, false);
        Assert.False(Panel.isShowing);
    });
}
