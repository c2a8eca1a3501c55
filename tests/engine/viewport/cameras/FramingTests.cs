using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.UpdateBoxShow.Types;

namespace Tovix.Tests;

public sealed class FramingTests : SceneFileTest
{
    static Transform ViewTransform => LayerCom.Get.mainCamera.Transform;
    static ArchiveCamera Camera(int index) => All<ArchiveCamera>().Single(c => c.cameraIndex == index);

    static void Turn(ShortcutViewType view, int camera = 0, int frames = 34)
    {
        Send(Method.SetCameraShortcutViewType, new SetCameraShortcutViewType { SType = view, TargetIndex = camera });
        Frames(frames);
    }

    static readonly (ShortcutViewType View, Vector3 From)[] views =
    [
        (ShortcutViewType.FrontView, Vector3.UnitZ), (ShortcutViewType.BackView, -Vector3.UnitZ), (ShortcutViewType.TopView, Vector3.UnitY),
        (ShortcutViewType.BottomView, -Vector3.UnitY), (ShortcutViewType.LeftView, -Vector3.UnitX), (ShortcutViewType.RightView, Vector3.UnitX),
    ];

    [Fact]
    public void Every_standard_view_is_reached_from_every_other() => Run(() =>
    {
        var target = CameraCom.Get.targetPos;
        var distance = Vector3.Distance(ViewTransform.Position, target);
        // There and back between any two.
        for (var i = 0; i < views.Length; i++)
        {
            Reach(i);
            for (var j = i + 1; j < views.Length; j++)
            {
                Reach(j);
                Reach(i);
            }
        }

        void Reach(int i)
        {
            var (view, from) = views[i];
            Turn(view, frames: 34);
            Near(target + from * distance, ViewTransform.Position);
            Assert.True(Maths.Angle(ViewTransform.Forward, -from) < 0.1f, $"{view}");
            Near(ViewTransform.Position, Camera(0).Transform.Position);
        }
    });

    [Fact]
    public void The_view_glides_and_the_hand_goes_first() => Run(() =>
    {
        Turn(ShortcutViewType.FrontView);
        var start = ViewTransform.Position;
        Turn(ShortcutViewType.BackView, frames: 1);
        var way = Maths.Angle(start - CameraCom.Get.targetPos, ViewTransform.Position - CameraCom.Get.targetPos);
        Assert.InRange(way, 30, 40);
        Input.Send(new() { Kind = InputKind.Down, Position = new(160, 100) });
        Frames(3);
        var held = ViewTransform.Position;
        Frames(10);
        Assert.Equal(held, ViewTransform.Position);
        Input.Send(new() { Kind = InputKind.Up, Position = new(160, 100) });
        Frames(30);
    });

    [Fact]
    public void A_camera_that_nobody_looks_through_is_turned_at_once() => Run(() =>
    {
        var (view, distance) = (ViewTransform.Position, Vector3.Distance(Camera(1).Transform.Position, Camera(1).tPos));
        Turn(ShortcutViewType.LeftView, camera: 1, frames: 1);
        Near(Camera(1).tPos - Vector3.UnitX * distance, Camera(1).Transform.Position);
        Near(view, ViewTransform.Position);
    });

