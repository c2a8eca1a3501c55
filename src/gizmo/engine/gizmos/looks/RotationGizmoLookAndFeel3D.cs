/*
 * Spreads each setting over the part looks that it concerns: three rings indexed 0 to 2 for X, Y
 * and Z, one ball and one view ring. The constructor fills in defaults through the same properties
 * that callers use. Properties that cover several parts write them all and read just one, either
 * the ball or ring 0. The Connect methods then hand the part objects to the sliders and the cap
 * that draw with them. Visibility is not stored in the parts but here, in ringVisible and two
 * properties, so whoever draws the gizmo has to ask this object for it.
 */
namespace Zarn;

/// <summary>The look of the three axis rings, the ball (the mid cap) and the view ring (the camera-look slider).</summary>
public sealed class RotationGizmoLookAndFeel3D : Settings
{
    readonly List<GizmoPlaneSlider3DLookAndFeel> rings = [new(), new(), new()];
    /// <summary>
    /// Indexed like rings. An axis index outside 0 to 2 throws, here as in rings.
    /// </summary>
    readonly bool[] ringVisible = [true, true, true];
    readonly GizmoCap3DLookAndFeel ball = new() { CapType = GizmoCap3DType.Sphere, IsSphereBorderVisible = true };
    readonly GizmoPlaneSlider2DLookAndFeel viewRing = new() { PlaneType = GizmoPlane2DType.Polygon, BorderPolyThickness = 4 };

    public RotationGizmoLookAndFeel3D()
    {
        rings.ForEach(ring => ring.PlaneType = GizmoPlane3DType.Circle);
        // Each ring gets its own border colour, whereas HoveredColor below is one colour for all
        // three.
        for (var axis = 0; axis < 3; axis++) SetAxisBorderColor(axis, ZarnSystemValues.AxisColor(axis));
        Radius = 6.5f;
        NumAxisTorusWireAxialSlices = 2;
        // Both states get the same value, so the ball's fill does not change when it is hovered
        // until a caller sets them apart.
        MidCapColor = HoveredMidCapColor = new(0.3f, 0.3f, 0.3f, 0.12f);
    }

    /// <summary>
    /// The ball is written from inside the loop, once per ring with the same value, which works
    /// because rings has three entries from the start. With an empty list the ball would be left
    /// out. Each ring receives the value passed in, not one read back from the ball, since that is
    /// what a chained assignment yields.
    /// </summary>
    public float Scale { get => ball.Scale; set => rings.ForEach(ring => ring.Scale = ball.Scale = value); }
    /// <summary>
    /// The rings and the ball share one radius, so the constructor's 6.5 makes the circles run
    /// along the surface of the ball.
    /// </summary>
    public float Radius { get => ball.SphereRadius; set => rings.ForEach(ring => ring.CircleRadius = ball.SphereRadius = value); }
    public bool UseZoomFactor { get => ball.UseZoomFactor; set => rings.ForEach(ring => ring.UseZoomFactor = ball.UseZoomFactor = value); }

    public GizmoShadeMode ShadeMode
    {
        get => ball.ShadeMode;
        // Sets the rings' fill and border together with the ball. The view ring has no part in it.
        set => rings.ForEach(ring => ring.ShadeMode = ring.BorderShadeMode = ball.ShadeMode = value);
    }

    public Vector4 HoveredColor
    {
        get => rings[0].HoveredColor;
        // Covers the fill and the border of the axis rings only. The ball and the view ring have
        // hover colours of their own.
        set => rings.ForEach(ring => ring.HoveredColor = ring.HoveredBorderColor = value);
    }

    public Vector4 XBorderColor { get => rings[0].BorderColor; set => rings[0].BorderColor = value; }
    public Vector4 YBorderColor { get => rings[1].BorderColor; set => rings[1].BorderColor = value; }
    public Vector4 ZBorderColor { get => rings[2].BorderColor; set => rings[2].BorderColor = value; }
    public float AxisCylTorusWidth { get => rings[0].BorderCylTorusWidth; set => rings.ForEach(ring => ring.BorderCylTorusWidth = value); }

    public float AxisCylTorusHeight
    {
        get => rings[0].BorderCylTorusHeight;
        set => rings.ForEach(ring => ring.BorderCylTorusHeight = value);
    }

    public float AxisTorusThickness
    {
        get => rings[0].BorderTorusThickness;
        set => rings.ForEach(ring => ring.BorderTorusThickness = value);
    }

    public GizmoFillMode3D AxisBorderFillMode { get => rings[0].BorderFillMode; set => rings.ForEach(ring => ring.BorderFillMode = value); }

    public float AxisCullAlphaScale
    {
        get => rings[0].BorderCircleCullAlphaScale;
        set => rings.ForEach(ring => ring.BorderCircleCullAlphaScale = value);
    }

    public GizmoCircle3DBorderType AxisBorderType
    {
        get => rings[0].CircleBorderType;
        set => rings.ForEach(ring => ring.CircleBorderType = value);
    }

    public int NumAxisTorusWireAxialSlices
    {
        get => rings[0].NumBorderTorusWireAxialSlices;
        set => rings.ForEach(ring => ring.NumBorderTorusWireAxialSlices = value);
    }

    public bool IsRotationArcVisible
    {
        get => rings[0].IsRotationArcVisible;
        // Includes the view ring, unlike the other properties that loop over the rings here, so
        // all four arcs are shown or hidden together.
        set => rings.ForEach(ring => ring.IsRotationArcVisible = viewRing.IsRotationArcVisible = value);
    }

