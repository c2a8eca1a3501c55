/*
 * Specialises the shared slider look for a scale gizmo: box caps, triangular plane sliders and a
 * scale guide. The guide has a look object of its own, so the overrides of UseZoomFactor and
 * SetAxisColor pass each change on to it as well as to the base, which keeps guide and sliders in
 * step.
 */
namespace Zarn;

public sealed class ScaleGizmoLookAndFeel3D : AxisSlidersLookAndFeel3D
{
    /// <summary>
    /// Field initializers run before the base constructor, so the guide already exists if an
    /// override here is called that early.
    /// </summary>
    readonly GizmoScaleGuideLookAndFeel guide = new();

    public ScaleGizmoLookAndFeel3D()
    {
        SliderCapType = GizmoCap3DType.Box;
        planes.ForEach(p => p.PlaneType = GizmoPlane3DType.RATriangle);
        DblSliderSize = 1.9f;
        MidCapBoxWidth = MidCapBoxHeight = MidCapBoxDepth = 0.9f;
        MidCapSphereRadius = 0.65f;
    }

    public override float DblSliderSize
    {
        get => planes[0].RATriangleXLength;
        // Both legs get the same length, so 1.9 gives a right triangle with two sides of 1.9.
        set => planes.ForEach(p => p.RATriangleXLength = p.RATriangleYLength = value);
    }

    public override bool UseZoomFactor { get => base.UseZoomFactor; set => base.UseZoomFactor = guide.UseZoomFactor = value; }
    public bool IsScaleGuideVisible { get; set => Set(ref field, value); } = true;
    public float ScaleGuideAxisLength { get => guide.AxisLength; set => guide.AxisLength = value; }

    public void SetScaleGuideVisible(bool value) => IsScaleGuideVisible = value;
    public void SetScaleGuideAxisLength(float value) => ScaleGuideAxisLength = value;
    public void ConnectGizmoScaleGuideLookAndFeel(GizmoScaleGuide scaleGuide) => scaleGuide.SharedLookAndFeel = guide;

    public override void SetAxisColor(int axisIndex, Vector4 color)
    {
        base.SetAxisColor(axisIndex, color);
        // The guide has three named colours and no index. Any index other than 0 and 1 ends up as
        // Z.
        if (axisIndex == 0) guide.XAxisColor = color;
        else if (axisIndex == 1) guide.YAxisColor = color;
        else guide.ZAxisColor = color;
    }
}
