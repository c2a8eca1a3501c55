using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using OperHistoryType = Tovix3.OperHistory.Types.OperType;

namespace Tovix.Tests;

/// <summary>Tests picking and dragging a figure with the pointer.</summary>
public sealed class PickingTests : ViewTest
{
    static OptModelIkCom Picker => OptModelIkCom.Get;
    static ModelSublineCom Gizmo => ModelSublineCom.Get;

    static ArchiveActor AddSelectedActor(float yaw = 0, string id = "mira")
    {
        Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
        Frames(2);
        // Wait for the camera to finish moving to the new figure.
        for (var eye = Vector3.Zero; eye != ViewTransform.Position; Frames(10)) eye = ViewTransform.Position;
        var actor = SceneObject.All<ArchiveActor>()[^1];
        actor.Transform.Euler = new(0, yaw, 0);
        Look(new(0, 1.2f, 3), new(0, 1, 0));
        InputCom.Get.SelectTargetObject(actor.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        return actor;
    }

    static void Look(Vector3 from, Vector3 at)
    {
        ViewTransform.Position = from;
        ViewTransform.LookAt(at);
        InputCom.Get.UpdateCameraAngleData();
    }

    static Vector2 ToPixel(Vector3 position)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(position);
        return new(pixel.X, pixel.Y);
    }

    static Transform Bone(ArchiveActor actor, BonePath path) => actor.rig.GetBindingNode(path)!;

    static new void Run(Action test) => ViewTest.Run(() =>
    {
        try { test(); }
        finally
        {
            InputCom.Get.UnSelectTargetObject();
            Gizmo.SetOptType(SublineOptMode.Move, isNotice: false);
            Picker.SetCurShowBoneType(ShowBoneType.BLEND);
        }
    });

    [Fact]
    public void A_hand_goes_with_the_pointer_and_comes_back_with_one_undo() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var (hand, other) = (Bone(actor, BonePath.LeftHand), Bone(actor, BonePath.RightHand));
        var (start, otherStart, offset) = (hand.Position, other.Position, new Vector2(-14, -12));
        var from = ToPixel(start) + new Vector2(1, 1);
        Press(from);
        Assert.Equal(start, hand.Position);
        for (var i = 1; i <= 5; i++)
        {
            Move(from + offset * i / 5);
            Frames();   // input takes effect in the next frame
            Assert.True(Vector2.Distance(ToPixel(hand.Position), ToPixel(start) + offset * i / 5) < 0.2f, $"step {i}: {ToPixel(hand.Position) - ToPixel(start)}");
        }
        Lift(from + offset);
        Frames(2);
        var end = hand.Position;
        Assert.Equal(otherStart, other.Position);
        AssertHistoryStep(OperHistoryType.Last, start);
        AssertHistoryStep(OperHistoryType.Next, end);

