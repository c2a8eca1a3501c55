/*
 * Keeps one look object for each line slider, each plane slider and the mid cap, and exposes them
 * as single properties that write to a whole group at once. Getters read one representative, such
 * as the first slider or its cap, on the understanding that the group is kept uniform. The Connect
 * methods hand these same look objects to the gizmo's handles. Subclasses supply the plane slider
 * size and may override how axis colours and the zoom factor are applied.
 */
namespace Zarn;

/// <summary>What the move and scale gizmos have in common: six capped sliders, three plane sliders between them, and a mid cap.</summary>
public abstract class AxisSlidersLookAndFeel3D : SlidersLookAndFeel
{
    /// <summary>
    /// Indexed by PlaneId, like planeVisible below, so the order of both must match that enum.
    /// </summary>
    private protected readonly List<GizmoPlaneSlider3DLookAndFeel> planes = [new(), new(), new()];
    private protected readonly GizmoCap3DLookAndFeel midCap = new() { CapType = GizmoCap3DType.Box };
    readonly PerAxis<GizmoLineSlider3DLookAndFeel> sliders = new(() => new());
    readonly bool[] planeVisible = [true, true, true];

    private protected AxisSlidersLookAndFeel3D() : base(dimensions: 3)
    {
        SliderLength = 5.5f;
        MidCapColor = ZarnSystemValues.CenterAxisColor;
        // SetAxisColor is virtual, so a subclass override runs here before the body of the
        // subclass constructor; it can rely on field initialisers but not on anything that
        // constructor sets.
        for (var axis = 0; axis < 3; axis++) SetAxisColor(axis, ZarnSystemValues.AxisColor(axis));
        DblSliderFillAlpha = ZarnSystemValues.AxisAlpha;
    }

    /// <summary>
    /// Each slider and its cap hold their own scale, so both are written to keep them in
    /// proportion. The getter reports the first slider, and does not notice if another one was
    /// changed by itself through GetSglSliderLookAndFeel.
    /// </summary>
    public float Scale
    {
        get => sliders.First.Scale;
        set
        {
            sliders.Each(s => s.Scale = s.CapLookAndFeel.Scale = value);
            planes.ForEach(p => p.Scale = value);
            midCap.Scale = value;
        }
    }

    public virtual bool UseZoomFactor
    {
        get => sliders.First.UseZoomFactor;
        set
        {
            sliders.Each(s => s.UseZoomFactor = s.CapLookAndFeel.UseZoomFactor = value);
            planes.ForEach(p => p.UseZoomFactor = value);
            midCap.UseZoomFactor = value;
        }
    }

    public Vector4 HoveredColor
    {
        get => sliders.First.HoveredColor;
        set
        {
            sliders.Each(s => s.HoveredColor = s.CapLookAndFeel.HoveredColor = value);
            planes.ForEach(p => p.HoveredBorderColor = value);
            // The fill keeps the alpha of its normal colour, so hovering does not turn the plane
            // opaque: a value of (1, 1, 0, 1) with a fill alpha of 0.2 gives (1, 1, 0, 0.2), while
            // the border takes the value whole.
            planes.ForEach(p => p.HoveredColor = value.KeepAllButAlpha(p.Color.W));
        }
    }

    public float DblSliderFillAlpha
    {
        get => planes[0].Color.W;
        set
        {
            // Values outside 0 to 1 are pulled to the nearer end, so 1.4 is stored as 1. Normal
            // and hovered fill get the same alpha, which keeps the transparency steady when the
            // pointer enters.
            var alpha = Math.Clamp(value, 0, 1);
            planes.ForEach(p => p.Color = p.Color.KeepAllButAlpha(alpha));
            planes.ForEach(p => p.HoveredColor = p.HoveredColor.KeepAllButAlpha(alpha));
        }
    }

