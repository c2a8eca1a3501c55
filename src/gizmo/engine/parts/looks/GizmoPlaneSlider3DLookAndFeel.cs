namespace Zarn;

public sealed class GizmoPlaneSlider3DLookAndFeel() : GizmoPart3DLookAndFeel(Vector4.One, GizmoShadeMode.Flat)
{
    public GizmoPlane3DType PlaneType { get; set => Set(ref field, value); }
    public float QuadWidth { get; set => Set(ref field, value, least: 0); } = 1;
    public float QuadHeight { get; set => Set(ref field, value, least: 0); } = 1;
    public float RATriangleXLength { get; set => Set(ref field, value, least: 0); } = 1;
    public float RATriangleYLength { get; set => Set(ref field, value, least: 0); } = 1;
    public float CircleRadius { get; set => Set(ref field, value, least: 0); } = 0.5f;
    public bool IsRotationArcVisible { get; set => Set(ref field, value); } = true;
    public GizmoRotationArc3DLookAndFeel RotationArcLookAndFeel { get; } = new();

    public GizmoQuad3DBorderType QuadBorderType { get; set => Set(ref field, value); }
    public GizmoRATriangle3DBorderType RATriangleBorderType { get; set => Set(ref field, value); }
    public GizmoCircle3DBorderType CircleBorderType { get; set => Set(ref field, value); }
    public GizmoShadeMode BorderShadeMode { get; set => Set(ref field, value); }
    public GizmoFillMode3D BorderFillMode { get; set => Set(ref field, value); }
    public Vector4 BorderColor { get; set => Set(ref field, value); } = Vector4.One;
    public Vector4 HoveredBorderColor { get; set => Set(ref field, value); } = ZarnSystemValues.HoveredAxisColor;
    public float BorderBoxHeight { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public float BorderBoxDepth { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public float BorderTorusThickness { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public int NumBorderTorusWireAxialSlices { get; set => Set(ref field, value, least: 2); } = 5;
    public float BorderCylTorusWidth { get; set => Set(ref field, value, least: 0); } = 0.18f;
    public float BorderCylTorusHeight { get; set => Set(ref field, value, least: 0); } = 0.18f;
    /// <summary>The opacity of the half of a ring that faces away from the camera.</summary>
    public float BorderCircleCullAlphaScale { get; set => Set(ref field, value, least: 0, most: 1); }
}
