/*
 * Checks how drags on the scale gizmo turn into object scale, above all around zero, where a size
 * could be lost for good. A test grabs a handle, moves the pointer by a world distance and
 * compares the cube's scale with one plus the scaled distance. The other tests cover snapped
 * steps, uniform scaling with its drawn feedback, and the two-axis handles offered while Shift is
 * down.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class ScaleGizmoTests : GizmoTest
{
    /// <summary>
    /// Change of the scale factor per unit dragged on a slider or the mid cap, when not snapping.
    /// </summary>
    const float Sensitivity = 0.6f;

    /// <summary>
    /// At a factor of -0.5 the X size 2 becomes -1 when unconstrained, but is held at 0.25 by the
    /// minimum when constrained.
    /// </summary>
    [Theory]
    [InlineData(false, -1)]
    [InlineData(true, 0.25f)]
    public void Scaling_through_zero_and_back_ends_at_the_starting_size(bool constrained, float mirroredX) => RunWithHand(() =>
    {
        var cube = AddCube(new(0, 0, 1));
        cube.LocalScale = new(2, 0.5f, 1);
        var gizmo = Attach(Engine.CreateObjectScaleGizmo(), cube);
        var behaviour = gizmo.ObjectTransformGizmo!;
        behaviour.ScaleConstraintEnabled = constrained;
        behaviour.MinPositiveScale = new(0.25f);
        behaviour.SetCustomWorldPivot(new(-1, 0, 1));
        behaviour.SetTransformPivot(GizmoObjectTransformPivot.CustomWorldPivot);

        var grabbed = Grab(gizmo, GizmoHandleId.PXSlider, new Vector3(5, 0, 0));
        ScaleTo(0);
        // The size may come close to zero but not reach it, since no later factor could bring it
        // back. The sign is left open, hence the absolute value.
        Assert.InRange(Math.Abs(cube.LocalScale.X), 1.9e-4f, 0.25f);
        ScaleTo(-0.5f);
        AssertNear(new(mirroredX, 0.5f, 1), cube.LocalScale);
        ScaleTo(0);
        ScaleTo(1);
        AssertNear(new(2, 0.5f, 1), cube.LocalScale, 1e-4f);
        // Scaling about the pivot at x = -1 also shifts the cube, so the way back has to restore
        // its position as well.
        AssertNear(new(0, 0, 1), cube.Position, 1e-4f);

        // Turns a target factor into a distance from the grab point: factor 0 is (0 - 1) / 0.6,
        // about 1.67 units back, and factor 1 is the grab point itself.
        void ScaleTo(float factor) => MoveTo(PixelOf(grabbed + Vector3.UnitX * (factor - 1) / Sensitivity));
    });

    [Fact]
    public void Snapped_steps_can_land_on_zero_and_leave_it() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectScaleGizmo(), cube);
        Engine.ScaleGizmoSettings3D.YSnapStep = 0.5f;
        KeyDown(Key.LeftCtrl);
        var grabbed = Grab(gizmo, GizmoHandleId.PYSlider, new Vector3(0, 4, 0));
        // 1.2 units hold two steps of 0.5, which take the scale from 1 to 0. The gizmo reports
        // 1e-4 in place of 0.
        MoveTo(PixelOf(grabbed - Vector3.UnitY * 1.2f));
        Assert.Equal(1e-4f, gizmo.TotalDragScale.Y);
        MoveTo(PixelOf(grabbed + Vector3.UnitY * 0.1f));
        // 0.1 is less than a step, so the total scale is 1 again. Relative to the previous 1e-4
        // that is a factor of 10000, and applying it must give the cube its old size.
        Assert.Equal(1e4f, gizmo.RelativeDragScale.Y, 1f);
        AssertNear(Vector3.One, cube.LocalScale, 1e-6f);
    });

    [Fact]
    public void The_mid_cap_scales_uniformly_and_stretches_the_sliders() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectScaleGizmo(), cube);
        Grab(gizmo, GizmoHandleId.MidScaleCap, Vector3.Zero);
        // The target is one unit from the centre, so the factor is 1 + 0.6 = 1.6 on each axis.
        MoveTo(PixelOf(Vector3.Normalize(Camera.Transform.Right + Camera.Transform.Up)));
        AssertNear(new(1 + Sensitivity), cube.LocalScale);
        // The Y slider has to be drawn longer by the same factor: 5.5 * 1.6 = 8.8.
        var tip = PixelOn(gizmo, new(0, 5.5f * (1 + Sensitivity), 0));
        Assert.Contains(LitPixels().Keys, pixel => Vector2.Distance(pixel, tip) < 2);
    });

    [Fact]
    public void Shift_offers_triangles_that_scale_two_of_the_object_s_own_axes() => RunWithHand(() =>
    {
        var cube = AddCube();
        cube.Euler = new(0, -20, 10);
        var gizmo = Attach(Engine.CreateObjectScaleGizmo(), cube);
        KeyDown(Key.LeftShift);
        var grabbed = Grab(gizmo, GizmoHandleId.XYDblSlider, new Vector3(0.75f, 0.75f, 0));
        // Shift goes up before the move, so the two-axis mode must last as long as the drag; the
        // final assertion checks that.
        KeyUp(Key.LeftShift);
        // The cube is tilted, so the drag follows its own right and up axes. Half a unit along
        // their diagonal adds 0.5 to X and Y, without the factor of 0.6, and leaves Z alone.
        MoveTo(PixelOf(grabbed + Vector3.Normalize(cube.Right + cube.Up) * 0.5f));
        AssertNear(new(1.5f, 1.5f, 1), cube.LocalScale);
        Assert.Equal(GizmoMultiAxisScaleMode.DoubleAxis, gizmo.ScaleGizmo!.MultiAxisScaleMode);
    });
}
