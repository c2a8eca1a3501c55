/*
 * Copies a plane slider's position, rotation, size and hover tolerances onto the shape its
 * controller is typed for. UpdateTransforms writes the placement and UpdateEpsilons the
 * tolerances, both read from Part, so whatever is set on the shape directly lasts only until the
 * next update. The 2D controllers ignore the zoom argument, while the 3D ones hand it to the size
 * getters and multiply their tolerances by it.
 */
namespace Zarn;

// One small class for each form of a plane slider.

interface IGizmoPlaneSlider2DController : IGizmoPartController
{
    /// <summary>
    /// Answered from the shape and not from the slider, so for a quad or a circle a slider change
    /// shows here only after the next UpdateTransforms.
    /// </summary>
    Vector2 GetRealExtentPoint(Shape2DExtentPoint extentPoint);
}

sealed class GizmoQuadPlaneSlider2DController(GizmoPlaneSlider2D slider)
    : GizmoPartController<GizmoPlaneSlider2D, QuadShape2D>(slider), IGizmoPlaneSlider2DController
{
    public Vector2 GetRealExtentPoint(Shape2DExtentPoint extentPoint) => Shape.GetExtentPoint(extentPoint);
    public override void UpdateEpsilons(float zoom) => Shape.SizeEps = new(Part.Settings.AreaHoverEps);

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.RotationDegrees = Part.RotationDegrees;
        Shape.Size = Part.GetRealQuadSize();
    }
}

sealed class GizmoCirclePlaneSlider2DController(GizmoPlaneSlider2D slider)
    : GizmoPartController<GizmoPlaneSlider2D, CircleShape2D>(slider), IGizmoPlaneSlider2DController
{
    public Vector2 GetRealExtentPoint(Shape2DExtentPoint extentPoint) => Shape.GetExtentPoint(extentPoint);
    public override void UpdateEpsilons(float zoom) => Shape.RadiusEps = Part.Settings.AreaHoverEps;

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.RotationDegrees = Part.RotationDegrees;
        Shape.Radius = Part.GetRealCircleRadius();
    }
}

sealed class GizmoPolygonPlaneSlider2DController(GizmoPlaneSlider2D slider)
    : GizmoPartController<GizmoPlaneSlider2D, PolygonShape2D>(slider), IGizmoPlaneSlider2DController
{
    /// <summary>
    /// Depends on the points last given to the shape, since UpdateTransforms does nothing for a
    /// polygon.
    /// </summary>
    public Vector2 GetRealExtentPoint(Shape2DExtentPoint extentPoint) => Shape.GetExtentPoint(extentPoint);
    public override void UpdateEpsilons(float zoom) => Shape.AreaEps = Part.Settings.AreaHoverEps;

    // The points are in screen space and come from the slider's owner.
    public override void UpdateTransforms(float zoom) { }
}

sealed class GizmoQuadPlaneSlider3DController(GizmoPlaneSlider3D slider) : GizmoPartController<GizmoPlaneSlider3D, QuadShape3D>(slider)
{
    /// <summary>
    /// Replaces the whole Epsilon, so a field left out of the initializer falls back to its
    /// default. An AreaHoverEps of 0.2 at zoom 3 gives 0.6 for the size.
    /// </summary>
    public override void UpdateEpsilons(float zoom) =>
        Shape.Epsilon = new() { SizeEps = new(Part.Settings.AreaHoverEps * zoom), ExtrudeEps = Part.Settings.ExtrudeHoverEps * zoom };

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.Rotation = Part.Rotation;
        Shape.Size = Part.GetRealQuadSize(zoom);
    }
}

sealed class GizmoRATrianglePlaneSlider3DController(GizmoPlaneSlider3D slider)
    : GizmoPartController<GizmoPlaneSlider3D, RightAngTriangle3D>(slider)
{
    public override void UpdateEpsilons(float zoom) =>
        Shape.Epsilon = new() { AreaEps = Part.Settings.AreaHoverEps * zoom, ExtrudeEps = Part.Settings.ExtrudeHoverEps * zoom };

    public override void UpdateTransforms(float zoom) => Shape.Place(Part.Position, Part.Rotation, Part.GetRealRATriSize(zoom));
}

sealed class GizmoCirclePlaneSlider3DController(GizmoPlaneSlider3D slider) : GizmoPartController<GizmoPlaneSlider3D, CircleShape3D>(slider)
{
    /// <summary>
    /// The radius gets half of the scaled tolerance, as it counts on both sides of the centre: 0.2
    /// at zoom 3 gives 0.3, which is 0.6 across the diameter.
    /// </summary>
    public override void UpdateEpsilons(float zoom) =>
        Shape.Epsilon = new() { RadiusEps = Part.Settings.AreaHoverEps * zoom / 2, ExtrudeEps = Part.Settings.ExtrudeHoverEps * zoom };

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = Part.Position;
        Shape.Rotation = Part.Rotation;
        Shape.Radius = Part.GetRealCircleRadius(zoom);
    }
}
