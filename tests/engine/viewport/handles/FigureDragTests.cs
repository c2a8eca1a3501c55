using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix.Tests;

/// <summary>The gizmo on a figure's own handles and bones, dragged with the mouse.</summary>
public sealed class FigureDragTests : FigureTest
{
    static Camera View => LayerCom.Get.mainCamera;

    static ArchiveActor Stand()
    {
        var mira = AddActor();
        Play("walking", actors: mira);
        Select(mira);
        View.Transform.Position = new(0.3f, 1.2f, 3);
        View.Transform.LookAt(new(0, 1, 0));
        InputCom.Get.UpdateCameraAngleData();
        return mira;
    }

    static void Take(Transform part, ObjType kind, SublineOptMode mode, params List<SublineOptMode> locked)
    {
        ObjSelectCom.Get.OnOptSelect(part, kind, locked, updatePos: true, is3DSelected: true);
        ModelSublineCom.Get.SetOptType(mode, isNotice: false);
        Frames(60);   // the figure swells for a moment when it is chosen
    }

    // Nothing is held when the next test begins.
    static new void Run(Action test) => FigureTest.Run(() =>
    {
        try { test(); }
        finally
        {
            Input.Send(new() { Kind = InputKind.Cancel });
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            ModelSublineCom.Get.magnetismType = MagnetismType.None;
            Frames(3);
        }
    });

    static Vector2 Seen(Vector3 point) => View.ToPixel(point) is var p ? new(p.X, p.Y) : default;

    static void Do(InputKind kind, Vector2 at)
    {
        Input.Send(new() { Kind = kind, Position = at });
        Frames();
    }

    static void Near(Vector2 wanted, Vector2 got, float within = 0.5f) => Assert.True(Vector2.Distance(wanted, got) <= within, $"wanted {wanted}, got {got}");