    public Vector4 RotationArcColor { get => Arc.Color; set => EachArc(arc => arc.Color = value); }
    public Vector4 RotationArcBorderColor { get => Arc.BorderColor; set => EachArc(arc => arc.BorderColor = value); }
    public bool UseShortestRotationArc { get => Arc.UseShortestRotation; set => EachArc(arc => arc.UseShortestRotation = value); }

    /// <summary>
    /// The initializer fills the backing field directly and does not run the setter, so Set is not
    /// called for the default value.
    /// </summary>
    public bool IsMidCapVisible { get; set => Set(ref field, value); } = true;
    public bool IsMidCapBorderVisible { get => ball.IsSphereBorderVisible; set => ball.IsSphereBorderVisible = value; }
    public Vector4 MidCapColor { get => ball.Color; set => ball.Color = value; }
    public Vector4 HoveredMidCapColor { get => ball.HoveredColor; set => ball.HoveredColor = value; }
    public Vector4 MidCapBorderColor { get => ball.SphereBorderColor; set => ball.SphereBorderColor = value; }

    public bool IsCamLookSliderVisible { get; set => Set(ref field, value); } = true;
    /// <summary>
    /// Passes Set a lower bound of 0 along with the value.
    /// </summary>
    public float CamLookSliderRadiusOffset { get; set => Set(ref field, value, least: 0); } = 0.65f;
    public Vector4 CamLookSliderBorderColor { get => viewRing.BorderColor; set => viewRing.BorderColor = value; }
    public Vector4 CamLookSliderHoveredBorderColor { get => viewRing.HoveredBorderColor; set => viewRing.HoveredBorderColor = value; }
    public float CamLookSliderPolyBorderThickness { get => viewRing.BorderPolyThickness; set => viewRing.BorderPolyThickness = value; }

    public GizmoPolygon2DBorderType CamLookSliderPolyBorderType
    {
        get => viewRing.PolygonBorderType;
        set => viewRing.PolygonBorderType = value;
    }

    /// <summary>
    /// Stands for all four arcs when reading. That holds as long as they are written through
    /// EachArc, which keeps them equal.
    /// </summary>
    GizmoRotationArcLookAndFeel Arc => rings[0].RotationArcLookAndFeel;

    public void SetScale(float value) => Scale = value;
    public void SetRadius(float value) => Radius = value;
    public void SetUseZoomFactor(bool value) => UseZoomFactor = value;
    public void SetShadeMode(GizmoShadeMode value) => ShadeMode = value;
    public void SetHoveredColor(Vector4 value) => HoveredColor = value;
    public void SetAxisBorderCullAlphaScale(float value) => AxisCullAlphaScale = value;
    public void SetRotationArcVisible(bool value) => IsRotationArcVisible = value;
    public void SetUseShortestRotationArc(bool value) => UseShortestRotationArc = value;
    public void SetMidCapVisible(bool value) => IsMidCapVisible = value;
    public void SetMidCapBorderVisible(bool value) => IsMidCapBorderVisible = value;
    public void SetMidCapColor(Vector4 value) => MidCapColor = value;
    public void SetHoveredMidCapColor(Vector4 value) => HoveredMidCapColor = value;
    public void SetMidCapBorderColor(Vector4 value) => MidCapBorderColor = value;
    public void SetCamLookSliderVisible(bool value) => IsCamLookSliderVisible = value;
    public void SetCamLookSliderRadiusOffset(float value) => CamLookSliderRadiusOffset = value;

    public bool IsAxisVisible(int axisIndex) => ringVisible[axisIndex];
    /// <summary>
    /// Hands Set the array element by reference, so the flag is stored in ringVisible in the same
    /// way as a property's backing field.
    /// </summary>
    public void SetAxisVisible(int axisIndex, bool visible) => Set(ref ringVisible[axisIndex], visible);
    public void SetAxisBorderColor(int axisIndex, Vector4 color) => rings[axisIndex].BorderColor = color;
    /// <summary>
    /// Each slider gets the ring object of its own axis, so settings for a single axis, such as the
    /// border colour, stay separate.
    /// </summary>
    public void ConnectSliderLookAndFeel(GizmoPlaneSlider3D slider, int axisIndex) => slider.SharedLookAndFeel = rings[axisIndex];
    public void ConnectMidCapLookAndFeel(GizmoCap3D cap) => cap.SharedLookAndFeel = ball;
    public void ConnectCamLookSliderLookAndFeel(GizmoPlaneSlider2D slider) => slider.SharedLookAndFeel = viewRing;

    internal override void CopyFrom(Settings source)
    {
        base.CopyFrom(source);
        // The ring flags sit in an array behind an indexed method, not in a property, and are
        // therefore copied here one by one. The source must be a rotation look too, or the cast
        // throws.
        for (var axis = 0; axis < 3; axis++) SetAxisVisible(axis, ((RotationGizmoLookAndFeel3D)source).IsAxisVisible(axis));
    }

    void EachArc(Action<GizmoRotationArcLookAndFeel> action)
    {
        // Visits the arcs of the three rings and then that of the view ring, four calls in all. An
        // arc setting that skipped this method would leave the view ring's arc looking different.
        rings.ForEach(ring => action(ring.RotationArcLookAndFeel));
        action(viewRing.RotationArcLookAndFeel);
    }
}