    public abstract float DblSliderSize { get; set; }
    /// <summary>
    /// The getter reads the positive slider, but the setter goes through SetAxisColor and so also
    /// recolours caps and the plane perpendicular to the axis.
    /// </summary>
    public Vector4 XColor { get => sliders[0, AxisSign.Positive].Color; set => SetAxisColor(0, value); }
    public Vector4 YColor { get => sliders[1, AxisSign.Positive].Color; set => SetAxisColor(1, value); }
    public Vector4 ZColor { get => sliders[2, AxisSign.Positive].Color; set => SetAxisColor(2, value); }

    public float SliderLength { get => sliders.First.Length; set => sliders.Each(s => s.Length = value); }
    public GizmoLine3DType SliderLineType { get => sliders.First.LineType; set => sliders.Each(s => s.LineType = value); }
    public GizmoFillMode3D SliderFillMode { get => sliders.First.FillMode; set => sliders.Each(s => s.FillMode = value); }
    public GizmoShadeMode SliderShadeMode { get => sliders.First.ShadeMode; set => sliders.Each(s => s.ShadeMode = value); }
    public float BoxSliderHeight { get => sliders.First.BoxHeight; set => sliders.Each(s => s.BoxHeight = value); }
    public float BoxSliderDepth { get => sliders.First.BoxDepth; set => sliders.Each(s => s.BoxDepth = value); }
    public float CylinderSliderRadius { get => sliders.First.CylinderRadius; set => sliders.Each(s => s.CylinderRadius = value); }

    /// <summary>
    /// The cap properties from here on read the cap of the first slider and write to the caps of
    /// all sliders; the mid cap has its own set further down.
    /// </summary>
    public GizmoCap3DType SliderCapType { get => Cap.CapType; set => EachCap(cap => cap.CapType = value); }
    public GizmoFillMode3D SliderCapFillMode { get => Cap.FillMode; set => EachCap(cap => cap.FillMode = value); }
    public GizmoShadeMode SliderCapShadeMode { get => Cap.ShadeMode; set => EachCap(cap => cap.ShadeMode = value); }
    public float SliderBoxCapWidth { get => Cap.BoxWidth; set => EachCap(cap => cap.BoxWidth = value); }
    public float SliderBoxCapHeight { get => Cap.BoxHeight; set => EachCap(cap => cap.BoxHeight = value); }
    public float SliderBoxCapDepth { get => Cap.BoxDepth; set => EachCap(cap => cap.BoxDepth = value); }
    public float SliderConeCapHeight { get => Cap.ConeHeight; set => EachCap(cap => cap.ConeHeight = value); }
    public float SliderConeCapBaseRadius { get => Cap.ConeRadius; set => EachCap(cap => cap.ConeRadius = value); }
    public float SliderPyramidCapWidth { get => Cap.PyramidWidth; set => EachCap(cap => cap.PyramidWidth = value); }
    public float SliderPyramidCapHeight { get => Cap.PyramidHeight; set => EachCap(cap => cap.PyramidHeight = value); }
    public float SliderPyramidCapDepth { get => Cap.PyramidDepth; set => EachCap(cap => cap.PyramidDepth = value); }
    public float SliderTriPrismCapWidth { get => Cap.TrPrismWidth; set => EachCap(cap => cap.TrPrismWidth = value); }
    public float SliderTriPrismCapHeight { get => Cap.TrPrismHeight; set => EachCap(cap => cap.TrPrismHeight = value); }
    public float SliderTriPrismCapDepth { get => Cap.TrPrismDepth; set => EachCap(cap => cap.TrPrismDepth = value); }
    public float SliderSphereCapRadius { get => Cap.SphereRadius; set => EachCap(cap => cap.SphereRadius = value); }

    /// <summary>
    /// A type that is not allowed is ignored without an exception: the setter then assigns the
    /// current type to itself. Callers that must know can ask IsMidCapTypeAllowed first.
    /// </summary>
    public GizmoCap3DType MidCapType { get => midCap.CapType; set => midCap.CapType = IsMidCapTypeAllowed(value) ? value : MidCapType; }
    public GizmoFillMode3D MidCapFillMode { get => midCap.FillMode; set => midCap.FillMode = value; }
    public GizmoShadeMode MidCapShadeMode { get => midCap.ShadeMode; set => midCap.ShadeMode = value; }
    public float MidCapBoxWidth { get => midCap.BoxWidth; set => midCap.BoxWidth = value; }
    public float MidCapBoxHeight { get => midCap.BoxHeight; set => midCap.BoxHeight = value; }
    public float MidCapBoxDepth { get => midCap.BoxDepth; set => midCap.BoxDepth = value; }
    public float MidCapSphereRadius { get => midCap.SphereRadius; set => midCap.SphereRadius = value; }
    public Vector4 MidCapColor { get => midCap.Color; set => midCap.Color = value; }

