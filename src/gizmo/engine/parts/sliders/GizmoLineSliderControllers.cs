namespace Zarn;

// One small class for each form of a line slider.

interface IGizmoLineSlider3DController : IGizmoPartController
{
    float GetRealSizeAlongDirection(Vector3 direction, float zoom);
}

sealed class GizmoThinLineSlider2DController(GizmoLineSlider2D slider) : GizmoPartController<GizmoLineSlider2D, SegmentShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom) => Shape.PtOnSegmentEps = Part.Settings.LineHoverEps;

    public override void UpdateTransforms(float zoom)
    {
        Shape.StartPoint = Part.StartPosition;
        Shape.EndPoint = Part.GetRealEndPosition();
    }
}

sealed class GizmoBoxLineSlider2DController(GizmoLineSlider2D slider) : GizmoPartController<GizmoLineSlider2D, QuadShape2D>(slider)
{
    public override void UpdateEpsilons(float zoom) => Shape.SizeEps = new(Part.Settings.BoxHoverEps);

    public override void UpdateTransforms(float zoom)
    {
        Shape.Center = (Part.StartPosition + Part.GetRealEndPosition()) / 2;
        Shape.Size = new(Part.GetRealLength(), Part.GetRealBoxThickness());
        Shape.AlignWidth(Part.GetRealDirection());
    }
}

sealed class GizmoThinLineSlider3DController(GizmoLineSlider3D slider)
    : GizmoPartController<GizmoLineSlider3D, SegmentShape3D>(slider), IGizmoLineSlider3DController
{
    public float GetRealSizeAlongDirection(Vector3 direction, float zoom) => direction.AbsDot(Part.Direction * Part.GetRealLength(zoom));
    public override void UpdateEpsilons(float zoom) => Shape.RaycastEps = Part.Settings.LineHoverEps * zoom;

    public override void UpdateTransforms(float zoom)
    {
        Shape.StartPoint = Part.StartPosition;
        Shape.EndPoint = Part.GetRealEndPosition(zoom);
    }
}

sealed class GizmoBoxLineSlider3DController(GizmoLineSlider3D slider)
    : GizmoPartController<GizmoLineSlider3D, BoxShape3D>(slider), IGizmoLineSlider3DController
{
    public override void UpdateEpsilons(float zoom) => Shape.SizeEps = new Vector3(0, 1, 1) * Part.Settings.BoxHoverEps * zoom;

    public float GetRealSizeAlongDirection(Vector3 direction, float zoom) =>
        direction.Normalized().AbsDot(Size(zoom).Rotated(Shape.Rotation));

    public override void UpdateTransforms(float zoom)
    {
        // Starting from the slider's rotation keeps the sides parallel to the gizmo's axes.
        Shape.Rotation = Part.Transform.Rotation3D;
        Shape.AlignWidth(Part.GetRealDirection());
        Shape.Size = Size(zoom);
        Shape.Center = (Part.StartPosition + Part.GetRealEndPosition(zoom)) / 2;
    }

    Vector3 Size(float zoom) => new(Part.GetRealLength(zoom), Part.GetRealBoxHeight(zoom), Part.GetRealBoxDepth(zoom));
}

sealed class GizmoCylinderLineSlider3DController(GizmoLineSlider3D slider)
    : GizmoPartController<GizmoLineSlider3D, CylinderShape3D>(slider), IGizmoLineSlider3DController
{
    public override void UpdateEpsilons(float zoom) => Shape.RadiusEps = Part.Settings.CylinderHoverEps * zoom;

    public float GetRealSizeAlongDirection(Vector3 direction, float zoom)
    {
        var diameter = 2 * Part.GetRealCylinderRadius(zoom);
        return direction.AbsDot(new Vector3(diameter, Part.GetRealLength(zoom), diameter).Rotated(Shape.Rotation));
    }

    public override void UpdateTransforms(float zoom)
    {
        Shape.Rotation = Part.Transform.Rotation3D;
        Shape.AlignCentralAxis(Part.GetRealDirection());
        Shape.BaseCenter = Part.StartPosition;
        Shape.Radius = Part.GetRealCylinderRadius(zoom);
        Shape.Height = Part.GetRealLength(zoom);
    }
}
