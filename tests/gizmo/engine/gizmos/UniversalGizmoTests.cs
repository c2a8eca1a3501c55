/*
 * Checks the gizmo that combines moving, rotating and scaling: which handle wins where they
 * overlap, which groups are visible, and when it is drawn at all. Handles are probed with
 * HandleAt, while visibility is read from the lit pixels of the rendered picture. Two shared
 * offsets, one on the X arrow and one on the Y ring, stand for the move and rotation groups.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class UniversalGizmoTests : GizmoTest
{
    static readonly Vector3 onArrow = new(4, 0, 0);
    /// <summary>
    /// The vector has a length of about 1 and no Y part, so at 6.5 it lies on the Y ring, on the
    /// side of negative Z.
    /// </summary>
    static readonly Vector3 onRing = new Vector3(0.3f, 0, -0.954f) * 6.5f;

    /// <summary>
    /// The probes go from the centre outwards. The cap at 6.5 is as far out as the rings and still
    /// wins, while (2, 3.5, 0) lies about 4 from the centre, where only the ball is left to answer.
    /// </summary>
    [Fact]
    public void Small_handles_win_over_the_large_ones_around_them() => RunWithHand(() =>
    {
        var gizmo = Engine.CreateUniversalGizmo().Gizmo;
        Frames();
        Assert.Equal(GizmoHandleId.MidScaleCap, HandleAt(gizmo, PixelOn(gizmo, new(0.2f, 0.2f, 0))));
        Assert.Equal(GizmoHandleId.XYDblSlider, HandleAt(gizmo, PixelOn(gizmo, new(1.3f, 0.4f, 0))));
        Assert.Equal(GizmoHandleId.PXCap, HandleAt(gizmo, PixelOn(gizmo, new(6.5f, 0, 0))));
        Assert.Equal(GizmoHandleId.YRotationSlider, HandleAt(gizmo, PixelOn(gizmo, onRing)));
        Assert.Equal(GizmoHandleId.CamXYRotation, HandleAt(gizmo, PixelOn(gizmo, new(2, 3.5f, 0))));
    });

    /// <summary>
    /// Each drag or key ends before the next begins, so a group that failed to return would show up
    /// in the following step. Scaling and Shift hide both probes; V hides only the ring.
    /// </summary>
    [Fact]
    public void A_drag_or_a_mode_hides_the_other_groups() => RunWithHand(() =>
    {
        var gizmo = Engine.CreateUniversalGizmo().Gizmo;
        Assert.Equal((true, true), Shown());
        Grab(gizmo, GizmoHandleId.PXSlider, onArrow);
        Assert.Equal((true, false), Shown());
        Release();
        Grab(gizmo, GizmoHandleId.YRotationSlider, onRing);
        Assert.Equal((false, true), Shown());
        Release();
        Grab(gizmo, GizmoHandleId.MidScaleCap, Vector3.Zero);
        Assert.Equal((false, false), Shown());
        Release();
        KeyDown(Key.V);
        Assert.Equal((true, false), Shown());
        KeyUp(Key.V);
        KeyDown(Key.LeftShift);
        Assert.Equal((false, false), Shown());
        KeyUp(Key.LeftShift);
        Assert.Equal((true, true), Shown());

        (bool Arrow, bool Ring) Shown()
        {
            var lit = LitPixels().Keys;
            // Looks for any lit pixel within 2 of the probe, since a thin line need not cover the
            // exact projected point.
            bool IsLit(Vector3 offset) => lit.Any(pixel => Vector2.Distance(pixel, PixelOn(gizmo, offset)) < 2);
            return (IsLit(onArrow), IsLit(onRing));
        }
    });

    [Fact]
    public void It_has_the_same_size_at_1_m_and_at_100_m() => RunWithHand(() =>
    {
        Engine.CreateUniversalGizmo();
        var direction = Vector3.Normalize(new(4, 3, -6));
        Bench.LookFrom(direction);
        var near = LitPixels().Keys;
        Bench.LookFrom(direction * 100);
        var far = LitPixels().Keys;
        // The lower bound makes sure there is a picture worth comparing. The pixels lit in only
        // one of the two views must then stay below 2 percent of the near ones.
        Assert.True(near.Count > 1000);
        Assert.True(near.Except(far).Count() + far.Except(near).Count() < near.Count / 50);
    });

    [Fact]
    public void Behind_the_camera_it_is_neither_drawn_nor_hovered() => RunWithHand(() =>
    {
        var gizmo = Engine.CreateUniversalGizmo().Gizmo;
        // The camera stands at z = -5 and looks away from the gizmo at the origin. A projection
        // that ignored the sign of the depth would mirror the gizmo into view.
        Bench.LookFrom(new(0, 0, -5), new(0, 0, -10));
        Assert.Empty(LitPixels());
        // Scans from the centre to the right in steps of 6 pixels, to cross any ring or arrow that
        // might answer there.
        for (var x = 320; x < 440; x += 6) Assert.Equal(GizmoHandleId.None, HandleAt(gizmo, new(x, 200)));
        KeyDown(Key.LeftShift);
        Assert.Equal(GizmoHandleId.None, HandleAt(gizmo, new(320, 200)));
    });

    /// <summary>
    /// The pointer rests on the arrow and a mode key may be held, so hover and mode changes have
    /// had their effect. From then on, a gizmo that kept requesting frames would keep the
    /// application busy.
    /// </summary>
    [Theory]
    [InlineData(Key.None)]
    [InlineData(Key.LeftShift)]
    [InlineData(Key.V)]
    public void At_rest_nothing_is_redrawn_even_with_two_viewports(Key held) => RunWithHand(() =>
    {
        var second = new SceneObject().Add<Camera>();
        second.Transform.Position = new(1, 1, -20);
        ZarnCameraViewports.Get.AddCamera(second, new Rect(0, 0, 0.3f, 0.5f));
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectUniversalGizmo(), cube);
        gizmo.UniversalGizmo!.SetMvVertexSnapTargetObjects([cube.Object]);
        Engine.CreateScaleGizmo().Gizmo.Transform.Position3D = new(3, 0, 0);
        KeyDown(held);
        MoveTo(PixelOn(gizmo, onArrow));
        // These frames let the changes from the setup settle; the counter is attached only
        // afterwards.
        Frames(30);
        var draws = 0;
        Camera.Guides += _ => draws++;
        Frames(10);
        // Removed before the assertion, so a failed count does not leave the second viewport
        // registered.
        ZarnCameraViewports.Get.RemoveCamera(second);
        Assert.Equal(0, draws);
    });
}