        void AssertHistoryStep(OperHistoryType type, Vector3 expected)
        {
            Send(Method.OperHistory, new OperHistory { OperType = type });
            Frames(2);
            Assert.True(Vector3.Distance(hand.Position, expected) < 1e-3f, $"{type}: {hand.Position}, not {expected}");
        }
    });

    // Seen from the side, one arm hides the other.
    [Theory]
    [InlineData(BonePath.LeftHand, BonePath.RightHand), InlineData(BonePath.RightHand, BonePath.LeftHand)]
    public void The_hand_in_front_is_taken(BonePath front, BonePath back) => Run(() =>
    {
        var actor = AddSelectedActor(yaw: 30);
        Frames(20);
        var (near, far) = (Bone(actor, front).Position, Bone(actor, back).Position);
        Look(near + Maths.Normal(near - far) * 2, far);
        Assert.Equal(front.ToString(), Picker.GetNearestBone(ToPixel(far))?.ikType.ToString());
    });

    [Fact]
    public void In_the_first_frame_all_is_there_and_nothing_behind_the_camera() => Run(() =>
    {
        var actor = AddSelectedActor();
        var hand = Bone(actor, BonePath.LeftHand).Position;
        Assert.Equal(IKtype.LeftHand, Picker.GetNearestBone(ToPixel(hand))?.ikType);
        ViewTransform.Euler += new Vector3(0, 180, 0);
        for (var x = 5; x < 320; x += 10)
            for (var y = 5; y < 200; y += 10)
                Assert.Null(Picker.GetNearestBone(new(x, y)));
    });

    // At every pointer position, at most one thing is highlighted, and a press selects that thing.
    [Fact]
    public void A_press_takes_what_is_shown() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var found = new HashSet<string>();
        for (var x = 60; x < 260; x += 11)
            for (var y = 10; y < 190; y += 11)
            {
                Move(new(x, y));
                Frames();
                var (point, circle) = Picker.Hovered;
                var onGizmo = Gizmo.nearAxis != Axis.None;
                Assert.False(onGizmo && (point != null || circle != null), $"{x}, {y}: gizmo and handle");
                if (UiEvents.PointerOver)
                {
                    Assert.True(!onGizmo && point == null && circle == null, $"{x}, {y}: interface and handle");
                    continue;
                }
                Press(new(x, y));
                var (target, layer) = (Gizmo.targetObj, InputCom.Get.curCtrlLayer);
                Input.Send(new() { Kind = InputKind.Cancel });   // cancel, because two taps would count as a double tap
                Frames(2);
                if (point != null) Assert.Equal(point.control, target);
                else if (circle != null) Assert.Equal(circle, target);
                else Assert.Equal(onGizmo ? CtrlLayer.Subline : CtrlLayer.Camera, layer);
                found.Add(point?.tran.Object.Name ?? circle?.Object.Name ?? "");
                Gizmo.SetTarget(null, null, updatePos: true);
            }
        Assert.True(found.Count > 12, string.Join(", ", found));
    });

    [Fact]
    public void A_bone_turns_and_a_hand_moves_whatever_was_chosen_before() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var head = Bone(actor, BonePath.Head);
        Tap(ToPixel(head.Position + new Vector3(0, 0.1f, 0)));
        Assert.Equal((head, SublineOptMode.Rotate, true), (Gizmo.targetObj, Gizmo.transformType, Gizmo.interactable));
        Frames(10);
        Tap(ToPixel(Bone(actor, BonePath.LeftHand).Position));
        Assert.Equal((SublineOptMode.Move, true), (Gizmo.transformType, Gizmo.interactable));
        Frames(10);
        Tap(ToPixel(head.Position + new Vector3(0, 0.1f, 0)));
        InputCom.Get.UnSelectTargetObject();
        Frames();
        Assert.Equal(SublineOptMode.Move, Gizmo.transformType);
    });

    [Theory]
    [InlineData(ShowBoneType.FK, OptType.FK), InlineData(ShowBoneType.IK, OptType.IK)]
    public void Only_what_is_shown_is_taken(ShowBoneType shown, OptType expected) => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = (SetBoneShowMode.Types.BoneShowMode)shown });
        Frames();
        var picked = new[] { BonePath.LeftForeArm, BonePath.LeftArm, BonePath.LeftLeg, BonePath.Spine1 }
            .SelectMany(path => new[] { 0, 0.5f }.Select(along => Vector3.Lerp(Bone(actor, path).Position, Bone(actor, path).Children[0].Position, along)))
            .Select(static position => Picker.GetNearestBone(ToPixel(position))).OfType<BonePoint>().ToList();
        Assert.NotEmpty(picked);
        Assert.All(picked, point => Assert.Equal(expected, point.optType));
        actor.rig.ShowOrHideAllIK(false);
        if (shown == ShowBoneType.IK) Assert.Null(Picker.GetNearestBone(ToPixel(Bone(actor, BonePath.LeftHand).Position)));
    });

    [Fact]
    public void Among_several_a_second_tap_on_the_circle_lets_go_of_the_figure() => Run(() =>
    {
        var actor = AddSelectedActor();
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Frames(2);
        try
        {
            Picker.SetTarget(actor.Transform);
            ObjSelectCom.Get.OnOptSelect(actor.Transform, ObjType.Actor, null, updatePos: true, is3DSelected: false);
            Gizmo.SetTarget(null, null, updatePos: true);   // the gizmo would cover the circle
            Frames(20);
            var errors = Log.Recent.Count(static l => l.Kind == LogKind.Error);
            var radius = Math.Min(0.06f * Vector3.Distance(ViewTransform.Position, actor.Transform.Position), 0.3f);
            Tap(ToPixel(actor.Transform.Position + ViewTransform.Right * radius));
            Assert.Empty(ObjSelectCom.Get.Selected);
            Assert.Equal(errors, Log.Recent.Count(static l => l.Kind == LogKind.Error));
        }
        finally { Send(Method.SetSelectionMode, new SetSelectionMode()); }
    });
}
