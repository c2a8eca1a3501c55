/*
 * Drags the move, rotate and scale handles with simulated pointer and key input, then checks the
 * target's transform, the axis under the pointer or the raised events. A test hands its body to
 * Run, which places the camera first and resets the gizmo's settings afterwards, since the
 * components reached through Get are shared between tests. A typical body creates a target with
 * Cube, selects it with AttachGizmo, converts world points to pixels with HandlePoint and ToPixel,
 * and passes them to the inherited Press, Move, Lift and Drag.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix.Tests;

/// <summary>Drags of the gizmo on a cube, seen diagonally from above.</summary>
public sealed class GizmoTests : ViewTest
{

    /// <summary>Pixels per unit of <see cref="SublineSize"/>.</summary>
    static float PixelsPerUnit => SublinePicture.PixelsPerUnit(LayerCom.Get.mainCamera);

    static ArchiveProp Cube(string name, Vector3 at, Vector3 euler = default)
    {
        var item = new SceneObject(name);
        item.Transform.Position = at;
        item.Transform.Euler = euler;
        var node = item.Add<ArchiveProp>();
        var shape = new SceneObject("form", item.Transform);
        // The visible cube is a child scaled to 0.4, so the node that the gizmo changes keeps a
        // scale of 1, and the faces lie 0.2 from its centre.
        shape.Transform.LocalScale = new(0.4f);
        shape.Add<MeshRenderer>(static renderer =>
        {
            renderer.Mesh = Shapes.Cube();
            renderer.Materials = [new("Lit")];
        });
        shape.Add<BoxCollider>();
        AssetsCom.Get.CreateEntity(item, node, "test/cube", -1);
        return node;
    }

    static void PlaceCamera(Vector3 from)
    {
        ViewTransform.Position = from;
        ViewTransform.LookAt(Vector3.Zero);
        InputCom.Get.UpdateCameraAngleData();
    }

    /// <summary>
    /// Hides the base method, so that a test here gets the camera and the reset without asking for
    /// them; the body still runs inside ViewTest.Run.
    /// </summary>
    static new void Run(Action test) => ViewTest.Run(() =>
    {
        PlaceCamera(new(2, 2.5f, -4));
        // The reset is in a finally block because a failed assertion throws, and the next test
        // would otherwise start with this one's mode, snapping and spaces.
        try { test(); }
        finally
        {
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            ModelSublineCom.Get.magnetismType = MagnetismType.None;
            // Tests that do not call SetSpace rely on these: world axes for moving and scaling,
            // the target's own axes for rotating.
            SetSpace(TransformSpace.Global, SublineOptMode.Move, SublineOptMode.Scale);
            SetSpace(TransformSpace.Local, SublineOptMode.Rotate);
            Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = SublineSizeType.Centre });
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.SetIsAdjAxis });
            Frames();
        }
    });

    static void SetSpace(TransformSpace space, params SublineOptMode[] modes)
    {
        // One message sets the space of one mode. The cast goes by number, so both enums must give
        // a space the same value.
        foreach (var mode in modes)
            Send(Method.SetSublineTransformSpace,
                new SetSublineTransformSpace { Mode = mode, Space = (SetSublineTransformSpace.Types.TransformSpace)space });
        Frames();
    }

    static Transform AttachGizmo(ArchiveBase node, SublineOptMode mode = SublineOptMode.Move)
    {
        // Selects first and sets the mode afterwards. The frame lets the gizmo take both over
        // before a caller aims at a handle.
        InputCom.Get.SelectTargetObject(node.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        ModelSublineCom.Get.SetOptType(mode, isNotice: false);
        Frames();
        return node.Transform;
    }

    static Vector2 ToPixel(Vector3 point)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(point);
        return new(pixel.X, pixel.Y);
    }

    static Vector3 Direction(Transform t, Axis axis, TransformSpace space)
    {
        // The picture of the gizmo is built from an AxisInfo too, so the tests aim along the
        // directions that are shown. For a turned target, Local gives its turned X axis and Global
        // the world's.
        var axes = new AxisInfo();
        axes.Set(t, t.Position, space);
        return axes[axis];
    }

    /// <summary>A world position on the move or scale handle of an axis.</summary>
    static Vector3 HandlePoint(Transform t, Axis axis, TransformSpace space = TransformSpace.Global) =>
        t.Position + Direction(t, axis, space) * (0.1f * SublinePicture.GetDistanceMultiplier(LayerCom.Get.mainCamera, t.Position));

    [Theory, InlineData(5), InlineData(36.6f), InlineData(110)]
    public void The_handles_have_the_same_size_at_every_field_of_view(float fieldOfView) => Run(() =>
    {
        PlaceCamera(new(0, 0, -4));
        LayerCom.Get.mainCamera.FieldOfView = fieldOfView;
        AttachGizmo(Cube("a", Vector3.Zero));
        // The handle's reach must end between 38 and 48 pixels at each field of view; the pixel
        // values do not depend on the parameter.
        Assert.Equal(Axis.X, Under(30));
        Assert.Equal(Axis.X, Under(38));
        Assert.Equal(Axis.None, Under(48));

        static Axis Under(float pixelsToTheRight)
        {
            Move(Middle + new Vector2(pixelsToTheRight, 0));
            return ModelSublineCom.Get.nearAxis;
        }
    });

    [Fact]
    public void Of_several_tool_keys_in_one_frame_the_last_one_counts() => Run(() =>
    {
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.R });
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.W });
        Frames();
        Assert.Equal(SublineOptMode.Move, ModelSublineCom.Get.transformType);
    });

    [Theory]
    [InlineData(Axis.X, TransformSpace.Global), InlineData(Axis.Y, TransformSpace.Global), InlineData(Axis.Z, TransformSpace.Global)]
    [InlineData(Axis.X, TransformSpace.Local), InlineData(Axis.Z, TransformSpace.Local), InlineData(Axis.Any, TransformSpace.Global)]
    public void The_dragged_handle_stays_under_the_pointer(Axis axis, TransformSpace space) => Run(() =>
    {
        var t = AttachGizmo(Cube("a", new(0.2f, 0, 0), new(0, 35, 0)));
        SetSpace(space, SublineOptMode.Move);
        var start = t.Position;
        var direction = Direction(t, axis, space);
        // Measured once, before the press. Moving does not turn the target, so the grabbed point
        // must keep this offset from it throughout the drag.
        var handleOffset = HandlePoint(t, axis, space) - t.Position;
        var from = ToPixel(start + handleOffset);
        // An axis drag covers 40 pixels along the axis as it appears on screen; two projected
        // points 0.1 apart give that direction. A free drag has no such line and uses a fixed
        // offset.
        var drag = axis == Axis.Any ? new Vector2(30, 20) : Vector2.Normalize(ToPixel(start + handleOffset + direction * 0.1f) - from) * 40;
        Press(from);
        // Just 2 % of the way, 0.8 pixels for an axis, which must not make the target leap to the
        // pointer.
        Move(from + drag * 0.02f);
        Near(start, t.Position, 0.02f);   // no jump at the start
        for (var i = 1; i <= 5; i++)
        {
            Move(from + drag * i / 5);
            if (i > 1) Near(from + drag * i / 5, ToPixel(t.Position + handleOffset));
        }
        var end = t.Position;
        Lift(from + drag);
        Frames(3);
        Near(end, t.Position, 1e-5f);   // no jump at the end
        // The cross product vanishes when the movement is parallel to the axis, so this catches
        // sideways drift.
        if (axis != Axis.Any) Near(Vector3.Zero, Vector3.Cross(end - start, direction));
    });

    [Fact]
    public void Movement_in_the_frame_of_the_release_is_applied() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var from = ToPixel(t.Position);
        Press(from);
        for (var i = 1; i <= 10; i++) Move(from + new Vector2(3 * i, 0));
        // Sent without running a frame, so the last 5 pixels, from 30 to 35, arrive together with
        // the release.
        Input.Send(new() { Kind = InputKind.Move, Position = from + new Vector2(35, 0) });
        Lift(from + new Vector2(35, 0));
        Near(from + new Vector2(35, 0), ToPixel(t.Position));
    });

    [Fact]
    public void A_drag_ends_where_it_is_when_the_window_is_resized() => Run(() =>
    {
        var size = Screen.Size;
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var from = ToPixel(t.Position);
        try
        {
            Press(from);
            for (var i = 1; i <= 10; i++) Move(from + new Vector2(3 * i, 0));
            Frames(2);
            var dragged = t.Position;
            Screen.Resize((int)size.X, (int)size.Y - 60);
            // Returning to the start would bring the target back to the origin if the drag were
            // still active. The 60 frames leave time for a late movement to show.
            Move(from);
            Frames(60);
            Assert.Equal(dragged, t.Position);
            Assert.False(ModelSublineCom.Get.isTransforming);
            // One undo must revert the whole interrupted drag, not just its last step.
            OperStackCom.Get.Undo();
            Frames(5);
            Near(Vector3.Zero, t.Position);
        }
        finally { Screen.Resize((int)size.X, (int)size.Y); }
    });

    [Fact]
    public void A_drag_continues_outside_the_window() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var beyond = new Vector2(-70, 90);
        Drag(ToPixel(t.Position), beyond);
        Near(beyond, ToPixel(t.Position));
        Assert.False(ModelSublineCom.Get.isTransforming);
    });

    [Fact]
    public void The_dragged_point_of_a_ring_follows_the_pointer() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero, new(0, 20, 0)), SublineOptMode.Rotate);
        var radius = 0.1f * SublinePicture.GetDistanceMultiplier(LayerCom.Get.mainCamera, Vector3.Zero);
        // Drag the horizontal ring, outside the trackball.
        var front = Vector3.Normalize(ViewTransform.Position with { Y = 0 }) * radius;
        // Both points lie on the ring, at -70 and -30 degrees from the point facing the camera.
        // The drag therefore turns by 40 degrees, from the initial 20 to 60.
        var from = Vector3.Transform(front, Maths.AngleAxis(-70, Vector3.UnitY));
        var to = Vector3.Transform(front, Maths.AngleAxis(-30, Vector3.UnitY));
        Drag(ToPixel(from), ToPixel(to));
        Near(new(0, 60, 0), t.Euler, 1.5f);
        // Position and scale are unchanged.
        Near(Vector3.Zero, t.Position);
        Near(Vector3.One, t.LocalScale);
    });

    [Theory]
    [InlineData(Axis.X, false), InlineData(Axis.Y, false), InlineData(Axis.Y, true)]
    public void Scaling_changes_one_axis_unless_the_target_is_uniform(Axis axis, bool isUniform) => Run(() =>
    {
        var node = Cube("a", Vector3.Zero);
        node.SetIsUniformScale(isUniform);
        var t = AttachGizmo(node, SublineOptMode.Scale);
        var handlePoint = HandlePoint(t, axis);
        // Dragging by the handle's length doubles the scale.
        var length = 0.1f * SublinePicture.GetDistanceMultiplier(LayerCom.Get.mainCamera, Vector3.Zero);
        Drag(ToPixel(handlePoint), ToPixel(handlePoint + Direction(t, axis, TransformSpace.Global) * length));
        // For Axis.Y the expected scale is (1, 2, 1), or (2, 2, 2) when the target is uniform.
        var doubled = isUniform ? new(2) : ExtVector3.SetAxisValue(axis, Vector3.One, new(2));
        Near(doubled, t.LocalScale, 0.02f);
    });

    [Fact]
    public void Switching_the_mode_during_a_drag_causes_no_jump() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var from = ToPixel(HandlePoint(t, Axis.X));
        var step = new Vector2(4, 0);
        Press(from);
        for (var i = 1; i <= 5; i++) Move(from + step * i);
        var position = t.Position;
        // R switches to scaling while the button is still down. The frame that follows has no
        // pointer movement, so neither position nor scale may change in it.
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.R });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.R });
        Frames();
        Near(position, t.Position, 1e-5f);
        Near(Vector3.One, t.LocalScale, 1e-5f);
        for (var i = 6; i <= 10; i++)
        {
            var before = t.LocalScale.X;
            Move(from + step * i);
            // The lower bound shows that the same press goes on as a scale drag, the upper one
            // that no step jumps.
            Assert.InRange(Math.Abs(t.LocalScale.X - before), 0.001f, 0.3f);
        }
        Near(position, t.Position, 1e-5f);
        Lift(from + step * 10);
    });

    [Fact]
    public void A_target_stopped_by_a_limit_follows_again_when_the_pointer_returns() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        // The messages name no target, so they have to come after AttachGizmo has selected one.
        // The first switches the upper limit on, the second sets it to 0.3.
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetIsLimitMax,
            CAxis = ChannelAxis.MoveY,
            OptBool = true,
        });
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetLimitMaxValue,
            CAxis = ChannelAxis.MoveY,
            OptValue = 0.3f,
        });
        Frames();
        var handlePoint = HandlePoint(t, Axis.Y);
        Press(ToPixel(handlePoint));
        for (var i = 1; i <= 10; i++) Move(ToPixel(handlePoint + Vector3.UnitY * 0.1f * i));
        Near(new(0, 0.3f, 0), t.Position);
        // The pointer comes back from 1 to 0.2 and the target must be there too, which requires
        // measuring from the start of the drag. Adding up single steps would subtract 0.8 from the
        // stopped 0.3 and end at -0.5.
        for (var i = 9; i >= 2; i--) Move(ToPixel(handlePoint + Vector3.UnitY * 0.1f * i));
        Near(new(0, 0.2f, 0), t.Position, 0.005f);
        Lift(ToPixel(handlePoint + Vector3.UnitY * 0.2f));
    });

    [Fact]
    public void Dragging_a_locked_handle_moves_neither_the_target_nor_the_view() => Run(() =>
    {
        var node = Cube("a", Vector3.Zero);
        var t = AttachGizmo(node);
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetAxisLock,
            CAxis = ChannelAxis.MoveX,
            OptBool = true,
        });
        Frames();
        var cameraPosition = ViewTransform.Position;
        var from = ToPixel(HandlePoint(t, Axis.X));
        Drag(from, from + new Vector2(40, 10));
        Near(Vector3.Zero, t.Position);
        from = ToPixel(HandlePoint(t, Axis.Y));
        // Pixel y grows upwards, so this raises the target.
        Drag(from, from + new Vector2(0, 20));
        Assert.True(t.Position.Y > 0.1f);

        // Lock the current mode for the target.
        var position = t.Position;
        // The list names the modes that are refused for this target. Move is the current one, so
        // no handle reacts until the mode changes.
        ModelSublineCom.Get.SetTarget(t, [SublineOptMode.Move], updatePos: true);
        Frames();
        Assert.Equal(Axis.None, ModelSublineCom.Get.nearAxis);
        Drag(ToPixel(position), ToPixel(position) + new Vector2(30, 0));
        Frames(30);
        Near(position, t.Position);
        Near(cameraPosition, ViewTransform.Position);
        // Scale is not in the list, so the gizmo accepts input again without a new target.
        ModelSublineCom.Get.SetOptType(SublineOptMode.Scale, isNotice: false);
        Assert.True(ModelSublineCom.Get.interactable);
    });

    [Fact]
    public void The_highlighted_handle_is_the_one_that_a_press_picks() => Run(() =>
    {
        AttachGizmo(Cube("a", Vector3.Zero, new(20, 30, 0)));
        foreach (var mode in Enum.GetValues<SublineOptMode>())
        {
            ModelSublineCom.Get.SetOptType(mode, isNotice: false);
            var hoveredAxes = new HashSet<Axis>();
            for (var x = 100; x <= 220; x += 8)
                for (var y = 40; y <= 160; y += 8)
                {
                    Move(new(x, y));
                    var hovered = ModelSublineCom.Get.nearAxis;
                    // The hovered axis is read before IsSelect, which determines the axis anew;
                    // both have to agree, and the call must leave the value as it was.
                    Assert.Equal(hovered != Axis.None, ModelSublineCom.Get.IsSelect(new(x, y, 0)));
                    Assert.Equal(hovered, ModelSublineCom.Get.nearAxis);
                    hoveredAxes.Add(hovered);
                }
            // Axis.None counts as well, so the scan must have met four handles, or five when
            // rotating. This keeps the comparison from passing on empty space.
            Assert.Equal(mode == SublineOptMode.Rotate ? 6 : 5, hoveredAxes.Count);
        }
    });

    [Fact]
    public void Rings_are_faint_where_a_press_picks_the_trackball() => Run(() =>
    {
        PlaceCamera(new(1, 0.6f, -4));
        var target = AttachGizmo(Cube("a", Vector3.Zero), SublineOptMode.Rotate);
        var axes = new AxisInfo();
        axes.Set(target, target.Position, TransformSpace.Local);
        var picture = new SublinePicture();
        // Builds the picture from the same camera, axes and mode as the gizmo on screen, so its
        // points can be tested as press positions.
        picture.Build(LayerCom.Get.mainCamera, new(axes, new(), SublineOptMode.Rotate, ContrlType.Default, Axis.None, 0));
        var parts = new HashSet<SublinePicture.Part>();
        foreach (var shape in picture.Shapes)
        {
            if (shape.Axis is not (Axis.X or Axis.Y or Axis.Z)) continue;
            parts.Add(shape.Part);
            // Leaves out the two end points, where one part of a ring meets the next and rounding
            // could decide what is picked.
            foreach (var point in picture.PointsOf(shape)[1..^1])
            {
                // IsSelect has to run first because it sets nearAxis for this point; no pointer
                // movement happens here.
                Assert.True(ModelSublineCom.Get.IsSelect(new(point, 0)));
                Assert.Equal(shape.Part == SublinePicture.Part.Covered, ModelSublineCom.Get.nearAxis == Axis.Any);
            }
        }
        // Both kinds of part must have occurred, or the comparison would have tested just one
        // outcome.
        Assert.Equal(2, parts.Count);
    });

    [Theory]
    [InlineData(1.5f), InlineData(5), InlineData(60)]
    public void The_gizmo_has_the_same_screen_size_at_any_distance(float distance) => Run(() =>
    {
        PlaceCamera(new(0, 0, -distance));
        AttachGizmo(Cube("a", Vector3.Zero));
        // The X handle's reach ends between 0.13 and 0.155 units from the middle. The big size
        // extends it past 0.155, which the same point then proves.
        Assert.Equal(Axis.X, At(0.13f));
        Assert.Equal(Axis.None, At(0.155f));
        Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = SublineSizeType.Big });
        Frames();
        Assert.Equal(Axis.X, At(0.155f));
        // A request without a size changes nothing and is answered with the current one.
        Assert.Equal(SublineSizeType.Big, Ask(Method.SetSublineSizeType, new SetSublineSizeType()).SType);

        static Axis At(float units)
        {
            Move(Middle + new Vector2(units * PixelsPerUnit, 0));
            return ModelSublineCom.Get.nearAxis;
        }
    });

    [Fact]
    public void A_target_behind_the_camera_has_no_handles() => Run(() =>
    {
        AttachGizmo(Cube("a", Vector3.Zero));
        // Twice the camera's position lies on the side away from the cube, so the view turns
        // exactly away from it. A projection that ignored the sign of the depth would put the cube
        // in the middle of the screen, where the press is tested.
        ViewTransform.LookAt(ViewTransform.Position * 2);
        Assert.False(ModelSublineCom.Get.IsSelect(new(Middle, 0)));
    });

    [Theory]
    [InlineData(MagnetismType.Grid, Axis.X), InlineData(MagnetismType.Ctrl, Axis.Y)]
    [InlineData(MagnetismType.Ctrl, Axis.Any), InlineData(MagnetismType.Grid, Axis.Any)]
    public void Moves_snap_to_the_grid(MagnetismType type, Axis axis) => Run(() =>
    {
        var start = new Vector3(0.1f, 0.2f, 0.1f);
        var t = AttachGizmo(Cube("a", start));
        // The added 0.7 must be cut off, not rounded up to the next type.
        Send(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.SetMagnetismType, OptValue = (int)type + 0.7f });
        Frames();
        var from = ToPixel(HandlePoint(t, axis));
        Drag(from, from + new Vector2(25, axis == Axis.Y ? 30 : 4));
        var position = t.Position;
        var cells = t.Position / SceneLine._cellSizeX;
        // Axis.X has the value 1 and belongs to component 0, hence the - 1. A dragged component
        // must be a whole number of cells, while the others keep their start value; a free drag
        // snaps all three.
        for (var i = 0; i < 3; i++)
            if (axis == Axis.Any || (int)axis - 1 == i) Assert.Equal(MathF.Round(cells[i]), cells[i], 1e-3f);
            else Assert.Equal(start[i], position[i], 1e-5f);
        Assert.NotEqual(start, position);
        // A free drag with Grid also lands on the ground plane, at a height of exactly 0.
        if (type == MagnetismType.Grid && axis == Axis.Any) Assert.Equal(0, position.Y);
        Assert.Equal((float)type, Ask(Method.EditSublineInfo, new EditSublineInfo { OperType = OperType.GetMagnetismType }).OptValue);
    });

    [Fact]
    public void Moves_snap_to_the_surface_vertex_locator_or_path_under_the_pointer() => Run(() =>
    {
        PlaceCamera(new(0, 0, -5));
        var far = Cube("far", new(0.8f, 0, 1));
        var t = AttachGizmo(Cube("a", Vector3.Zero));

        // The cube's front face is 20 cm from its centre.
        ModelSublineCom.Get.magnetismType = MagnetismType.Surface;
        Drag(ToPixel(t.Position), ToPixel(new(0.85f, 0.05f, 0.8f)));
        Near(new(0.85f, 0.05f, 0.8f), t.Position, 0.02f);

        ModelSublineCom.Get.magnetismType = MagnetismType.Vertex;
        Frames();
        // The corner nearest to the pointer is (0.8 + 0.2, 0.2, 1 - 0.2), so that is where the
        // target must go.
        Drag(ToPixel(t.Position), ToPixel(new(0.95f, 0.15f, 0.8f)));
        Near(new(1, 0.2f, 0.8f), t.Position);

        // With no surface under the pointer the target stays in place, and does not reuse the previous drag's hit.
        ModelSublineCom.Get.magnetismType = MagnetismType.Surface;
        t.Position = new(-0.5f, 0, 0);
        Frames();
        Drag(ToPixel(t.Position), ToPixel(new(-0.8f, 0.5f, 0)));
        Near(new(-0.5f, 0, 0), t.Position);
        Near(new(0.8f, 0, 1), far.Transform.Position);

        // The locator under the pointer wins, not the one that is nearer to the object.
        var locators = (Vector3[])[new(0.6f, 0.1f, 3), new(-0.3f, 0, 0)];
        foreach (var locator in locators) AssetsCom.Get.AddLocator()!.Transform.Position = locator;
        Frames();
        ModelSublineCom.Get.magnetismType = MagnetismType.Locator;
        // Released 3 pixels right of the locator and 2 above it, yet the target takes over its
        // exact position.
        Drag(ToPixel(t.Position), ToPixel(locators[0]) + new Vector2(3, 2));
        Near(locators[0], t.Position);

        // Snap to a straight path along X. The path without points is ignored.
        AssetsCom.Get.AddPath();
        var path = AssetsCom.Get.AddPath()!.Get<ArchivePath>()!;
        path.AddPoint(new(-1, 0, 1));
        path.AddPoint(new(1, 0, 1));
        AttachGizmo(t.Get<ArchiveProp>()!);
        ModelSublineCom.Get.magnetismType = MagnetismType.Line;
        Drag(ToPixel(t.Position), ToPixel(new(-0.4f, 0.2f, 1)));
        Near(new(-0.4f, 0, 1), t.Position, 0.03f);
    });

    [Theory]
    [InlineData(MagnetismType.Surface, false), InlineData(MagnetismType.Vertex, false), InlineData(MagnetismType.Locator, false)]
    [InlineData(MagnetismType.Vertex, true), InlineData(MagnetismType.Locator, true)]
    public void Moves_do_not_snap_to_objects_that_are_dragged_along(MagnetismType type, bool byConstraint) => Run(() =>
    {
        PlaceCamera(new(0, 0, -5));
        ArchiveBase other = type == MagnetismType.Locator ? AssetsCom.Get.AddLocator()!.Get<ArchiveLocator>()! : Cube("b", Vector3.Zero);
        other.Transform.Position = new(0.8f, 0, 1);
        var dragged = Cube("a", Vector3.Zero);
        Frames();
        if (byConstraint)
        {
            other.Object.Add<PositionConstraint>(added => added.Sources = [new() { Target = dragged.Transform }]).KeepPlace();
            AttachGizmo(dragged);
        }
        else ObjSelectCom.Get.ClearAndAddSelectEntitys([other, dragged]);
        ModelSublineCom.Get.magnetismType = type;
        Frames();
        // Ends right over the other object. Snapping to it would move it along as well, so the
        // target would chase a point that keeps moving away. With no other candidate, both must
        // stay in place.
        Drag(ToPixel(Vector3.Zero), ToPixel(new(0.8f, 0, 1)));
        Near(Vector3.Zero, dragged.Transform.Position);
        Near(new(0.8f, 0, 1), other.Transform.Position);
    });

    [Fact]
    public void A_drag_raises_its_events_and_notifies_the_host_in_every_frame() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var events = new List<string>();
        Action<Transform> onStart = _ => events.Add("start");
        Action<Transform?> onEnd = _ => events.Add("end");
        Action<Transform, Vector3> onStep = (_, by) => events.Add(by.Length() > 0 ? "step" : "rest");
        ModelSublineCom.Get.onStartOpt += onStart;
        ModelSublineCom.Get.onInOpt += onStep;
        ModelSublineCom.Get.onEndOpt += onEnd;
        Received.Clear();
        Press(Middle);
        Frames(3);
        Assert.Empty(events);    // nothing moved yet
        Move(Middle + new Vector2(1, 0));
        Move(Middle + new Vector2(5, 0));
        Frames(2);
        Lift(Middle + new Vector2(5, 0));
        ModelSublineCom.Get.onStartOpt = ModelSublineCom.Get.onStartOpt - onStart;
        ModelSublineCom.Get.onInOpt = ModelSublineCom.Get.onInOpt - onStep;
        ModelSublineCom.Get.onEndOpt = ModelSublineCom.Get.onEndOpt - onEnd;
        // Two moves, two still frames and a release yield a single step and no rest.
        Assert.Equal("start step end", string.Join(" ", events));
        // The host is notified independently of the step event: four messages for one step.
        Assert.Equal(4, Received.Count(static c => c.Main == Method.OnTransformChangeBy3D));
        Assert.True(t.Position.Length() > 0);
    });

    [Theory]
    [InlineData(SublineOptMode.Move), InlineData(SublineOptMode.Rotate), InlineData(SublineOptMode.Scale)]
    public void A_drag_raises_the_step_event_of_its_mode_only(SublineOptMode mode) => Run(() =>
    {
        var gizmo = ModelSublineCom.Get;
        var from = ToPixel(AttachGizmo(Cube("a", Vector3.Zero)).Position);
        var raised = new HashSet<SublineOptMode>();
        gizmo.SetOptType(mode, isNotice: false);
        gizmo.onInOptByMove = (_, _) => raised.Add(SublineOptMode.Move);
        gizmo.onInOptByRotate = (_, _) => raised.Add(SublineOptMode.Rotate);
        gizmo.onInOptByScale = (_, _) => raised.Add(SublineOptMode.Scale);
        Drag(from, from + new Vector2(30, 0));
        gizmo.onInOptByMove = gizmo.onInOptByRotate = gizmo.onInOptByScale = null;
        Assert.Equal([mode], raised);
    });

    [Fact]
    public void A_blocked_gizmo_starts_no_drag_until_it_gets_a_target_again() => Run(() =>
    {
        var t = AttachGizmo(Cube("a", Vector3.Zero));
        var from = ToPixel(t.Position);
        ModelSublineCom.Get.SetInteractableIgnoreColor(false);
        Drag(from, from + new Vector2(30, 0));
        Assert.Equal(Vector3.Zero, t.Position);
        // This property does not reflect the block, so it cannot be used to detect it.
        Assert.True(ModelSublineCom.Get.interactable);
        // Passing the same target again lifts the block; null refuses no mode.
        ModelSublineCom.Get.SetTarget(t, null, updatePos: true);
        Drag(from, from + new Vector2(30, 0));
        Near(from + new Vector2(30, 0), ToPixel(t.Position));
    });
}
