/*
 * Checks which objects an attached gizmo transforms, about which pivot, and what is recorded for
 * undo. The tests configure the gizmo's ObjectTransformGizmo behaviour, drag a handle, then
 * compare the positions of the cubes and of the gizmo itself. Restrictions come from several
 * places (engine settings, the behaviour's settings, per-object restrictions and the Listener
 * component), and the drag has to respect them together.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class ObjectTransformGizmoTests : GizmoTest
{
    /// <summary>
    /// Half a turn about a pivot p takes x to 2p - x: about the group centre 1, the cubes at 0 and
    /// 2 swap places. With the mesh and centre pivots each cube turns about itself and stays put.
    /// With the local pivot, the last cube turns about 2.5 and lands at 3, while the first, which
    /// was given none, stays at 0.
    /// </summary>
    [Theory]
    [InlineData(GizmoObjectTransformPivot.ObjectGroupCenter, 1, 2, 0)]
    [InlineData(GizmoObjectTransformPivot.ObjectMeshPivot, 2, 0, 2)]
    [InlineData(GizmoObjectTransformPivot.ObjectCenterPivot, 2, 0, 2)]
    [InlineData(GizmoObjectTransformPivot.CustomWorldPivot, -1, -2, -4)]
    [InlineData(GizmoObjectTransformPivot.CustomObjectLocalPivot, 2.5f, 0, 3)]
    public void Objects_turn_about_the_chosen_pivot(
        GizmoObjectTransformPivot pivot, float gizmoX, float firstX, float lastX) => RunWithHand(() =>
    {
        var first = AddCube();
        var last = AddCube(new(2, 0, 0));
        var gizmo = Attach(Engine.CreateObjectRotationGizmo(), first, last);
        var behaviour = gizmo.ObjectTransformGizmo!;
        behaviour.SetCustomWorldPivot(new(-1, 0, 0));
        behaviour.SetObjectCustomLocalPivot(last.Object, new(0.5f, 0, 0));
        behaviour.SetTransformPivot(pivot);
        AssertNear(new(gizmoX, 0, 0), gizmo.Transform.Position3D);

        // Looking straight at the gizmo puts it in the same place on screen in each case, so fixed
        // pixels can be used for the drag.
        Bench.LookFrom(new(gizmoX, 0, -7), new(gizmoX, 0, 0));
        // 400 pixels at 0.45 degrees each make 180 degrees.
        Drag(new(360, 200), new(-40, 200));   // half a turn on the Y ring
        AssertNear(new(firstX, 0, 0), first.Position);
        AssertNear(new(lastX, 0, 0), last.Position);
        AssertNear(new(gizmoX, 0, 0), gizmo.Transform.Position3D);
    });

    [Fact]
    public void A_drag_changes_only_what_it_may() => RunWithHand(() =>
    {
        var cubes = Enumerable.Range(0, 8).Select(_ => AddCube()).ToArray();
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cubes);
        var behaviour = gizmo.ObjectTransformGizmo!;
        var listener = cubes[0].Add<Listener>();
        // Parent and child are both targets. The child must end at the offset, not at twice the
        // offset, so it may not be moved again after its parent.
        cubes[1].SetParent(cubes[0]);
        cubes[2].Add<Listener>().Refuses = true;
        cubes[3].Object.Layer = 9;
        behaviour.Settings.SetLayerTransformable(9, false);
        behaviour.Settings.SetObjectTransformable(cubes[4].Object, false);
        behaviour.RegisterObjectRestrictions(cubes[5].Object, new());
        behaviour.GetObjectRestrictions(cubes[5].Object)!.SetIsAffectedByHandle(GizmoHandleId.XYDblSlider, false);
        behaviour.RegisterObjectRestrictions(cubes[6].Object, new());
        // Blocks only X, so this cube still takes the Y part of the drag and ends at (0, 2, 0).
        behaviour.GetObjectRestrictions(cubes[6].Object)!.SetCanMoveAlongAxis(0, false);

        var offset = new Vector3(1, 2, 0);
        var grabbed = Grab(gizmo, GizmoHandleId.XYDblSlider, new Vector3(0.8f, 0.8f, 0));
        // Both changes come after the grab: the drag in progress must keep moving the cubes
        // despite the switch, and must cope with a target that disappears.
        behaviour.SetCanAffectPosition(false);
        cubes[7].Object.Destroy();
        MoveTo(PixelOf(grabbed + offset));
        Release();

        Vector3[] expected = [offset, offset, default, default, default, default, new(0, 2, 0), default];
        foreach (var (position, cube) in expected.Zip(cubes)) AssertNear(position, cube.Position);
        // One pointer move gives one notification; neither the grab nor the release adds another.
        Assert.Equal(1, listener.Calls);
        TapKeys(Key.LeftCtrl, Key.Z);
        // A single undo has to restore the whole group exactly, hence the tolerance of 0.
        Assert.All(cubes, cube => AssertNear(Vector3.Zero, cube.Position, 0));
    });

    [Fact]
    public void A_drag_that_may_change_nothing_records_nothing_and_the_gizmo_returns() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        Engine.ObjectMoveGizmoSettings.TransformableLayers = 0;
        // The handler fails only if an undo really starts, so the Undo call at the end is what
        // proves that the drag recorded nothing.
        ZarnUndoRedo.Get!.UndoStart += _ => Assert.Fail("There is nothing to undo");
        var grabbed = Grab(gizmo, GizmoHandleId.PXSlider, new Vector3(4, 0, 0));
        MoveTo(PixelOf(grabbed + Vector3.UnitX));
        Release();
        // The gizmo may follow the pointer during the drag, but its object did not move, so after
        // the release it must be back there.
        AssertNear(Vector3.Zero, gizmo.Transform.Position3D, 0);
        ZarnUndoRedo.Get.Undo();
    });

    [Fact]
    public void The_gizmo_stays_where_it_is_when_its_last_target_is_gone() => RunWithHand(() =>
    {
        var cube = AddCube(new(2, 0, 0));
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        cube.Object.Destroy();
        // With no target left there is no pivot to compute. The refresh must keep the old position
        // instead of falling back to the origin.
        gizmo.ObjectTransformGizmo!.RefreshPositionAndRotation();
        AssertNear(new(2, 0, 0), gizmo.Transform.Position3D, 0);
    });

    /// <summary>
    /// Lets a test veto the transformation of its object through Refuses and count the
    /// notifications in Calls.
    /// </summary>
    sealed class Listener : Component, IRTTransformGizmoListener
    {
        public bool Refuses { get; set; }
        public int Calls { get; private set; }

        public bool OnCanBeTransformed(Gizmo transformGizmo) => !Refuses;
        public void OnTransformed(Gizmo transformGizmo) => Calls++;
    }
}
