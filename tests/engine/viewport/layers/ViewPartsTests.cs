using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>The cube, the small picture and the guides over the view; looking through objects.</summary>
public sealed class ViewPartsTests : ViewTest
{
    static CameraAxisCube Cube => LayerCom.Get.layers!.axisCube;

    static void Near(Vector3 wanted, Vector3 got, float within = 0.01f) => Assert.True(Vector3.Distance(wanted, got) <= within, $"wanted {wanted}, got {got}");

    static ArchiveCamera Shot(int number)
    {
        ArchiveCamera? found = null;
        Ring.Get.Execute<ArchiveCamera>(c => { if (c.cameraIndex == number) found = c; });
        return found!;
    }

    [Fact]
    public void A_click_on_the_cube_glides_to_that_side() => Run(() =>
    {
        // From in front, above and to the left: all three sides are seen.
        (ViewTransform.Position, ViewTransform.Rotation) = (OrbitTarget + new Vector3(-3, 3, 4), Maths.Look(new(3, -3, -4), Vector3.UnitY));
        InputCom.Get.UpdateCameraAngleData();
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        var middle = new Vector2(Cube.Node.Centre.X, Cube.Node.Centre.Y);
        Tap(middle + new Vector2(0, Cube.Node.Size.Y * 0.2f));
        var (last, longest) = (ViewTransform.Position, 0f);
        for (var i = 0; i < 90; i++)
        {
            Frames(1);
            longest = Math.Max(longest, Vector3.Distance(last, ViewTransform.Position));
            last = ViewTransform.Position;
        }
        Near(OrbitTarget + Vector3.UnitY * distance, ViewTransform.Position);
        Assert.InRange(longest, 0.01f, distance / 4);   // a glide, not a leap

        // Beside the cube, but in its box, a click turns nothing.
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
    public void The_small_picture_follows_its_camera() => Run(() =>
    {
        LoggedErrors.Expect("未找到对应的相机c_77");
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Open, CameraIndex = 0, Position = new() { X = 150, Y = 90, Z = 120, W = 68 } });
        Frames(3);
        var frame = (RectNode)LayerCom.Get.layers!.miniView.Transform.Parent!;
        Assert.True(frame.Object.ActiveInScene);
        Assert.Equal((new Vector2(150, 90), new Vector2(120, 68)), (frame.Anchored, frame.Size));
        ViewTransform.Position += Vector3.UnitX;
        Frames();
        Near(ViewTransform.Position, LayerCom.Get.cameraMini.Transform.Position);

        // A shot, with its own lens.
        var shot = Shot(1);
        (shot.ViewTransform.Position, shot.cameraNode.Area) = (new(3, 2, 1), 40);
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Camera, CameraIndex = 1, Position = new() { X = -1, Z = 100, W = 60 } });
        Frames(3);
        Near(new(3, 2, 1), LayerCom.Get.cameraMini.Transform.Position);
        Assert.Equal(TovixUtils.ToLerp(40, 1, 179), LayerCom.Get.cameraMini.FieldOfView, 0.01f);
        Assert.Equal((new Vector2(150, 90), new Vector2(100, 60)), (frame.Anchored, frame.Size));

        // One that does not exist changes nothing; closed it keeps its camera for the next time.
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Camera, CameraIndex = 77, Position = new() { X = 5, Z = 50, W = 50 } });
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Close, CameraIndex = -1 });
        Frames(3);
        Assert.False(LayerCom.Get.cameraMini.Object.ActiveInScene);
        Assert.Equal((1, new Vector2(100, 60)), (LayerCom.Get.miniCameraIndex, frame.Size));
    });

    [Fact]
    public void Looking_through_a_lamp_moves_the_lamp() => Run(() =>
    {
        var group = AssetsCom.Get.AddGroup()!.Transform;
        group.Position = new(1, 0, 0);
        var lamp = AssetsCom.Get.AddLight(TXLightType.Spot)!;
        (lamp.Transform.Position, lamp.Transform.Rotation) = (new(0, 2, -3), Quaternion.Identity);
        lamp.Transform.SetParent(group);
        var (place, turn) = (ViewTransform.Position, ViewTransform.Rotation);

        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = lamp.id });
        Frames(2);
        Near(new(0, 2, -3), ViewTransform.Position);
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        Near(ViewTransform.Position, lamp.Transform.Position);
        var aimed = ViewTransform.Forward;
        Assert.True(Maths.Angle(aimed, Vector3.UnitZ) > 3);

        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(place, ViewTransform.Position);
        Assert.True(Maths.Angle(turn, ViewTransform.Rotation) < 0.1f);
        Near(aimed, lamp.Transform.Forward);
        Assert.Equal(group, lamp.Transform.Parent);
        Assert.True(ObjSelectCom.Get.IsSelect(lamp.Transform));
    });
}