    GizmoCap3DLookAndFeel Cap => sliders.First.CapLookAndFeel;

    public void SetScale(float value) => Scale = value;
    public void SetUseZoomFactor(bool value) => UseZoomFactor = value;
    public void SetHoveredColor(Vector4 value) => HoveredColor = value;
    public void SetSliderLength(float value) => SliderLength = value;
    public void SetDblSliderSize(float value) => DblSliderSize = value;
    public void SetDblSliderFillAlpha(float value) => DblSliderFillAlpha = value;
    public void SetMidCapType(GizmoCap3DType value) => MidCapType = value;

    /// <summary>
    /// Builds a new list at each call, so a caller may change the result without changing what is
    /// allowed.
    /// </summary>
    public List<GizmoCap3DType> GetAllowedMidCapTypes() => [GizmoCap3DType.Box, GizmoCap3DType.Sphere];
    public bool IsMidCapTypeAllowed(GizmoCap3DType type) => GetAllowedMidCapTypes().Contains(type);
    public bool IsDblSliderVisible(PlaneId planeId) => planeVisible[(int)planeId];
    public void SetDblSliderVisible(PlaneId planeId, bool visible) => Set(ref planeVisible[(int)planeId], visible);

    /// <summary>Also colours the plane slider that is perpendicular to the axis.</summary>
    public virtual void SetAxisColor(int axisIndex, Vector4 color)
    {
        sliders.Each(axisIndex, s => s.Color = s.CapLookAndFeel.Color = color);
        // The plane is found by its normal: axis 0 colours the plane of Y and Z, axis 2 the plane
        // of X and Y. Its border therefore has the colour of the axis it faces.
        var plane = GetDblSliderLookAndFeel(PlaneIdHelper.NormalAxisIndexToPlaneId(axisIndex));
        plane.BorderColor = color;
        // Takes the new hue but keeps the plane's own alpha, so a colour with alpha 1 does not
        // undo DblSliderFillAlpha.
        plane.Color = color.KeepAllButAlpha(plane.Color.W);
    }

    public GizmoLineSlider3DLookAndFeel GetSglSliderLookAndFeel(int axisIndex, AxisSign sign) => sliders[axisIndex, sign];
    public GizmoPlaneSlider3DLookAndFeel GetDblSliderLookAndFeel(PlaneId planeId) => planes[(int)planeId];
    /// <summary>
    /// Passes the very object that the MidCap properties write to, not one made for this cap.
    /// </summary>
    public void ConnectMidCapLookAndFeel(GizmoCap3D cap) => cap.SharedLookAndFeel = midCap;
    public void ConnectDblSliderLookAndFeel(GizmoPlaneSlider3D slider, PlaneId planeId) => slider.SharedLookAndFeel = planes[(int)planeId];

    public void ConnectSliderLookAndFeel(GizmoLineSlider3D slider, int axisIndex, AxisSign sign) =>
        slider.SharedLookAndFeel = sliders[axisIndex, sign];

    internal override void CopyFrom(Settings source)
    {
        base.CopyFrom(source);
        // The plane flags live in a private array, so they are carried over here, one by one and
        // through the setter. The source must be of this type too, or the cast throws.
        foreach (var id in PlaneIdHelper.AllPlaneIds) SetDblSliderVisible(id, ((AxisSlidersLookAndFeel3D)source).IsDblSliderVisible(id));
    }

    void EachCap(Action<GizmoCap3DLookAndFeel> action) => sliders.Each(s => action(s.CapLookAndFeel));
}
