/*
 * Checks the geometry and drag behaviour of gizmo parts: caps, line sliders in the scene and on
 * the screen, plane sliders and the slider collection. Each test body goes through RunWithGizmo,
 * which aims the camera, stores a new gizmo in the shared static Gizmo property and only then
 * calls the body, so AddArrow, which reads that property, has to be called from inside it.
 * Expected shapes are probed with rays through Hit or the part's handle, while drags are played
 * with Hold and read back from part and transform state.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;
using static Zarn.Tests.RandomGeometry;

namespace Zarn.Tests;

public class PartTests : BenchTest
{
    const int Id = GizmoHandleId.SafeClientId;
    static readonly Vector2 Middle = new(160, 100);

    static Gizmo Gizmo { get; set; } = null!;

    /// <summary>Runs with an empty gizmo at the origin, seen along +Z.</summary>
    static void RunWithGizmo(Action test) => Run(() =>
    {
        Bench.LookFrom(new(0, 0, -10));
        Gizmo = ZarnGizmosEngine.Get!.CreateGizmo();
        Gizmo.Transform.Position2D = Middle;
        test();
    }, bench => bench.Add<Hand>());

    static GizmoLineSlider3D AddArrow(int axis = 0, GizmoLine3DType type = GizmoLine3DType.Thin)
    {
        // Each axis takes two neighbouring ids, the even offset for the slider and the odd one for
        // its cap: axis 2 gets Id + 4 and Id + 5. Another part on the same gizmo needs an id
        // outside that range, as the square with Id + 10 has.
        var arrow = new GizmoLineSlider3D(Gizmo, Id + 2 * axis, Id + 2 * axis + 1) { LookAndFeel = { LineType = type } };
        arrow.MapDirection(axis, AxisSign.Positive);
        arrow.Refresh();
        return arrow;
    }

    /// <summary>
    /// The pointer is at the start before the press, so the press takes what lies there. The button
    /// stays down, which lets a test inspect the drag in progress; a test that needs it to end
    /// calls Release itself.
    /// </summary>
    static void Hold(Vector2 from, Vector2 to)
    {
        MoveTo(from);
        Press();
        MoveTo(to);
        Frames();
    }

    /// <summary>
    /// Gives null on a miss and otherwise the distance at which the ray enters the part.
    /// </summary>
    static float? Hit(GizmoPart part, Vector3 origin, Vector3 direction) => part.Handle.GetHoverData(new(origin, direction))?.HoverEnter3D;

    [Theory]
    [InlineData(GizmoCap3DType.Cone, 1.65f)]
    [InlineData(GizmoCap3DType.Pyramid, 1.65f)]
    [InlineData(GizmoCap3DType.Box, 0.7f)]
    [InlineData(GizmoCap3DType.Sphere, 0.9f)]
    [InlineData(GizmoCap3DType.TriangPrism, 1)]
    public void A_cap_fills_the_stretch_beyond_the_end_either_way_round(GizmoCap3DType type, float length) => RunWithGizmo(() =>
    {
        var cap = new GizmoCap3D(Gizmo, Id) { LookAndFeel = { CapType = type, UseZoomFactor = false, Scale = 2 } };
        var view = Maths.FromEuler(new(20, 50, 0));
        var end = new Vector3(1, 2, 3);
        Frames();
        // The ray runs across the cap's axis, starting 9 units below it, so `along` is a fraction
        // of the cap's length. With Scale 2 a cone is 3.3 units long, and 0.98 lies 0.066 short of
        // its far end.
        bool IsHitAt(float along, float aside) =>
            Hit(cap, end + view.Look * 2 * length * along + view.Right * aside - view.Up * 9, view.Up) != null;
        foreach (var isInverted in new[] { false, true })
        {
            if (isInverted) cap.CapSlider3DInvert(view.Look, end);
            else cap.CapSlider3D(view.Look, end);
            Assert.Equal([false, true, true, false], new[] { -0.02f, 0.02f, 0.98f, 1.02f }.Select(along => IsHitAt(along, 0)));
            // Both mountings fill the same stretch, so only the taper tells them apart. Near the
            // far end a cone is too thin to be hit 0.4 off its axis, unless it is inverted and has
            // its base there.
            if (type is GizmoCap3DType.Cone or GizmoCap3DType.Pyramid) Assert.Equal(isInverted, IsHitAt(0.9f, 0.4f));
        }
    });

    [Theory]
    [InlineData(GizmoCap2DType.Quad, 25)]
    [InlineData(GizmoCap2DType.Circle, 24)]
    [InlineData(GizmoCap2DType.Arrow, 20)]
    public void So_does_a_cap_on_the_screen(GizmoCap2DType type, float length) => RunWithGizmo(() =>
    {
        var cap = new GizmoCap2D(Gizmo, Id) { LookAndFeel = { CapType = type } };
        // This has length 1, so the distances probed below are in pixels: a quad must be hit at 1
        // and 24 but missed at -1 and 26.
        var direction = new Vector2(-0.6f, 0.8f);
        Frames();
        foreach (var mount in new[] { cap.CapSlider2D, cap.CapSlider2DInvert })
        {
            mount(direction, Middle);
            Assert.Equal([false, true, true, false], new[] { -1, 1, length - 1, length + 1 }
                .Select(along => cap.Handle.GetHoverData(Camera.RayAt(Middle + direction * along)) != null));
        }
    });

    [Fact]
    public void A_box_cap_and_its_bar_keep_to_the_axes_however_the_gizmo_was_turned() => RunWithGizmo(() =>
    {
        var arrow = AddArrow(1, GizmoLine3DType.Box);
        arrow.LookAndFeel.CapLookAndFeel.CapType = GizmoCap3DType.Box;
        var random = new Random(1);
        // The rotations add up, and neither Refresh nor Frames follows, so the arrow must keep up
        // with the transform by itself.
        for (var i = 0; i < 20; i++) Gizmo.Transform.Rotate3D(random.AnyRotation());
        var zoom = arrow.GetZoomFactor(Camera);
        Assert.Equal(1, arrow.Cap.Rotation.Look.AbsDot(Gizmo.Transform.Look3D), 1e-4f);
        Assert.Equal(0.18f * zoom, arrow.GetRealSizeAlongDirection(Camera, Gizmo.Transform.Right3D), 1e-3f);
        // The box cap is 0.7 long and placed by its center, so 5.35 is a bar of 5 plus half a cap,
        // all scaled by the zoom.
        AssertClose(Gizmo.Transform.Up3D * 5.35f * zoom, arrow.Cap.Position);
    });

    [Fact]
    public void A_square_lies_on_the_cameras_side_clear_of_both_bars() => RunWithGizmo(() =>
    {
        Gizmo.Transform.Position3D = new(1, 2, 3);
        Gizmo.Transform.Rotation3D = Maths.FromEuler(new(10, 20, 30));
        var arrows = Enumerable.Range(0, 3).Select(axis => AddArrow(axis, GizmoLine3DType.Cylinder)).ToArray();
        var square = new GizmoPlaneSlider3D(Gizmo, Id + 10);
        // The corners of a box of size 2 around zero are the eight sign combinations, so the
        // camera looks in from each octant of the turned gizmo once.
        foreach (var octant in new AABB(Vector3.Zero, new(2)).GetCornerPoints())
        {
            Bench.LookFrom(Gizmo.Transform.TransformPoint3D(octant * 5), Gizmo.Transform.Position3D);
            Frames();
            for (var first = 0; first < 3; first++)
            {
                var second = (first + 1) % 3;
                square.MakeSliderPlane(Gizmo.Transform, (PlaneId)first, arrows[first], arrows[second], Camera);
                // The element along the plane's normal is cleared. For octant (1, -1, 1) and first
                // = 1 the plane is spanned by axes 1 and 2, axis 0 is zeroed, and the square is
                // expected at (0, -0.65, 0.65) times the zoom.
                var expected = octant.WithElement((first + 2) % 3, 0) * 0.65f * square.GetZoomFactor(Camera);
                AssertClose(expected, Gizmo.Transform.InverseTransformPoint3D(square.Position));
                AssertClose(Gizmo.Transform.GetAxes3D()[first] * octant[first], square.Right);
            }
        }
    });

    [Fact]
    public void Dragging_a_cap_moves_the_gizmo_along_the_arrow() => RunWithGizmo(() =>
    {
        var arrow = AddArrow();
        var grabbed = arrow.Cap.Position * 1.2f;
        // The pointer also moves 1 unit up, which must have no effect: the slider passes on only
        // the 2 units along its own X axis.
        Hold(PixelOf(grabbed), PixelOf(grabbed + new Vector3(2, 1, 0)));
        Assert.True(arrow.IsDragged && arrow.IsMoving && arrow.OverrideColor.IsActive);
        AssertClose(new(2, 0, 0), Gizmo.Transform.Position3D);
        AssertClose(new(2, 0, 0), arrow.StartPosition);
        // The button is still down here, so disabling the gizmo has to end the drag without a
        // release.
        Gizmo.SetEnabled(false);
        Assert.False(arrow.IsMoving || arrow.OverrideColor.IsActive);
    });

    [Fact]
    public void An_arrow_scaled_through_its_start_points_backwards_and_so_do_those_that_it_drives() => RunWithGizmo(() =>
    {
        var arrow = AddArrow(0, GizmoLine3DType.Cylinder);
        var driven = AddArrow(1);
        // Links the Y arrow to the X arrow's handle, so dragging the X arrow scales both.
        driven.RegisterScalerHandle(arrow.HandleId, [0]);
        arrow.SetDragChannel(GizmoDragChannel.Scale);
        // The hold below must still scale the arrow, so None may not undo the channel set just
        // before.
        arrow.SetDragChannel(GizmoDragChannel.None);
        var end = arrow.Cap.Position;
        Hold(PixelOf(end / 2), PixelOf(end / 2 - new Vector3(3, 0, 0)));
        AssertClose(end * -2, arrow.Cap.Position, 0.01f);
        AssertClose(-Vector3.UnitX, arrow.Cap.Rotation.Up);
        // The driven arrow takes over the factor of -2 but keeps its own axis. Both arrows have
        // the same length at rest, which is why end.X serves for the Y arrow too.
        AssertClose(Vector3.UnitY * end.X * -2, driven.Cap.Position, 0.01f);
        // The bar now reaches back to twice -end, so a ray through -end meets it halfway.
        Assert.NotNull(Hit(arrow, -end - Vector3.UnitZ * 9, Vector3.UnitZ));
        Release();
        Frames();
        // The scale lasts only as long as the drag; after the release the arrow has its resting
        // length again.
        AssertClose(end, arrow.Cap.Position);
    });

    [Fact]
    public void A_bar_on_the_screen_scaled_through_its_start_lies_behind_it() => RunWithGizmo(() =>
    {
        var bar = new GizmoLineSlider2D(Gizmo, Id, Id + 1) { LookAndFeel = { LineType = GizmoLine2DType.Box } };
        bar.SetDragChannel(GizmoDragChannel.Scale);
        // The two pixels mirror each other about the bar's start, so the length is multiplied by
        // -1 and an end 50 pixels to the right lands 50 to the left. The cap's position stays 12.5
        // pixels beyond the end, now on the left too.
        Hold(PixelOf(new(1, 0, 0)), PixelOf(new(-1, 0, 0)));
        AssertClose(Middle - new Vector2(50, 0), bar.GetRealEndPosition(), 0.1f);
        AssertClose(Middle - new Vector2(62.5f, 0), bar.Cap.Position, 0.1f);
        Assert.NotNull(bar.Handle.GetHoverData(Camera.RayAt(Middle - new Vector2(30, 0))));
        Assert.Null(bar.Handle.GetHoverData(Camera.RayAt(Middle + new Vector2(30, 0))));
    });

    [Theory]
    [InlineData(-10)]
    [InlineData(10)]
    public void An_arrow_on_the_screen_turns_with_the_pointer_from_either_side(float cameraZ) => RunWithGizmo(() =>
    {
        Bench.LookFrom(new(0, 0, cameraZ));
        var arrow = new GizmoLineSlider2D(Gizmo, Id, Id + 1) { Settings = { RotationSensitivity = 1 } };
        arrow.SetDragChannel(GizmoDragChannel.Rotation);
        // At sensitivity 1 the 90 pixels of travel must give 90 degrees. The pointer's own angle
        // about the start changes by only about 72 degrees (atan of 90 / 30), so following that
        // angle would fail.
        Hold(Middle + new Vector2(30, 0), Middle + new Vector2(30, 90));
        AssertClose(Vector2.UnitY, arrow.Direction);
    });

    [Fact]
    public void A_ring_is_taken_by_its_border_and_if_asked_only_on_the_near_side() => RunWithGizmo(() =>
    {
        Bench.LookFrom(new(0, 6, -10));
        var ring = new GizmoPlaneSlider3D(Gizmo, Id)
        {
            LocalRotation = Maths.AngleAxis(90, Vector3.UnitX),
            LookAndFeel = { PlaneType = GizmoPlane3DType.Circle, CircleRadius = 3, UseZoomFactor = false },
        };
        ring.SetVisible(false);
        // The query is lazy: the pointer moves while Assert.Equal enumerates it, so each check
        // sees the settings in force at that moment.
        IEnumerable<bool> NearMiddleFar() => new[] { -3, 0, 3 }.Select(z =>
        {
            MoveTo(PixelOf(new(0, 0, z)));
            return ring.IsHovered;
        });
        Assert.Equal([true, false, true], NearMiddleFar());
        ring.Settings.IsCircleHoverCullEnabled = true;
        Assert.Equal([true, false, false], NearMiddleFar());
        ring.SetBorderHoverable(false);
        Assert.Equal([false, false, false], NearMiddleFar());
        ring.SetBorderHoverable(true);
        // Hoverable alone is not enough, as a hidden border must not be hit either.
        ring.SetBorderVisible(false);
        Assert.Equal([false, false, false], NearMiddleFar());
    });

    [Fact]
    public void A_collection_holds_a_slider_once_and_sorts_from_far_to_near() => RunWithGizmo(() =>
    {
        Bench.LookFrom(new(9, 2, -10));
        GizmoLineSlider3D[] arrows = [AddArrow(0), AddArrow(1), AddArrow(2)];
        var collection = new GizmoLineSlider3DCollection();
        foreach (var arrow in arrows.Concat(arrows)) collection.Add(arrow);
        // Adding the arrows twice must still give three entries. Seen from (9, 2, -10), the X
        // arrow leans toward the camera most, Y a little and Z away, hence the order Z, Y, X.
        Assert.Equal([arrows[2], arrows[1], arrows[0]], collection.GetRenderSortedSliders(Camera));
        Assert.True(collection.Contains(Id) && collection.ContainsCapId(Id + 1) && !collection.Contains(Id + 1));
        collection.Make3DHoverPriorityLowerThan(new() { Value = 4 });
        Frames();
        // A larger value means a lower priority, so one step below 4 is 5, and the collection
        // passes it on to the caps as well.
        Assert.Equal(5, arrows[0].Cap.HoverPriority3D.Value);
    });
}
