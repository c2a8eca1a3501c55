/*
 * Sends simulated touches through TouchManager and checks what they open, select or move. Points
 * in the scene are turned into pixels with the main camera, so the touches land on real objects.
 * Events are collected by listeners that are registered before the first touch.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class TouchManagerTests : EngineTest
{
    static Vector2 PixelOf(Vector3 point) => LayerCom.Get.mainCamera.ToPixel(point).AsVector2();

    /// <summary>
    /// One second without movement opens the panel; 0.2 seconds is too short, and a slide of 40
    /// pixels rules it out despite the full second.
    /// </summary>
    [Theory]
    [InlineData(1, 0, true), InlineData(0.2, 0, false), InlineData(1, 40, false)]
    public void Only_a_resting_finger_opens_the_tools_panel(double seconds, float slidePx, bool opens) => Run(() =>
    {
        var manager = new SceneObject().Add<TouchManager>();
        manager.Init();
        List<(bool, Vector2)> posts = [];
        manager.Listen(UIEvent.SHOW_TOOLS_PANEL, (isShown, pixel) => posts.Add((isShown, pixel)));
        var start = new Vector2(100, 100);
        var end = start + new Vector2(slidePx, 0);
        Ui.Press(start);
        Ui.Move(end);
        Loop.Step(seconds);
        Ui.Release(end);
        // The opening post carries the touched pixel, while the release closes the panel with a
        // zero position.
        Assert.Equal(opens ? [(true, start), (false, Vector2.Zero)] : [], posts);
    });

    [Theory]
    [InlineData("pad", true), InlineData("touch", false), InlineData("home", false)]
    public void A_tap_selects_only_through_an_ordinary_UI_element(string element, bool selects) => Run(() =>
    {
        var box = new SceneObject("box").Add<BoxCollider>().Object;
        // The transparent image covers the whole canvas and takes hits, so it lies between the tap
        // and the box. Only its name differs between the cases.
        Ui.Canvas().New(element).Fill().AddImage(Vector4.Zero, hitTarget: true);
        Frames();
        TouchManager.OnTapPlayer(PixelOf(Vector3.Zero));
        Assert.Equal(selects ? box : null, ModModel.Instance.model);
    });

    [Fact]
    public void A_gizmo_drag_is_announced_and_leaves_the_camera_alone() => Run(() =>
    {
        var lab = Lab.Open("touch");
        List<string> posts = [];
        foreach (var key in (EventKey[])[TOUCH_EVENT.GIZMO_BEGIN, TOUCH_EVENT.GIZMO_DRAG, TOUCH_EVENT.GIZMO_END])
            lab.Listen(key, () => posts.Add(key.Name));
        Frames(2);
        var ball = lab.Object.Below<SphereCollider>()!.Transform;
        var start = ball.Position;
        var view = LayerCom.Get.mainCamera.Transform.Position;
        Ui.Tap(PixelOf(start));
        Frames(30);
        // The drag starts 15 pixels above the ball's centre, on the upward arrow, and goes 30
        // pixels further up.
        var arrow = PixelOf(start) + new Vector2(0, 15);
        Ui.Drag(arrow, arrow + new Vector2(0, 30));
        // Dragging may be announced repeatedly; Distinct keeps the first of each name and so still
        // shows the order.
        Assert.Equal(["GIZMO_BEGIN", "GIZMO_DRAG", "GIZMO_END"], posts.Distinct());
        Assert.True(ball.Position.Y > start.Y + 0.1f);
        Assert.Equal(view, LayerCom.Get.mainCamera.Transform.Position);

        TouchManager.ClearGizmo();
        Assert.Null(ModModel.Instance.gizmo);
        posts.Clear();
        // Starts where the arrow was left by the first drag. With the gizmo cleared, the same spot
        // must announce nothing.
        Ui.Drag(arrow + new Vector2(0, 30), arrow);
        Assert.Empty(posts);
    });
}
