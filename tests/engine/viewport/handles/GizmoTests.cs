using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix.Tests;

/// <summary>One cube with the handles on it, seen from above one corner, and a hand that drags them.</summary>
public sealed class GizmoTests : ViewTest
{

    /// <summary>Pixels for one unit of the handles' sizes.</summary>
    static float Unit => SublinePicture.PixelsPerUnit(LayerCom.Get.mainCamera);

    static ArchiveProp Cube(string name, Vector3 at, Vector3 euler = default)
    {
        var item = new SceneObject(name);
        (item.Transform.Position, item.Transform.Euler) = (at, euler);
        var node = item.Add<ArchiveProp>();
        var form = new SceneObject("form", item.Transform);
        form.Transform.LocalScale = new(0.4f);
        form.Add<MeshRenderer>(static r => (r.Mesh, r.Materials) = (Shapes.Cube(), [new("Lit")]));
        form.Add<BoxCollider>();
        AssetsCom.Get.CreateEntity(item, node, "test/cube", -1);
        return node;
    }

    static void Look(Vector3 from)
    {
        ViewTransform.Position = from;
        ViewTransform.LookAt(Vector3.Zero);
        InputCom.Get.UpdateCameraAngleData();
    }

    static new void Run(Action test) => ViewTest.Run(() =>
    {
        Look(new(2, 2.5f, -4));
        try { test(); }
        finally
        {
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            ModelSublineCom.Get.magnetismType = MagnetismType.None;
            SetSpace(TransformSpace.Global, SublineOptMode.Move, SublineOptMode.Scale);
            SetSpace(TransformSpace.Local, SublineOptMode.Rotate);
            Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = SublineSizeType.Centre });
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.SetIsAdjAxis });
            Frames();
        }
    });

    static void SetSpace(TransformSpace space, params SublineOptMode[] modes)
    {
        foreach (var mode in modes)
            Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Mode = mode, Space = (SetSublineTransformSpace.Types.TransformSpace)space });
        Frames();
    }

    static Transform Take(ArchiveBase node, SublineOptMode mode = SublineOptMode.Move)
    {
        InputCom.Get.SelectTargetObject(node.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        ModelSublineCom.Get.SetOptType(mode, isNotice: false);
        Frames();
        return node.Transform;
    }

    static Vector2 Seen(Vector3 point)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(point);
        return new(pixel.X, pixel.Y);
    }

    static Vector3 Direction(Transform t, Axis axis, TransformSpace space)
    {
        var axes = new AxisInfo();
        axes.Set(t, t.Position, space);
        return axes[axis];
    }

    /// <summary>Somewhere on the handle of a moving or scaling axis, in metres.</summary>
    static Vector3 Grip(Transform t, Axis axis, TransformSpace space = TransformSpace.Global) =>
        t.Position + Direction(t, axis, space) * (0.1f * SublinePicture.DepthMultiplier(LayerCom.Get.mainCamera, t.Position));

    static void Near(Vector3 wanted, Vector3 got, float within = 1e-3f) => Assert.True(Vector3.Distance(wanted, got) <= within, $"wanted {wanted}, got {got}");
    static void Near(Vector2 wanted, Vector2 got, float within = 0.5f) => Assert.True(Vector2.Distance(wanted, got) <= within, $"wanted {wanted}, got {got}");

    [Theory]
    [InlineData(Axis.X, TransformSpace.Global), InlineData(Axis.Y, TransformSpace.Global), InlineData(Axis.Z, TransformSpace.Global)]
    [InlineData(Axis.X, TransformSpace.Local), InlineData(Axis.Z, TransformSpace.Local), InlineData(Axis.Any, TransformSpace.Global)]
    public void What_the_hand_holds_stays_under_it(Axis axis, TransformSpace space) => Run(() =>
    {
        var t = Take(Cube("a", new(0.2f, 0, 0), new(0, 35, 0)));
        SetSpace(space, SublineOptMode.Move);
        var (start, direction) = (t.Position, Direction(t, axis, space));
        var held = Grip(t, axis, space) - t.Position;
        var from = Seen(start + held);
        var way = axis == Axis.Any ? new Vector2(30, 20) : Vector2.Normalize(Seen(start + held + direction * 0.1f) - from) * 40;
        Press(from);
        Move(from + way * 0.02f);
        Near(start, t.Position, 0.02f);     // no leap at the start
        for (var i = 1; i <= 5; i++)
        {
            Move(from + way * i / 5);
            if (i > 1) Near(from + way * i / 5, Seen(t.Position + held));
        }
        var end = t.Position;
        Lift(from + way);
        Frames(3);
        Near(end, t.Position, 1e-5f);       // nor at the end
        if (axis != Axis.Any) Near(Vector3.Zero, Vector3.Cross(end - start, direction));
    });

    [Fact]
    public void The_last_pixels_before_the_release_count_too() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero));
        var from = Seen(t.Position);
        Press(from);
        for (var i = 1; i <= 10; i++) Move(from + new Vector2(3 * i, 0));
        Input.Send(new() { Kind = InputKind.Move, Position = from + new Vector2(35, 0) });
        Lift(from + new Vector2(35, 0));
        Near(from + new Vector2(35, 0), Seen(t.Position));
    });

    [Fact]
    public void Outside_the_window_the_drag_goes_on() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero));
        var beyond = new Vector2(-70, 90);
        Drag(Seen(t.Position), beyond);
        Near(beyond, Seen(t.Position));
        Assert.False(ModelSublineCom.Get.isTransforming);
    });

    [Fact]
    public void A_point_on_a_ring_goes_with_the_pointer() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero, new(0, 20, 0)), SublineOptMode.Rotate);
        var radius = 0.1f * SublinePicture.DepthMultiplier(LayerCom.Get.mainCamera, Vector3.Zero);
        // On the level ring, beside the ball that turns freely.
        var front = Vector3.Normalize(ViewTransform.Position with { Y = 0 }) * radius;
        var (from, to) = (Vector3.Transform(front, Maths.AngleAxis(-70, Vector3.UnitY)), Vector3.Transform(front, Maths.AngleAxis(-30, Vector3.UnitY)));
        Drag(Seen(from), Seen(to));
        Near(new(0, 60, 0), t.Euler, 1.5f);
        // The whole object, and nothing else about it.
        Near(Vector3.Zero, t.Position);
        Near(Vector3.One, t.LocalScale);
    });

    [Theory]
    [InlineData(Axis.X, false), InlineData(Axis.Y, false), InlineData(Axis.Y, true)]
    public void Scaling_pulls_one_side_or_all(Axis axis, bool isUniform) => Run(() =>
    {
        var node = Cube("a", Vector3.Zero);
        node.SetIsUniformScale(isUniform);
        var t = Take(node, SublineOptMode.Scale);
        var grip = Grip(t, axis);
        // The handle begins a fifth of its length away from the pivot.
        var length = 0.1f * SublinePicture.DepthMultiplier(LayerCom.Get.mainCamera, Vector3.Zero);
        Drag(Seen(grip), Seen(grip + Direction(t, axis, TransformSpace.Global) * length));
        var doubled = isUniform ? new(2) : ExtVector3.SetAxisValue(axis, Vector3.One, new(2));
        Near(doubled, t.LocalScale, 0.02f);
    });

    [Fact]
    public void A_key_in_the_middle_of_a_drag_changes_what_is_done_and_nothing_leaps() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero));
        var (from, step) = (Seen(Grip(t, Axis.X)), new Vector2(4, 0));
        Press(from);
        for (var i = 1; i <= 5; i++) Move(from + step * i);
        var place = t.Position;
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.R });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.R });
        Frames();
        Near(place, t.Position, 1e-5f);
        Near(Vector3.One, t.LocalScale, 1e-5f);
        for (var i = 6; i <= 10; i++)
        {
            var before = t.LocalScale.X;
            Move(from + step * i);
            Assert.InRange(Math.Abs(t.LocalScale.X - before), 0.001f, 0.3f);
        }
        Near(place, t.Position, 1e-5f);
        Lift(from + step * 10);
    });

    [Fact]
    public void Behind_a_limit_the_object_waits_for_the_pointer() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero));
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.SetIsLimitMax, CAxis = ChannelAxis.MoveY, OptBool = true });
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.SetLimitMaxValue, CAxis = ChannelAxis.MoveY, OptValue = 0.3f });
        Frames();
        var grip = Grip(t, Axis.Y);
        Press(Seen(grip));
        for (var i = 1; i <= 10; i++) Move(Seen(grip + Vector3.UnitY * 0.1f * i));
        Near(new(0, 0.3f, 0), t.Position);
        for (var i = 9; i >= 2; i--) Move(Seen(grip + Vector3.UnitY * 0.1f * i));
        Near(new(0, 0.2f, 0), t.Position, 0.005f);
        Lift(Seen(grip + Vector3.UnitY * 0.2f));
    });

    [Fact]
    public void Locked_handles_are_held_but_do_not_move_and_the_view_stays() => Run(() =>
    {
        var node = Cube("a", Vector3.Zero);
        var t = Take(node);
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.SetAxisLock, CAxis = ChannelAxis.MoveX, OptBool = true });
        Frames();
        var eye = ViewTransform.Position;
        var from = Seen(Grip(t, Axis.X));
        Drag(from, from + new Vector2(40, 10));
        Near(Vector3.Zero, t.Position);
        from = Seen(Grip(t, Axis.Y));
        Drag(from, from + new Vector2(0, 20));
        Assert.True(t.Position.Y > 0.1f);

        // A mode that the target does not allow.
        var place = t.Position;
        ModelSublineCom.Get.SetTarget(t, [SublineOptMode.Move], updatePos: true);
        Frames();
        Assert.Equal(Axis.None, ModelSublineCom.Get.nearAxis);
        Drag(Seen(place), Seen(place) + new Vector2(30, 0));
        Frames(30);
        Near(place, t.Position);
        Near(eye, ViewTransform.Position);
        ModelSublineCom.Get.SetOptType(SublineOptMode.Scale, isNotice: false);
        Assert.True(ModelSublineCom.Get.interactable);
    });

    [Fact]
    public void The_light_shows_what_a_press_will_take() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero, new(20, 30, 0)));
        foreach (var mode in Enum.GetValues<SublineOptMode>())
        {
            ModelSublineCom.Get.SetOptType(mode, isNotice: false);
            var seen = new HashSet<Axis>();
            for (var x = 100; x <= 220; x += 8)
                for (var y = 40; y <= 160; y += 8)
                {
                    Move(new(x, y));
                    var lit = ModelSublineCom.Get.nearAxis;
                    Assert.Equal(lit != Axis.None, ModelSublineCom.Get.IsSelect(new(x, y, 0)));
                    Assert.Equal(lit, ModelSublineCom.Get.nearAxis);
                    seen.Add(lit);
                }
            Assert.Equal(mode == SublineOptMode.Rotate ? 6 : 5, seen.Count);
        }
        _ = t;
    });

    [Theory]
    [InlineData(1.5f), InlineData(5), InlineData(60)]
    public void The_handles_are_as_large_from_everywhere(float distance) => Run(() =>
    {
        Look(new(0, 0, -distance));
        Take(Cube("a", Vector3.Zero));
        Assert.Equal(Axis.X, At(0.13f));
        Assert.Equal(Axis.None, At(0.155f));
        Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = SublineSizeType.Big });
        Frames();
        Assert.Equal(Axis.X, At(0.155f));
        Assert.Equal(SublineSizeType.Big, Ask(Method.SetSublineSizeType, new SetSublineSizeType()).SType);

        static Axis At(float units)
        {
            Move(Middle + new Vector2(units * Unit, 0));
            return ModelSublineCom.Get.nearAxis;
        }
    });

    [Fact]
    public void A_target_behind_the_camera_has_no_handles() => Run(() =>
    {
        Take(Cube("a", Vector3.Zero));
        ViewTransform.LookAt(ViewTransform.Position * 2);
        Assert.False(ModelSublineCom.Get.IsSelect(new(Middle, 0)));
    });

    [Theory]
    [InlineData(MagnetismType.Grid, Axis.X), InlineData(MagnetismType.Ctrl, Axis.Y), InlineData(MagnetismType.Ctrl, Axis.Any), InlineData(MagnetismType.Grid, Axis.Any)]
    public void Moves_go_from_line_to_line_of_the_grid(MagnetismType type, Axis axis) => Run(() =>
    {
        var start = new Vector3(0.1f, 0.2f, 0.1f);
        var t = Take(Cube("a", start));
        Send(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.SetMagnetismType, OptValue = (int)type + 0.7f });
        Frames();
        var from = Seen(Grip(t, axis));
        Drag(from, from + new Vector2(25, axis == Axis.Y ? 30 : 4));
        var (place, cells) = (t.Position, t.Position / SceneLine._cellSizeX);
        for (var i = 0; i < 3; i++)
            if (axis == Axis.Any || (int)axis - 1 == i) Assert.Equal(MathF.Round(cells[i]), cells[i], 1e-3f);
            else Assert.Equal(start[i], place[i], 1e-5f);
        Assert.NotEqual(start, place);
        if (type == MagnetismType.Grid && axis == Axis.Any) Assert.Equal(0, place.Y);
        Assert.Equal((float)type, Ask(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.GetMagnetismType }).OptValue);
    });

    [Fact]
    public void Moves_snap_to_what_one_points_at() => Run(() =>
    {
        Look(new(0, 0, -5));
        var far = Cube("far", new(0.8f, 0, 1));
        var t = Take(Cube("a", Vector3.Zero));

        // The front of the cube, 20 cm before its middle.
        ModelSublineCom.Get.magnetismType = MagnetismType.Surface;
        Drag(Seen(t.Position), Seen(new(0.85f, 0.05f, 0.8f)));
        Near(new(0.85f, 0.05f, 0.8f), t.Position, 0.02f);

        ModelSublineCom.Get.magnetismType = MagnetismType.Vertex;
        Frames();
        Drag(Seen(t.Position), Seen(new(0.95f, 0.15f, 0.8f)));
        Near(new(1, 0.2f, 0.8f), t.Position);

        // Over empty ground it stays, and does not go back to where an earlier drag ended.
        ModelSublineCom.Get.magnetismType = MagnetismType.Surface;
        t.Position = new(-0.5f, 0, 0);
        Frames();
        Drag(Seen(t.Position), Seen(new(-0.8f, 0.5f, 0)));
        Near(new(-0.5f, 0, 0), t.Position);
        Near(new(0.8f, 0, 1), far.Transform.Position);

        // The mark behind, not the one that is nearer to the object.
        var marks = (Vector3[])[new(0.6f, 0.1f, 3), new(-0.3f, 0, 0)];
        foreach (var mark in marks) AssetsCom.Get.AddLocator()!.Transform.Position = mark;
        Frames();
        ModelSublineCom.Get.magnetismType = MagnetismType.Locator;
        Drag(Seen(t.Position), Seen(marks[0]) + new Vector2(3, 2));
        Near(marks[0], t.Position);

        // Onto a straight path along x; one without a line offers nothing.
        AssetsCom.Get.AddPath();
        var path = AssetsCom.Get.AddPath()!.Get<ArchivePath>()!;
        path.AddPoint(new(-1, 0, 1));
        path.AddPoint(new(1, 0, 1));
        Take(t.Get<ArchiveProp>()!);
        ModelSublineCom.Get.magnetismType = MagnetismType.Line;
        Drag(Seen(t.Position), Seen(new(-0.4f, 0.2f, 1)));
        Near(new(-0.4f, 0, 1), t.Position, 0.03f);
    });

    [Fact]
    public void The_host_hears_of_the_whole_drag() => Run(() =>
    {
        var t = Take(Cube("a", Vector3.Zero));
        var heard = new List<string>();
        Action<Transform> onStart = _ => heard.Add("start");
        Action<Transform?> onEnd = _ => heard.Add("end");
        Action<Transform, Vector3> onStep = (_, by) => heard.Add(by.Length() > 0 ? "step" : "rest");
        ModelSublineCom.Get.onStartOpt += onStart;
        ModelSublineCom.Get.onInOpt += onStep;
        ModelSublineCom.Get.onEndOpt += onEnd;
        Heard.Clear();
        Press(Middle);
        Frames(3);
        Assert.Empty(heard);    // nothing moved yet
        Move(Middle + new Vector2(1, 0));
        Move(Middle + new Vector2(5, 0));
        Frames(2);
        Lift(Middle + new Vector2(5, 0));
        (ModelSublineCom.Get.onStartOpt, ModelSublineCom.Get.onInOpt, ModelSublineCom.Get.onEndOpt) = (ModelSublineCom.Get.onStartOpt - onStart, ModelSublineCom.Get.onInOpt - onStep, ModelSublineCom.Get.onEndOpt - onEnd);
        Assert.Equal("start step end", string.Join(" ", heard));
        Assert.Equal(4, Heard.Count(static c => c.Main == Method.OnTransformChangeBy3D));
        Assert.True(t.Position.Length() > 0);
    });
}
