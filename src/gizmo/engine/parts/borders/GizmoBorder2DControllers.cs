/*
 * Gives the border a shape of its own, copied from the slider's in UpdateTransforms, so that it
 * can be hit on its outline without changing how the slider's shape is hit. UpdateEpsilons sets
 * that mode and its tolerance. The zoom argument goes unused, as it is always 1 for a 2D part.
 */
namespace Zarn;

// One small class for each form of a border on the screen. "target" is the slider's shape.

sealed class GizmoThinQuad2DBorderController(GizmoPlaneSlider2D slider, QuadShape2D target)
    : GizmoPartController<GizmoPlaneSlider2D, QuadShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        // Without this mode the border would also claim the inside of the square, which belongs to
        // the slider.
        Shape.PtContainMode = Shape2DPtContainMode.OnBorder;
        Shape.WireEps = Part.Settings.BorderLineHoverEps;
    }

    public override void UpdateTransforms(float zoom)
    {
        // The values are copied, not shared, so this has to run again after each change to the
        // target.
        Shape.Center = target.Center;
        Shape.RotationDegrees = target.RotationDegrees;
        Shape.Size = target.Size;
    }
}

sealed class GizmoThinCircle2DBorderController(GizmoPlaneSlider2D slider, CircleShape2D target)
    : GizmoPartController<GizmoPlaneSlider2D, CircleShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.PtContainMode = Shape2DPtContainMode.OnBorder;
        Shape.WireEps = Part.Settings.BorderLineHoverEps;
    }

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = target.Center;
        Shape.RotationDegrees = target.RotationDegrees;
        // The radius is taken over unchanged, so the line runs exactly along the edge of the
        // slider's circle.
        Shape.Radius = target.Radius;
    }
}

sealed class GizmoThinPolygon2DBorderController(GizmoPlaneSlider2D slider, PolygonShape2D target)
    : GizmoPartController<GizmoPlaneSlider2D, PolygonShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.PtContainMode = Shape2DPtContainMode.OnBorder;
        Shape.WireEps = Part.Settings.BorderLineHoverEps;
    }

    /// <summary>
    /// A polygon is given by its points, so there is no center, rotation or size to copy as in the
    /// other thin forms.
    /// </summary>
    public override void UpdateTransforms(float zoom) => Shape.CopyPoints(target);
}

sealed class GizmoThickPolygon2DBorderController(GizmoPlaneSlider2D slider, PolygonShape2D target)
    : GizmoPartController<GizmoPlaneSlider2D, PolygonShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom)
    {
        Shape.PtContainMode = Shape2DPtContainMode.OnBorder;
        // The thick form has its own tolerance and setting; WireEps serves the thin forms.
        Shape.ThickWireEps = Part.Settings.ThickBorderPolyHoverEps;
    }

    public override void UpdateTransforms(float zoom)
    {
        // Set on every update, so that a new thickness in the look and feel shows without creating
        // the controller again.
        Shape.BorderRenderDesc.BorderType = Shape2DBorderType.Thick;
        Shape.BorderRenderDesc.Thickness = Part.LookAndFeel.BorderPolyThickness;
        Shape.CopyPoints(target);
    }
}