    [Fact]
    public void A_hand_is_under_the_pointer_whenever_the_arm_reaches_there() => Run(() =>
    {
        var mira = Stand();
        var hand = Bone(mira, BonePath.LeftHand);
        Take(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var (from, feet) = (Seen(hand.Position), Bone(mira, BonePath.LeftFoot).Position);
        var before = JointRotations(mira);

        Do(InputKind.Down, from);
        Do(InputKind.Move, from + new Vector2(0.3f, 0));
        Near(from, Seen(hand.Position), 1);
        var near = Seen(Bone(mira, BonePath.LeftArm).Position) + new Vector2(4, -12);
        for (var i = 1; i <= 5; i++)
        {
            Do(InputKind.Move, Vector2.Lerp(from, near, i / 5f));
            Near(Vector2.Lerp(from, near, i / 5f), Seen(hand.Position));
        }
        // Far out of reach the arm is stretched; the handles are on the hand, not in the air.
        Do(InputKind.Move, near + new Vector2(0, 90));
        Frames(20);
        var stretched = hand.Position;
        Assert.True(Vector2.Distance(Seen(hand.Position), near + new Vector2(0, 90)) > 10);
        Frames(20);
        Assert.True(Vector3.Distance(stretched, hand.Position) < 1e-3f, "the hand creeps");
        Near(Seen(hand.Position), Seen(ModelSublineCom.Get.pivotPoint));
        Do(InputKind.Move, near);
        Near(near, Seen(hand.Position));
        Do(InputKind.Up, near);
        Frames(3);
        Near(near, Seen(hand.Position));
        Assert.True(Vector3.Distance(feet, Bone(mira, BonePath.LeftFoot).Position) < 1e-3f);

        OperStackCom.Get.Undo();
        Frames(2);
        AssertSamePose(before, mira);
    });

    [Theory]
    [InlineData(MagnetismType.Surface), InlineData(MagnetismType.Vertex)]
    public void A_hand_snaps_onto_its_own_hip_but_not_onto_its_own_arm(MagnetismType snapping) => Run(() =>
    {
        var mira = Stand();
        var hand = Bone(mira, BonePath.RightHand);
        Take(mira.rig.GetIK(IKtype.RightHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var from = Seen(hand.Position);
        var to = Seen(Bone(mira, BonePath.RightUpLeg).Position + new Vector3(0, 0.1f, 0));
        Assert.True(Physics.Ray(View.RayAt(to), out var hip));
        ModelSublineCom.Get.magnetismType = snapping;

        Do(InputKind.Down, from);
        for (var i = 1; i <= 5; i++) Do(InputKind.Move, Vector2.Lerp(from, to, i / 5f));
        // The hand now covers the hip. If it snapped to its own skin, each step would bring it closer to the camera.
        for (var i = 0; i < 10; i++) Do(InputKind.Move, to + new Vector2(0.1f * (i % 2), 0));
        Do(InputKind.Up, to);
        Frames(2);
        Assert.True(Vector3.Distance(hip.Point, hand.Position) < 0.02f, $"the hip is at {hip.Point}, the hand at {hand.Position}");
    });

    [Fact]
    public void A_bone_turns_by_its_ring_and_stays_so() => Run(() =>
    {
        var mira = Stand();
        var arm = Bone(mira, BonePath.RightArm);
        Take(arm, ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
        var (before, place) = (arm.Rotation, arm.Position);
        // The outer ring, which faces the view.
        var radius = 0.12f * SublinePicture.PixelsPerUnit(View);
        var middle = Seen(arm.Position);
        Do(InputKind.Down, middle + new Vector2(radius, 0));
        for (var i = 1; i <= 6; i++) Do(InputKind.Move, middle + radius * new Vector2(MathF.Cos(i * 0.1f), MathF.Sin(i * 0.1f)));
        Do(InputKind.Up, middle + radius * new Vector2(MathF.Cos(0.6f), MathF.Sin(0.6f)));
        Assert.InRange(Maths.Angle(before, arm.Rotation), 30, 39);
        Assert.True(Vector3.Distance(place, arm.Position) < 1e-3f);
        var turned = arm.Rotation;
        Frames(20);
        Assert.True(Maths.Angle(turned, arm.Rotation) < 0.01f);
    });

    [Fact]
    public void Undo_takes_back_a_drag_of_several_parts() => Run(() =>
    {
        var mira = Stand();
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Select(mira);
        try
        {
            Take(mira.rig.GetIK(IKtype.RightHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
            Take(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
            var (before, right) = (JointRotations(mira), Bone(mira, BonePath.RightHand).Position);
            var from = Seen(Bone(mira, BonePath.LeftHand).Position);
            Do(InputKind.Down, from);
            for (var i = 1; i <= 4; i++) Do(InputKind.Move, from - new Vector2(0, 3 * i));
            Do(InputKind.Up, from - new Vector2(0, 12));
            Frames(3);
            Assert.True(Vector3.Distance(right, Bone(mira, BonePath.RightHand).Position) > 0.05f, "the other hand does not go along");
            OperStackCom.Get.Undo();
            Frames(2);
            AssertSamePose(before, mira);
        }
        finally { Send(Method.SetSelectionMode, new SetSelectionMode()); }
    });

    [Fact]
    public void A_view_that_still_glides_does_not_pull_at_what_is_taken() => Run(() =>
    {
        var mira = Stand();
        Frames(60);
        var (start, hand) = (new Vector2(20, 20), Bone(mira, BonePath.LeftHand));
        Do(InputKind.Down, start);
        for (var i = 1; i <= 4; i++) Do(InputKind.Move, start + new Vector2(8 * i, 0));
        Do(InputKind.Up, start + new Vector2(32, 0));
        var (before, eye) = (hand.Position, View.Transform.Position);
        Frames();
        Assert.NotEqual(eye, View.Transform.Position);
        var at = Seen(hand.Position);
        Do(InputKind.Down, at);
        Frames(10);
        Do(InputKind.Up, at);
        Assert.Equal(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ModelSublineCom.Get.targetObj);
        Assert.True(Vector3.Distance(before, hand.Position) < 1e-4f);
    });

    [Fact]
    public void Bones_that_turn_together_come_to_rest_though_one_carries_the_other() => Run(() =>
    {
        var mira = Stand();
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Mode = SublineOptMode.Rotate });
        Select(mira);
        try
        {
            var arm = Bone(mira, BonePath.RightArm);
            Take(Bone(mira, BonePath.Spine), ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
            Take(arm, ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
            ModelSublineCom.Get.onStartOpt!(arm);
            arm.Rotation = Maths.AngleAxis(10, Vector3.UnitY) * arm.Rotation;
            Frames();
            var spine = Bone(mira, BonePath.Spine).Rotation;
            Frames(10);
            ModelSublineCom.Get.onEndOpt!(arm);
            Assert.True(Maths.Angle(spine, Bone(mira, BonePath.Spine).Rotation) < 0.1f, "they drive each other on");
        }
        finally
        {
            Send(Method.SetSelectionMode, new SetSelectionMode());
            Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Mode = SublineOptMode.Rotate, Space = SetSublineTransformSpace.Types.TransformSpace.Local });
        }
    });
}
