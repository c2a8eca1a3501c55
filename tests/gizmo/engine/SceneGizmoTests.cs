/*
 * Works the axis tripod that belongs to the scene camera: caps are hovered and tapped, the centre
 * and the label are tapped, and the outcome is read from the camera, the hover state and the
 * window's pixels. Tripod and GizmoCamera are looked up on each use, so they work only inside a
 * running test. Picks start animations, so Settle has to run between an action and the checks that
 * need the final state.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class SceneGizmoTests : BenchTest
{
    static SceneGizmo Tripod => (SceneGizmo)ZarnGizmosEngine.Get!.GetSceneGizmoByCamera(Camera)!;
    static Camera GizmoCamera => Tripod.SceneGizmoCamera.Camera;

    static void Furnished(Workbench bench) => bench.Furnish("");

    /// <summary>A pixel on the wide end of an axis cap.</summary>
    static Vector2 CapPixel(int handleId) =>
        GizmoCamera.ToPixel(Tripod.Caps.Single(cap => cap.HandleId == handleId).Position * 0.85f).AsVector2();

    static Vector4 ColorAt(Vector2 pixel) => Drawing.ReadWindow()[(int)pixel.X, (int)pixel.Y];

    /// <summary>Lets the camera and the fades finish in a few long frames, and checks that nothing is drawn afterwards.</summary>
    static void Settle()
    {
        // This gives animations 1.6 seconds to end. The stage records are cleared afterwards, so
        // the 20 idle frames alone must leave them empty.
        for (var i = 0; i < 16; i++) Loop.Step(0.1);
        Stages.Reset();
        Frames(20);
        Assert.Empty(Stages.All);
        Assert.False(Loop.Busy);
    }

    [Theory]
    [InlineData(2, 1, 0, 0), InlineData(3, 0, 1, 0), InlineData(4, 0, 0, 1)]
    [InlineData(5, -1, 0, 0), InlineData(6, 0, -1, 0), InlineData(7, 0, 0, -1)]
    public void Picking_an_axis_looks_along_it_and_its_cap_gives_way(int handleId, float x, float y, float z) => Run(() =>
    {
        var axis = new Vector3(x, y, z);
        // The sum is 1 or -1, so the camera stands at (4, 4, 4) for positive axes and at (-4, -4,
        // -4) for negative ones. The cap to be picked therefore faces the camera.
        Bench.LookFrom(new Vector3(4, 4, 4) * (x + y + z));
        Settle();
        MoveTo(CapPixel(handleId));
        Frames(2);
        var hovered = ColorAt(Input.Pointer);
        Assert.True(hovered.X > 2 * hovered.Z && hovered.Y > 2 * hovered.Z, $"{hovered} is not yellow");
        Tap(Input.Pointer);
        Settle();
        // The camera ends up on the side of the picked cap: for (1, 0, 0) it looks along (-1, 0,
        // 0).
        Assert.InRange(Maths.Angle(-axis, Camera.Transform.Forward), 0, 0.01f);

        // The picked cap now lies in line with the centre and must not catch the pointer, so the
        // middle cap is hovered. Turning the view away again makes the axis cap hoverable once
        // more.
        MoveTo(GizmoCamera.PixelRect.Center);
        Assert.Equal(GizmoHandleId.SceneGizmoMidCap, Tripod.Gizmo.HoverHandleId);
        Bench.LookFrom(new Vector3(4, 4, 4) * (x + y + z));
        Settle();
        MoveTo(CapPixel(handleId));
        Assert.Equal(handleId, Tripod.Gizmo.HoverHandleId);
    }, Furnished);

    [Fact]
    public void The_centre_and_the_label_switch_the_projection_and_the_label_follows() => Run(() =>
    {
        // Assert.Single makes this fail while two labels are shown, so it may be called only after
        // the fade has ended.
        Texture? Label() => Assert.Single(SceneObject.All<Image>(), static image => image.IsOn).Texture;
        Bench.LookFrom(new(0, 0, -9));
        Settle();
        Assert.Same(TexturePool.Get.CamPerspMode, Label());
        Tap(GizmoCamera.PixelRect.Center);
        // Right after the tap the old and the new label are both on, as one fades into the other.
        Assert.Equal(2, SceneObject.All<Image>().Count(static image => image.IsOn));
        Settle();
        Assert.True(Camera.Orthographic && GizmoCamera.Orthographic);
        Assert.Same(TexturePool.Get.CamOrthoMode, Label());

        Tap(SceneObject.All<Image>()[0].Node.Centre.AsVector2());
        Settle();
        Assert.False(Camera.Orthographic);
    }, Furnished);

    [Fact]
    public void A_camera_gets_one_scene_gizmo_which_is_drawn_only_by_its_own_camera() => Run(() =>
    {
        // The grid is hidden so that its lines cannot colour the pixels read below.
        ZarnSceneGrid.Get!.Settings.IsVisible = false;
        Tripod.LookAndFeel.ScreenSize = 60;
        Tripod.LookAndFeel.ScreenOffset = Vector2.Zero;
        Tripod.LookAndFeel.ScreenCorner = SceneGizmoScreenCorner.TopLeft;
        Frames(2);
        // The rectangle counts from the bottom, so y = 140 plus a height of 60 reaches the top of
        // a picture 200 pixels high.
        Assert.Equal(new(0, 140, 60, 60), GizmoCamera.PixelRect);
        var cap = ColorAt(CapPixel(GizmoHandleId.SceneGizmoPositiveYAxis));
        Assert.True(cap.Y > 2 * cap.Z, $"{cap} is not green");
        // The tripod sits at the origin too, so a low red value there shows that the scene camera
        // does not draw it.
        Assert.InRange(ColorAt(PixelOf(Vector3.Zero)).X, 0, 0.3f);

        var engine = ZarnGizmosEngine.Get!;
        engine.AddRenderCamera(GizmoCamera);
        engine.RemoveGizmo(Tripod.Gizmo);
        // Once the gizmo has been removed its camera is no render camera, and asking for another
        // scene gizmo for the same scene camera gives null.
        Assert.False(engine.IsRenderCamera(GizmoCamera));
        Assert.Null(engine.CreateSceneGizmo(Camera));
    }, Furnished);
}