    [Theory]
    [InlineData(0), InlineData(1)]
    public void A_framed_object_is_seen_whole_and_not_from_afar(int camera) => Run(() =>
    {
        var chair = AddProp("pro/chair", new(12, 0, 5));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair]);
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Select, CName = camera == 0 ? "" : "c_1" });
        Frames(60);
        if (camera == 1) Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Frames();

        var eye = camera == 0 ? LayerCom.Get.cameraDeputy : LayerCom.Get.cameraMain;
        eye.Target ??= LayerCom.Get.cameraDeputy.Target;
        var box = TovixUtils.CalculateBounds(chair.Transform);
        Near(box.Center, CameraCom.Get.targetPos);
        var seen = new[] { box.Min, box.Max, box.Min with { Y = box.Max.Y }, box.Max with { Y = box.Min.Y } }.Select(eye.ToPixel).ToArray();
        Assert.All(seen, p => Assert.True(p.Z > 0 && p.X > 0 && p.Y > 0 && p.X < eye.SizePx.X && p.Y < eye.SizePx.Y, $"{p}"));
        Assert.InRange(seen.Max(static p => p.Y) - seen.Min(static p => p.Y), eye.SizePx.Y * 0.2f, eye.SizePx.Y);
    });

    [Fact]
    public void Cameras_that_look_on_do_not_make_everything_small() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.All });
        Frames(60);
        Near(TovixUtils.CalculateBounds(chair.Transform).Center, CameraCom.Get.targetPos);
        Assert.InRange(Vector3.Distance(ViewTransform.Position, chair.Transform.Position), 1, 8);
    });

    [Fact]
    public void Something_without_a_form_is_framed_by_its_place() => Run(() =>
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.Transform.Position = new(0, 4, 0);
        ObjSelectCom.Get.UpdateBoxSelect(ShowType.SceneObject, "", group.index);
        Frames(60);
        Near(new(0, 4, 0), CameraCom.Get.targetPos);
        Assert.InRange(Vector3.Distance(ViewTransform.Position, new(0, 4, 0)), 0.1f, 2);
    });

    [Fact]
    public void Copies_go_on_in_a_row() => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var selection = ObjSelectCom.Get;
        selection.ClearAndAddSelectEntitys([chair]);
        Copy();
        Near(new(1, 0, 0), Newest.Position);
        Newest.Position = new(1, 0, 2);
        Copy();
        Copy();
        Assert.Equal([0f, 2, 4, 6], All<ArchiveProp>().Select(static p => MathF.Round(p.Transform.Position.Z, 3)));

        selection.ClearOldSelect();   // a tap
        Copy();
        Near(new(1, 0, 6), Newest.Position);

        // Two lights have the same package, but are not the same.
        selection.ClearAndAddSelectEntitys([All<ArchiveLight>().Single()]);
        Copy();
        var second = Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Point));
        second.Transform.Position = new(0, 9, 0);
        selection.ClearAndAddSelectEntitys([second]);
        Copy();
        Near(new(0, 9, 0), selection.GetLastTranInfo()!.transform.Position);

    });

    static Transform Newest => All<ArchiveProp>().Last().Transform;

    static void Copy()
    {
        Send(Method.CopyObject, new CopyObject { OperType = Tovix3.CopyObject.Types.OperType.CopySelf });
        Frames();
    }

    [Fact]
    public void Selected_cameras_and_lights_show_their_reach() => Run(() =>
    {
        // A green line from the shot to its picture's corners, and the light's orange.
        ViewTransform.Position = new(0, 4, 14);
        ViewTransform.LookAt(new(-2, 3, 5));
        Assert.Equal(0, Colours().Green);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([Camera(1)]);
        var green = Colours().Green;
        Camera(1).cameraNode.IsShowRangeSubline = false;
        Assert.InRange(green - Colours().Green, 50, 5000);   // one of the handles' arrows is green too

        foreach (var kind in (TXLightType[])[TXLightType.Point, TXLightType.Spot, TXLightType.Directional])
        {
            var light = Node<ArchiveLight>(AssetsCom.Get.AddLight(kind));
            (light.Transform.Position, light.Transform.Euler) = (new(-2, 3, 5), new(90, 0, 0));
            light.Get<Light>()!.Range = 2;
            SelectWithoutGizmo(light);
            var with = Colours().Orange;
            light.isShowRangeSubline = false;
            Assert.True(with > Colours().Orange + 20, $"{kind}: {with}");
            Ring.Get.RemoveGoEntity(light.index, destroy: true);
        }
    });

    // The handles have the same colours.
    static void SelectWithoutGizmo(ArchiveBase node)
    {
        ObjSelectCom.Get.ClearAndAddSelectEntitys([node]);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    static (int Green, int Orange) Colours()
    {
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);   // its arrows are green too
        Quality.Fixed = Quality.Still;
        LayerCom.Get.cameraDeputy.Redraw();
        Frames();
        var (green, orange) = (0, 0);
        var picture = LayerCom.Get.cameraDeputy.Target!.Read();
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
            {
                var c = picture[x, y];
                if (c.Y > c.X + 0.2f && c.Y > c.Z + 0.2f) green++;
                if (c.X > 0.75f && c.X - c.Z > 0.35f) orange++;
            }
        return (green, orange);
    }
}
