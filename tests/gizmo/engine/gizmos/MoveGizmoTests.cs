/*
 * Drives the move gizmo with simulated pointer and key input and checks which handle answers,
 * where the cube lands and what is lit. A test body runs inside RunWithHand, attaches a gizmo to a
 * cube, finds a handle by its pixel, grabs it and moves the pointer to the pixel of the world
 * point it should reach. PixelOn takes an offset from the gizmo and PixelOf a world point, so drag
 * targets go through PixelOf. Keys stay down until KeyUp, and SnappingGizmo returns with V held,
 * so the order of key calls matters.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class MoveGizmoTests : GizmoTest
{
    /// <summary>
    /// Along X, 4 lies on the shaft and 6.2 on the cap. Hovering either one must light both, and
    /// moving away to pixel (5, 5) must put both out again.
    /// </summary>
    [Theory]
    [InlineData(GizmoHandleId.PXSlider, 4f)]
    [InlineData(GizmoHandleId.PXCap, 6.2f)]
    public void Arrow_and_cap_light_up_together(int handleId, float along) => RunWithHand(() =>
    {
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), AddCube());
        Assert.Equal((false, false), Highlighted());
        Assert.Equal(handleId, HandleAt(gizmo, PixelOn(gizmo, new(along, 0, 0))));
        Assert.Equal((true, true), Highlighted());
        MoveTo(new(5, 5));
        Assert.Equal((false, false), Highlighted());

        (bool Arrow, bool Cap) Highlighted()
        {
            // Yellow means much red, nearly as much green and little blue, a test that a purely
            // red, green or blue pixel fails.
            var yellow = LitPixels().Where(pixel => pixel.Value.X > 0.4f && pixel.Value.Y > 0.9f * pixel.Value.X && pixel.Value.Z < 0.4f);
            bool IsYellowAt(float x) => yellow.Any(pixel => Vector2.Distance(pixel.Key, PixelOn(gizmo, new(x, 0, 0))) < 3);
            return (IsYellowAt(4), IsYellowAt(6.2f));
        }
    });

    /// <summary>
    /// Each offset lies in the axis or plane its handle can move along; otherwise the cube could
    /// not follow the pointer to the target pixel.
    /// </summary>
    [Theory]
    [InlineData(GizmoHandleId.PXSlider, 4, 0, 0, 1.7f, 0, 0, false)]
    [InlineData(GizmoHandleId.PYCap, 0, 6.6f, 0, 0, -2.2f, 0, false)]
    [InlineData(GizmoHandleId.PZSlider, 0, 0, 4, 0, 0, 3, false)]
    [InlineData(GizmoHandleId.XYDblSlider, 0.8f, 0.8f, 0, -2, 1, 0, false)]
    [InlineData(GizmoHandleId.YZDblSlider, 0, 0.8f, -0.8f, 0, 1, 2, false)]
    [InlineData(GizmoHandleId.ZXDblSlider, 0.8f, 0, -0.8f, -1, 0, 2, false)]
    [InlineData(GizmoHandleId.PXSlider, 4, 0, 0, 1.7f, 0, 0, true)]
    [InlineData(GizmoHandleId.XYDblSlider, 0.8f, 0.8f, 0, -2, 1, 0, true)]
    public void The_grabbed_point_stays_under_the_pointer(
        int handleId, float x, float y, float z, float dx, float dy, float dz, bool orthographic) => RunWithHand(() =>
    {
        Camera.Orthographic = orthographic;
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        var grabbed = Grab(gizmo, handleId, new Vector3(x, y, z));
        // The shares are measured from the grab point, not added up: with dx = 1.7 the cube goes
        // to 0.17, 0.34, 1.7, -0.85 and back to 0. A drag that accumulated error would miss the
        // later stops.
        foreach (var share in new[] { 0.1f, 0.2f, 1, -0.5f, 0 })
        {
            var offset = new Vector3(dx, dy, dz) * share;
            MoveTo(PixelOf(grabbed + offset));
            AssertNear(offset, cube.Position);
            AssertNear(offset, gizmo.Transform.Position3D);
        }
    });

    [Fact]
    public void Ctrl_snaps_to_whole_steps() => RunWithHand(() =>
    {
        var cube = AddCube(new(0.25f, 0, 0));
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        Engine.MoveGizmoSettings3D.YSnapStep = 0.5f;
        KeyDown(Key.LeftCtrl);
        var grabbed = Grab(gizmo, GizmoHandleId.XYDblSlider, new Vector3(0.8f, 0.8f, 0));
        // 0.9 is short of the X step of 1 and -0.4 short of the Y step of 0.5, so nothing may
        // move. Rounding to the nearest step would already have moved the cube.
        MoveTo(PixelOf(grabbed + new Vector3(0.9f, -0.4f, 0)));
        AssertNear(new(0.25f, 0, 0), cube.Position, 0);
        // 2.3 holds two X steps and -1.6 three Y steps. They count from the starting position,
        // hence 0.25 + 2 = 2.25 rather than a whole number.
        MoveTo(PixelOf(grabbed + new Vector3(2.3f, -1.6f, 0)));
        AssertNear(new(2.25f, -1.5f, 0), cube.Position, 1e-5f);
    });

    [Fact]
    public void From_every_octant_the_squares_lie_on_the_side_of_the_camera() => RunWithHand(() =>
    {
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), AddCube());
        // The corners have coordinates of plus or minus 1, so scaling one gives a camera position
        // in that octant, and zeroing one coordinate gives a point on the square facing it.
        foreach (var octant in new AABB(Vector3.Zero, new Vector3(2)).GetCornerPoints())
        {
            Bench.LookFrom(octant * new Vector3(4, 3.5f, 5));
            Assert.Equal(GizmoHandleId.XYDblSlider, HandleAt(gizmo, PixelOn(gizmo, octant with { Z = 0 })));
            Assert.Equal(GizmoHandleId.YZDblSlider, HandleAt(gizmo, PixelOn(gizmo, octant with { X = 0 })));
            Assert.Equal(GizmoHandleId.ZXDblSlider, HandleAt(gizmo, PixelOn(gizmo, octant with { Y = 0 })));
        }
    });

    [Fact]
    public void Shift_moves_across_the_screen() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        // Taken before the first drag, because the later pixels are all relative to where the cube
        // began.
        var start = PixelOf(cube.Position);
        KeyDown(Key.LeftShift);
        Grab(gizmo, GizmoHandleId.CamXYSlider, start);
        MoveTo(start + new Vector2(-70, 30));
        Release();
        // The first drag left the gizmo at start + (-70, 30), so this point is 40 pixels from it
        // along the screen's Y axis.
        Grab(gizmo, GizmoHandleId.PCamYSlider, start + new Vector2(-70, 70));
        KeyUp(Key.LeftShift);   // the mode outlasts its key until the drag ends
        MoveTo(start + new Vector2(0, 20));
        // The second drag spans (70, -50), but its slider passes on only the Y part: 30 - 50 =
        // -20, while X stays at -70. The depth must still be that of the origin, since both drags
        // run parallel to the screen.
        AssertNear(new(start + new Vector2(-70, -20), Camera.GetPointZDistance(Vector3.Zero)), Camera.ToPixel(cube.Position), 0.05f);
        Release();
        Assert.Equal(GizmoHandleId.PXSlider, HandleAt(gizmo, PixelOn(gizmo, new(4, 0, 0))));
    });

    /// <summary>
    /// With both kinds of snapping on, the vertex wins over the grid. With both off, the corner
    /// stays at (0.5, 0.5, -0.5) although the pointer moves.
    /// </summary>
    [Theory]
    [InlineData(true, true, -2.8f, 0.7f, 0.6f)]
    [InlineData(false, false, 0.5f, 0.5f, -0.5f)]
    public void Vertex_snap_puts_a_corner_on_a_vertex_of_another_object(bool toVertices, bool toGrid, float x, float y, float z) =>
        RunWithHand(() =>
        {
            var corner = new Vector3(0.5f, 0.5f, -0.5f);
            var cube = AddCube();
            AddCube(new(-2.8f, 0.75f, 0.6f)).SetParent(cube);   // lies in the way, but moves along
            // Its matching corner is at (-3.3 + 0.5, 0.2 + 0.5, 1.1 - 0.5) = (-2.8, 0.7, 0.6), the
            // expected result of the first case.
            var other = AddCube(new(-3.3f, 0.2f, 1.1f));
            var gizmo = SnappingGizmo(cube);
            gizmo.MoveGizmo!.Settings3D.VertexSnapSettings.CanSnapToObjectVerts = toVertices;
            gizmo.MoveGizmo.Settings3D.VertexSnapSettings.CanSnapToGrid = toGrid;

            // The press misses the corner by a few pixels, so the pivot has to be the nearest
            // vertex and not the exact pointer position.
            Grab(gizmo, GizmoHandleId.VertSnap, PixelOf(corner) + new Vector2(3, -4));
            Assert.Equal(VertexSnapState.Snapping, gizmo.MoveGizmo.GetVertexSnapState());
            MoveTo(PixelOf(other.ToWorld(corner)) + new Vector2(4, 2));
            // One more pixel makes the snap run again after the child has moved along with the
            // cube; the result must not change.
            MoveTo(PixelOf(other.ToWorld(corner)) + new Vector2(5, 2));
            Release();
            AssertNear(new(x, y, z), cube.ToWorld(corner), 1e-6f);

            // Only after V is up does the gizmo have to be back at the centre of its targets, a
            // box that here includes the child.
            KeyUp(Key.V);
            AssertNear(gizmo.ObjectTransformGizmo!.GetTargetObjectGroupWorldAABB().Center, gizmo.Transform.Position3D);
        });

    [Fact]
    public void Away_from_objects_vertex_snap_takes_the_grid() => RunWithHand(() =>
    {
        var cube = AddCube();
        AddCube(new(-5, 0, 0));
        var gizmo = SnappingGizmo(cube);
        Grab(gizmo, GizmoHandleId.VertSnap, PixelOf(new(0.5f, -0.5f, -0.5f)));
        // The grid point nearest to (3.1, 0, -1.05) is (3, 0, -1). Bringing the pivot (0.5, -0.5,
        // -0.5) there moves the cube by (2.5, 0.5, -0.5).
        MoveTo(PixelOf(new(3.1f, 0, -1.05f)));
        AssertNear(new(2.5f, 0.5f, -0.5f), cube.Position, 1e-6f);
    });

    [Fact]
    public void After_an_undo_during_vertex_snap_the_gizmo_returns_to_its_object() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = SnappingGizmo(cube);
        Drag(PixelOf(new(0.5f, -0.5f, -0.5f)), PixelOf(new(3, 0, -1)));
        AssertNear(new(2.5f, 0.5f, -0.5f), cube.Position);
        // V is still down during the undo, so the gizmo has to find its object again once the key
        // is released.
        TapKeys(Key.LeftCtrl, Key.Z);
        KeyUp(Key.V);
        AssertNear(Vector3.Zero, cube.Position);
        AssertNear(Vector3.Zero, gizmo.Transform.Position3D);
    });

    /// <summary>
    /// Unlike SnappingGizmo, this setup names no snap targets, so there is no vertex to pick: the
    /// press starts no drag and the state stays at SelectingPivot. V also takes precedence over
    /// Shift, or a screen slider would answer.
    /// </summary>
    [Fact]
    public void Vertex_snap_needs_a_pivot_and_excludes_the_2D_mode() => RunWithHand(() =>
    {
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), AddCube());
        KeyDown(Key.V);
        KeyDown(Key.LeftShift);
        Assert.Equal(GizmoHandleId.VertSnap, HandleAt(gizmo, PixelOf(Vector3.Zero)));
        Press();
        Assert.False(gizmo.IsDragged);
        Assert.Equal(VertexSnapState.SelectingPivot, gizmo.MoveGizmo!.GetVertexSnapState());
    });

    [Fact]
    public void Gizmos_share_the_look_of_the_engine_until_it_is_taken_away() => RunWithHand(() =>
    {
        var move = Engine.CreateMoveGizmo();
        // Changed after the gizmo was created, yet it must show up there, because the gizmo reads
        // the shared look instead of a copy.
        Engine.MoveGizmoLookAndFeel3D.SetNegativeSliderVisible(0, true);
        Frames();
        Assert.Equal(GizmoHandleId.NXSlider, HandleAt(move.Gizmo, PixelOn(move.Gizmo, new(-4, 0, 0))));
        // Without the shared look the gizmo uses its own, where the negative slider is still
        // hidden. The length of 10 then reaches the point at 9, beyond the cap that otherwise sits
        // near 6.2.
        move.SharedLookAndFeel3D = null;
        move.LookAndFeel3D.SliderLength = 10;
        Assert.Equal(GizmoHandleId.None, HandleAt(move.Gizmo, PixelOn(move.Gizmo, new(-4, 0, 0))));
        Assert.Equal(GizmoHandleId.PXSlider, HandleAt(move.Gizmo, PixelOn(move.Gizmo, new(9, 0, 0))));
    });

    /// <summary>
    /// Attaches a move gizmo ready for vertex snapping, with the cube as the source of pivot
    /// vertices. V is still down on return, so a caller that wants normal handles back must release
    /// it.
    /// </summary>
    static Gizmo SnappingGizmo(Transform cube)
    {
        ZarnSceneGrid.Get!.Settings.IsVisible = true;
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), cube);
        gizmo.MoveGizmo!.SetVertexSnapTargetObjects([cube.Object]);
        KeyDown(Key.V);
        return gizmo;
    }
}
