/*
 * Translates a cap's position, rotation and real sizes into the geometric shape that stands for
 * it. Each controller keeps three facts in agreement: the axis that points along the slider, where
 * the cap's position lies on that axis, and the extent measured along it. Mounting relies on that
 * agreement. The shapes hold copies, so UpdateTransforms must run again after the cap moves or
 * changes size.
 */
namespace Zarn;

// One small class for each form of a cap.

abstract class GizmoCapController<TCap, TShape>(TCap cap, Axis axis, float anchor)
    : GizmoPartController<TCap, TShape>(cap), IGizmoCapController where TCap : GizmoCap where TShape : class, new()
{
    public Axis Axis => axis;
    public float Anchor => anchor;

    /// <summary>
    /// Must measure the cap along Axis, as GizmoCap multiplies it by Anchor, or by 1 - Anchor when
    /// inverted, to find the mounting offset.
    /// </summary>
    public abstract float GetSliderAlignedRealLength(float zoom);
}

sealed class GizmoQuadCap2DController(GizmoCap2D cap) : GizmoCapController<GizmoCap2D, QuadShape2D>(cap, Axis.X, anchor: 0.5f)
{
    /// <summary>
    /// Sizes on the screen are in pixels, so the zoom is not used here or in the other 2D
    /// controllers.
    /// </summary>
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealQuadWidth();

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.RotationDegrees = Part.RotationDegrees;
        Shape.Size = new(Part.GetRealQuadWidth(), Part.GetRealQuadHeight());
    }
}

sealed class GizmoCircleCap2DController(GizmoCap2D cap) : GizmoCapController<GizmoCap2D, CircleShape2D>(cap, Axis.X, anchor: 0.5f)
{
    /// <summary>
    /// The full diameter, 24 for a radius of 12, so that the anchor of 0.5 gives back the radius as
    /// the offset.
    /// </summary>
    public override float GetSliderAlignedRealLength(float zoom) => 2 * Part.GetRealCircleRadius();

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.Radius = Part.GetRealCircleRadius();
    }
}

/// <summary>
/// Anchor 0 goes with BaseCenter below: the cap's position is the middle of the base, and the
/// height is measured from there along Y.
/// </summary>
sealed class GizmoArrowCap2DController(GizmoCap2D cap) : GizmoCapController<GizmoCap2D, ConeShape2D>(cap, Axis.Y, anchor: 0)
{
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealArrowHeight();

    public override void UpdateTransforms(float zoom)
    {
        Shape.BaseCenter = Part.Position;
        Shape.RotationDegrees = Part.RotationDegrees;
        Shape.BaseRadius = Part.GetRealArrowBaseRadius();
        Shape.Height = Part.GetRealArrowHeight();
    }
}

sealed class GizmoConeCap3DController(GizmoCap3D cap) : GizmoCapController<GizmoCap3D, ConeShape3D>(cap, Axis.Y, anchor: 0)
{
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealConeHeight(zoom);

    public override void UpdateTransforms(float zoom)
    {
        Shape.BaseCenter = Part.Position;
        Shape.Rotation = Part.Rotation;
        Shape.BaseRadius = Part.GetRealConeRadius(zoom);
        Shape.Height = Part.GetRealConeHeight(zoom);
    }
}

sealed class GizmoPyramidCap3DController(GizmoCap3D cap) : GizmoCapController<GizmoCap3D, PyramidShape3D>(cap, Axis.Y, anchor: 0)
{
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealPyramidHeight(zoom);

    public override void UpdateTransforms(float zoom)
    {
        Shape.BaseCenter = Part.Position;
        Shape.Rotation = Part.Rotation;
        Shape.BaseWidth = Part.GetRealPyramidWidth(zoom);
        Shape.BaseDepth = Part.GetRealPyramidDepth(zoom);
        Shape.Height = Part.GetRealPyramidHeight(zoom);
    }
}

sealed class GizmoBoxCap3DController(GizmoCap3D cap) : GizmoCapController<GizmoCap3D, BoxShape3D>(cap, Axis.X, anchor: 0.5f)
{
    /// <summary>
    /// The width, because GetRealBoxSize puts the width on X, the axis named above.
    /// </summary>
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealBoxWidth(zoom);
    public override void UpdateTransforms(float zoom) => Shape.FromOBB(new(Part.Position, Part.GetRealBoxSize(zoom), Part.Rotation));
}

sealed class GizmoSphereCap3DController(GizmoCap3D cap) : GizmoCapController<GizmoCap3D, SphereShape3D>(cap, Axis.X, anchor: 0.5f)
{
    public override float GetSliderAlignedRealLength(float zoom) => 2 * Part.GetRealSphereRadius(zoom);

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.Rotation = Part.Rotation;
        Shape.Radius = Part.GetRealSphereRadius(zoom);
    }
}

/// <summary>
/// A prism mounts by its front face: Z points along the slider, and the depth is the length on it.
/// </summary>
sealed class GizmoTriPrismCap3DController(GizmoCap3D cap) : GizmoCapController<GizmoCap3D, TriangPrismShape3D>(cap, Axis.Z, anchor: 0)
{
    public override float GetSliderAlignedRealLength(float zoom) => Part.GetRealTriPrismDepth(zoom);

    public override void UpdateTransforms(float zoom)
    {
        Shape.Rotation = Part.Rotation;
        Shape.Width = Part.GetRealTriPrismWidth(zoom);
        Shape.Height = Part.GetRealTriPrismHeight(zoom);
        Shape.Depth = Part.GetRealTriPrismDepth(zoom);
        // Set after the rotation and depth, which relate the front face to the rest of the prism;
        // keep it last.
        Shape.FrontCenter = Part.Position;
    }
}
