using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>The orientation cube, the mini view, and aligning the view to an object.</summary>
public sealed class ViewPartsTests : ViewTest
{
    static CameraAxisCube Cube => LayerCom.Get.layers!.axisCube;

    static void Near(Vector3 expected, Vector3 actual, float tolerance = 0.01f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"expected {expected}, actual {actual}");

    static ArchiveCamera Shot(int number)
    {
        ArchiveCamera? found = null;
        Ring.Get.Execute<ArchiveCamera>(c => { if (c.cameraIndex == number) found = c; });
        return found!;
    }

    [Fact]
    public void A_click_on_the_cube_turns_the_view_to_that_side() => Run(() =>
    {
        // Look from the front, top and left, so that three sides are visible.
        ViewTransform.Position = OrbitTarget + new Vector3(-3, 3, 4);
        ViewTransform.Rotation = Maths.Look(new(3, -3, -4), Vector3.UnitY);
        InputCom.Get.UpdateCameraAngleData();
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        var middle = new Vector2(Cube.Node.Centre.X, Cube.Node.Centre.Y);
        Tap(middle + new Vector2(0, Cube.Node.Size.Y * 0.2f));
        var last = ViewTransform.Position;
        var longest = 0f;
        for (var i = 0; i < 90; i++)
        {
            Frames(1);
            longest = Math.Max(longest, Vector3.Distance(last, ViewTransform.Position));
            last = ViewTransform.Position;
        }
        Near(OrbitTarget + Vector3.UnitY * distance, ViewTransform.Position);
        Assert.InRange(longest, 0.01f, distance / 4);   // animated, not a jump

        // A click inside the widget but outside the cube does nothing.
        Tap(middle + Cube.Node.Size * 0.48f);
        Frames(30);
        Near(last, ViewTransform.Position);
    });

    [Fact]
    public void The_host_places_the_cube() => Run(() =>
    {
        Send(Method.AxisCubeOperation, new AxisCubeOperation { Position = new() { X = 40, Y = 30 } });
        Frames(3);
        Assert.Equal(new(40, 30), Cube.Node.Anchored);
        var size = Cube.Node.Size;
        Send(Method.AxisCubeOperation, new AxisCubeOperation { Size = new() { Width = 200, Height = 200 } });
        Frames(3);
        Assert.Equal(new(40, 30), Cube.Node.Anchored);
        Assert.Equal(size * 2, Cube.Node.Size);
    });

    [Fact]
    public void The_mini_view_follows_its_camera() => Run(() =>
    {
        LoggedErrors.Expect("未找到对应的相机c_77");
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Open,
            CameraIndex = 0,
            Position = new() { X = 150, Y = 90, Z = 120, W = 68 },
        });
        Frames(3);
        var frame = (RectNode)LayerCom.Get.layers!.miniView.Transform.Parent!;
        Assert.True(frame.Object.ActiveInScene);
        Assert.Equal((new Vector2(150, 90), new Vector2(120, 68)), (frame.Anchored, frame.Size));
        ViewTransform.Position += Vector3.UnitX;
        Frames();
        Near(ViewTransform.Position, LayerCom.Get.cameraMini.Transform.Position);

        // A shot camera is shown with its own field of view.
        var shot = Shot(1);
        shot.ViewTransform.Position = new(3, 2, 1);
        shot.cameraNode.Area = 40;
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Camera,
            CameraIndex = 1,
            Position = new() { X = -1, Z = 100, W = 60 },
        });
        Frames(3);
        Near(new(3, 2, 1), LayerCom.Get.cameraMini.Transform.Position);
        Assert.Equal(TovixUtils.ToLerp(40, 1, 179), LayerCom.Get.cameraMini.FieldOfView, 0.01f);
        Assert.Equal((new Vector2(150, 90), new Vector2(100, 60)), (frame.Anchored, frame.Size));

        // An unknown camera changes nothing, and closing the mini view keeps its camera.
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Camera,
            CameraIndex = 77,
            Position = new() { X = 5, Z = 50, W = 50 },
        });
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Close, CameraIndex = -1 });
        Frames(3);
        Assert.False(LayerCom.Get.cameraMini.Object.ActiveInScene);
        Assert.Equal((1, new Vector2(100, 60)), (LayerCom.Get.miniCameraIndex, frame.Size));
    });

    [Fact]
    public void A_light_follows_the_view_that_is_aligned_to_it() => Run(() =>
    {
        var group = AssetsCom.Get.AddGroup()!.Transform;
        group.Position = new(1, 0, 0);
        var light = AssetsCom.Get.AddLight(TXLightType.Spot)!;
        light.Transform.Position = new(0, 2, -3);
        light.Transform.Rotation = Quaternion.Identity;
        light.Transform.SetParent(group);
        var position = ViewTransform.Position;
        var rotation = ViewTransform.Rotation;

        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = light.id });
        Frames(2);
        Near(new(0, 2, -3), ViewTransform.Position);
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        Near(ViewTransform.Position, light.Transform.Position);
        var aimed = ViewTransform.Forward;
        Assert.True(Maths.Angle(aimed, Vector3.UnitZ) > 3);

        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(position, ViewTransform.Position);
        Assert.True(Maths.Angle(rotation, ViewTransform.Rotation) < 0.1f);
        Near(aimed, light.Transform.Forward);
        Assert.Equal(group, light.Transform.Parent);
        Assert.True(ObjSelectCom.Get.IsSelect(light.Transform));
    });

    [Fact]
    public void A_locked_camera_can_be_looked_through_but_stays_where_it_is() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera());
        Frames(2);
        var camera = ArchiveCom.SelectedNode!;
        camera.SetIsLock(true);
        var place = camera.Transform.LocalToWorld;

        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = camera.index });
        Frames(2);
        Near(place.Translation, ViewTransform.Position);
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        Assert.True(Maths.Angle(camera.Transform.Forward, ViewTransform.Forward) > 3);
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Assert.Equal(place, camera.Transform.LocalToWorld);
    });
}
