/*
 * Checks the engine that draws, hovers and drags gizmos, mostly by moving a simulated pointer over
 * a move or scale gizmo and reading the engine's state. RunWithHand supplies the Hand that
 * hovering needs, while plain Run leaves it out. Recorder, attached as a behaviour, logs the hooks
 * into a list or vetoes a drag, and Retreat moves the camera late in a frame. A frame has to pass
 * before a change of priority or camera shows in hover state or pixels.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class GizmosEngineTests : GizmoTest
{
    /// <summary>
    /// In look units, so it hits the positive X slider at whatever distance the gizmo stands.
    /// </summary>
    static readonly Vector3 onArrow = new(4, 0, 0);

    [Fact]
    public void Without_a_hand_gizmos_are_drawn_but_never_hovered() => Run(() =>
    {
        var gizmo = Engine.CreateMoveGizmo().Gizmo;
        Assert.NotEmpty(LitPixels());
        // Without a Hand the pointer hovers nothing, yet the direct query on the next line still
        // finds the slider under the same pixel, so the handle itself can be hit.
        Assert.Equal(GizmoHandleId.None, HandleAt(gizmo, PixelOn(gizmo, onArrow)));
        Assert.Equal(GizmoHandleId.PXSlider, Engine.GetGizmoHandleHoverData(gizmo)?.HandleId);
        Engine.RemoveRenderCamera(Camera);
        Assert.Empty(LitPixels());
    });

    [Fact]
    public void Each_hook_runs_between_its_pair_of_events() => RunWithHand(() =>
    {
        var gizmo = Engine.CreateMoveGizmo().Gizmo;
        var calls = gizmo.AddBehaviour<Recorder>().Calls;
        // Reflection subscribes to the events that take a gizmo and a handle id. Those named
        // Pre... write an opening bracket and the others write the id and a closing one, so a hook
        // that runs between them gives "( enter 20)".
        foreach (var pair in typeof(Gizmo).GetEvents().Where(e => e.EventHandlerType == typeof(Action<Gizmo, int>)))
            pair.AddEventHandler(gizmo, new Action<Gizmo, int>((_, id) => calls.Add(pair.Name.StartsWith("Pre") ? "(" : $"{id})")));

        var start = PixelOn(gizmo, onArrow);
        Expect("( enter 20)", () => MoveTo(start));
        // The press logs the hover enter once more although the pointer has not left the handle,
        // so the expected text starts with it.
        Expect("( enter 20) ( pick 20) ( attempt 20) ( begin 20)", () => Press());
        Expect("( update 20)", () => MoveTo(start + new Vector2(0, 80)));
        Expect("( end 20)", () => Release());
        // One move from the X to the Y arrow must log the exit of handle 20 before the enter of
        // 21.
        Expect("( exit 20) ( enter 21)", () => MoveTo(PixelOn(gizmo, new(0, 4, 0))));

        void Expect(string expected, Action step)
        {
            calls.Clear();
            step();
            Assert.Equal(expected, string.Join(' ', calls));
        }
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Removing_or_disabling_a_dragged_gizmo_ends_its_drag(bool remove) => RunWithHand(() =>
    {
        var gizmo = Engine.CreateMoveGizmo().Gizmo;
        var other = Engine.CreateMoveGizmo().Gizmo;
        // Moved aside so that the arrows of the two gizmos do not share pixels.
        other.Transform.Position3D = new(-3, 0, 0);
        Grab(gizmo, GizmoHandleId.PXSlider, onArrow);
        var cameraPosition = Camera.Transform.Position;
        // While a handle is dragged, the wheel must leave the camera alone. The same scroll after
        // the removal has to move it, which shows that the drag was what held it back.
        Scroll(1);
        Assert.Equal(cameraPosition, Camera.Transform.Position);

        if (remove) Engine.RemoveGizmo(gizmo);
        else gizmo.SetEnabled(false);
        // Read before another frame runs, so removing or disabling must end the drag at once.
        // Release is not called in this test.
        Assert.True(Engine is { DraggedGizmo: null, JustReleasedDrag: true });
        Assert.Equal(GizmoHandleId.PXSlider, HandleAt(other, PixelOn(other, onArrow)));
        Scroll(1);
        Assert.NotEqual(cameraPosition, Camera.Transform.Position);
    });

    [Fact]
    public void Behaviours_and_listeners_can_veto() => RunWithHand(() =>
    {
        var gizmo = Engine.CreateMoveGizmo().Gizmo;
        var recorder = gizmo.AddBehaviour<Recorder>();
        recorder.AllowsDrag = false;
        // The veto lets the press through but leaves the drag handle at None. Releasing allows the
        // next press to start afresh.
        Grab(gizmo, GizmoHandleId.None, onArrow);
        Release();
        // A disabled behaviour is no longer asked, so the drag begins although AllowsDrag is still
        // false.
        recorder.SetEnabled(false);
        Grab(gizmo, GizmoHandleId.PXSlider, onArrow);
        Release();
        Engine.CanDoHoverUpdate += answer => answer.No();
        Assert.Equal(GizmoHandleId.None, HandleAt(gizmo, PixelOn(gizmo, onArrow)));
    });

    [Fact]
    public void A_listener_can_redirect_an_offset() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        gizmo.OffsetDragAxisModify += (_, direction, _) => new(0, 5 * direction.X, 0);
        // The pointer goes one unit against X from the grabbed point, and the cube ends one unit
        // against Y. The listener's vector therefore sets the direction, and its factor of 5 does
        // not lengthen the move.
        MoveTo(PixelOf(Grab(gizmo, GizmoHandleId.PXSlider, onArrow) - Vector3.UnitX));
        AssertNear(-Vector3.UnitY, cube.Position);
    });

    [Fact]
    public void The_nearer_gizmo_is_drawn_last_and_hovered_unless_the_other_has_priority() => RunWithHand(() =>
    {
        var near = Engine.CreateScaleGizmo().Gizmo;
        var far = Engine.CreateScaleGizmo().Gizmo;
        // The camera stands at (4, 3, -6), so this is (-4, -3, 6), straight behind the origin as
        // seen from it. Both gizmos then lie under the pixel of the origin.
        far.Transform.Position3D = -Camera.Transform.Position;
        var calls = near.AddBehaviour<Recorder>().Calls;
        // Both recorders write to one list, which makes the drawing order of the two gizmos
        // visible.
        far.AddBehaviour(new Recorder { Calls = calls, OnRender = "far" });
        near.GetFirstBehaviourOfType<Recorder>()!.OnRender = "near";
        Frames();
        Assert.Equal(["far", "near"], calls);

        MoveTo(PixelOf(Vector3.Zero));
        Assert.Same(near, Engine.HoveredGizmo);
        // Priority outranks distance: the farther gizmo takes the hover without the pointer
        // moving.
        far.HoverPriority3D.MakeHigherThan(near.HoverPriority3D);
        Frames();
        Assert.Equal((false, true), (near.IsHovered, far.IsHovered));
    });

    [Fact]
    public void A_camera_that_moves_late_in_the_frame_gets_a_gizmo_of_the_right_size() => RunWithHand(() =>
    {
        Engine.CreateScaleGizmo();
        var before = LitPixels().Count;
        Bench.Add<Retreat>();
        Frames(2);
        // At three times the distance, a gizmo of unchanged world size would cover about a ninth
        // of the pixels. Staying within 5 percent shows that its size followed the late move.
        Assert.InRange(LitPixels().Count, before * 0.95, before * 1.05);
    });

    [Fact]
    public void A_gizmo_keeps_its_handles_and_behaviours_apart() => Run(() =>
    {
        var gizmo = Engine.CreateGizmo();
        var handle = gizmo.CreateHandle(GizmoHandleId.SafeClientId)!;
        Assert.Null(gizmo.CreateHandle(GizmoHandleId.SafeClientId));
        var far = new SphereShape3D { Center = new(0, 0, 9), Radius = 1 };
        // Add3DShape returns the index of the new shape, and -1 for one that the handle already
        // holds.
        Assert.Equal([0, 1, -1], new[] { far, new SphereShape3D { Center = new(0, 0, 5), Radius = 1 }, far }.Select(handle.Add3DShape));
        var ray = new Ray(Vector3.Zero, Vector3.UnitZ);
        // The ray enters the sphere at depth 5 after 4 units and the one at depth 9 after 8, so
        // the nearest hoverable shape decides. Switching off shape 1 leaves the farther sphere.
        Assert.Equal(4, handle.GetHoverData(ray)!.Value.HoverEnter3D, 1e-4f);
        handle.Set3DShapeHoverable(1, false);
        Assert.Equal(8, handle.GetHoverData(ray)!.Value.HoverEnter3D, 1e-4f);
        handle.SetVisible(false);
        Assert.Empty(gizmo.GetAllHandlesHoverData(ray));

        var move = Engine.CreateMoveGizmo();
        // A behaviour that belongs to another gizmo is refused. Removing it from its own gizmo
        // also clears that gizmo's MoveGizmo property.
        Assert.False(gizmo.AddBehaviour(move));
        Assert.True(move.Gizmo.RemoveBehaviour(move));
        Assert.Null(move.Gizmo.MoveGizmo);
    });

    /// <summary>
    /// Triples the camera's distance from the origin in the late update, then disables itself so
    /// that this happens once.
    /// </summary>
    sealed class Retreat : Component, ILateUpdate
    {
        public void LateUpdate(in Frame frame)
        {
            Camera.Transform.Position *= 3;
            Enabled = false;
        }
    }

    /// <summary>
    /// Calls can be set on creation so that recorders may share a list. Rendering is logged only
    /// when OnRender is set, which keeps it out of the log of hover and drag hooks.
    /// </summary>
    sealed class Recorder : GizmoBehaviour
    {
        public List<string> Calls { get; init; } = [];
        public bool AllowsDrag { get; set; } = true;
        public string? OnRender { get; set; }

        public override bool OnGizmoCanBeginDrag(int handleId) => AllowsDrag;
        public override void OnGizmoHoverEnter(int handleId) => Calls.Add("enter");
        public override void OnGizmoHoverExit(int handleId) => Calls.Add("exit");
        public override void OnGizmoHandlePicked(int handleId) => Calls.Add("pick");
        public override void OnGizmoAttemptHandleDragBegin(int handleId) => Calls.Add("attempt");
        public override void OnGizmoDragBegin(int handleId) => Calls.Add("begin");
        public override void OnGizmoDragUpdate(int handleId) => Calls.Add("update");
        public override void OnGizmoDragEnd(int handleId) => Calls.Add("end");

        public override void OnGizmoRender(Camera camera)
        {
            if (OnRender != null) Calls.Add(OnRender);
        }
    }
}
