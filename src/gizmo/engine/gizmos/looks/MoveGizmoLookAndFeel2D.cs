/*
 * Holds the look objects for the arrows, their caps and the square of a two-axis screen gizmo, and
 * offers properties that set them in groups. Arrow properties write to every slider or cap and
 * read back from the first or the positive one, while the DblSlider properties go straight to the
 * square. The Connect methods pass these same objects to the handles. Whether the square is shown
 * is a flag of this class, which ScreenSliders reads when it refreshes.
 */
namespace Zarn;

/// <summary>The look of the move gizmo's screen mode. Sizes are in pixels.</summary>
public sealed class MoveGizmoLookAndFeel2D : SlidersLookAndFeel
{
    readonly PerAxis<GizmoLineSlider2DLookAndFeel> sliders = new(() => new(), dimensions: 2);
    /// <summary>
    /// Starts as a border with a faint fill colour prepared, so a switch of DblSliderFillMode to a
    /// filled mode gives a translucent square and not an opaque one.
    /// </summary>
    readonly GizmoPlaneSlider2DLookAndFeel square = new()
    {
        FillMode = GizmoFillMode2D.Border,
        Color = Vector4.One.KeepAllButAlpha(ZarnSystemValues.AxisAlpha),
        HoveredColor = ZarnSystemValues.HoveredAxisColor.KeepAllButAlpha(ZarnSystemValues.AxisAlpha),
    };

    public MoveGizmoLookAndFeel2D() : base(dimensions: 2)
    {
        // Both properties receive the constant itself, as an assignment passes on its right-hand
        // value. Fill and border are separate colours, so setting only one would leave the other
        // at its default.
        XColor = XBorderColor = ZarnSystemValues.XAxisColor;
        YColor = YBorderColor = ZarnSystemValues.YAxisColor;
        SliderCapType = GizmoCap2DType.Arrow;
        SliderCapFillMode = GizmoFillMode2D.Filled;
    }

    /// <summary>
    /// The chain runs from right to left: the square, then the cap, then the slider. The square is
    /// thus written again for each slider, always with the same value, and the getter can read it
    /// as the common scale.
    /// </summary>
    public float Scale { get => square.Scale; set => sliders.Each(s => s.Scale = s.CapLookAndFeel.Scale = square.Scale = value); }
    public Vector4 XColor { get => sliders[0, AxisSign.Positive].Color; set => SetAxisColor(0, value); }
    public Vector4 YColor { get => sliders[1, AxisSign.Positive].Color; set => SetAxisColor(1, value); }
    public Vector4 XBorderColor { get => sliders[0, AxisSign.Positive].BorderColor; set => SetAxisBorderColor(0, value); }
    public Vector4 YBorderColor { get => sliders[1, AxisSign.Positive].BorderColor; set => SetAxisBorderColor(1, value); }

    /// <summary>
    /// Covers the arrows and their caps only; the square has its own hover colours in
    /// DblSliderHoveredColor and DblSliderHoveredBorderColor.
    /// </summary>
    public Vector4 SliderHoveredColor
    {
        get => sliders.First.HoveredColor;
        set => sliders.Each(s => s.HoveredColor = s.CapLookAndFeel.HoveredColor = value);
    }

    public Vector4 SliderHoveredBorderColor
    {
        get => sliders.First.HoveredBorderColor;
        set => sliders.Each(s => s.HoveredBorderColor = s.CapLookAndFeel.HoveredBorderColor = value);
    }

    public float SliderLength { get => sliders.First.Length; set => sliders.Each(s => s.Length = value); }
    public float BoxSliderThickness { get => sliders.First.BoxThickness; set => sliders.Each(s => s.BoxThickness = value); }
    public GizmoLine2DType SliderLineType { get => sliders.First.LineType; set => sliders.Each(s => s.LineType = value); }
    public GizmoFillMode2D SliderFillMode { get => sliders.First.FillMode; set => sliders.Each(s => s.FillMode = value); }

    /// <summary>
    /// The cap properties read from the first slider's cap and write through EachCap. A cap changed
    /// alone through GetSliderLookAndFeel keeps its value until the matching property is set again.
    /// </summary>
    public GizmoCap2DType SliderCapType { get => Cap.CapType; set => EachCap(cap => cap.CapType = value); }
    public GizmoFillMode2D SliderCapFillMode { get => Cap.FillMode; set => EachCap(cap => cap.FillMode = value); }
    public float SliderArrowCapHeight { get => Cap.ArrowHeight; set => EachCap(cap => cap.ArrowHeight = value); }
    public float SliderArrowCapBaseRadius { get => Cap.ArrowBaseRadius; set => EachCap(cap => cap.ArrowBaseRadius = value); }
    public float SliderQuadCapWidth { get => Cap.QuadWidth; set => EachCap(cap => cap.QuadWidth = value); }
    public float SliderQuadCapHeight { get => Cap.QuadHeight; set => EachCap(cap => cap.QuadHeight = value); }
    public float SliderCircleCapRadius { get => Cap.CircleRadius; set => EachCap(cap => cap.CircleRadius = value); }

    /// <summary>
    /// The initialiser fills the backing field directly, so the Set helper runs for later
    /// assignments but not during construction.
    /// </summary>
    public bool IsDblSliderVisible { get; set => Set(ref field, value); } = true;
    public GizmoPlane2DType DblSliderPlaneType { get => square.PlaneType; set => square.PlaneType = value; }
    public GizmoFillMode2D DblSliderFillMode { get => square.FillMode; set => square.FillMode = value; }
    public float DblSliderQuadWidth { get => square.QuadWidth; set => square.QuadWidth = value; }
    public float DblSliderQuadHeight { get => square.QuadHeight; set => square.QuadHeight = value; }
    public float DblSliderCircleRadius { get => square.CircleRadius; set => square.CircleRadius = value; }
    public Vector4 DblSliderColor { get => square.Color; set => square.Color = value; }
    public Vector4 DblSliderBorderColor { get => square.BorderColor; set => square.BorderColor = value; }
    public Vector4 DblSliderHoveredColor { get => square.HoveredColor; set => square.HoveredColor = value; }
    public Vector4 DblSliderHoveredBorderColor { get => square.HoveredBorderColor; set => square.HoveredBorderColor = value; }

    GizmoCap2DLookAndFeel Cap => sliders.First.CapLookAndFeel;

    public void SetScale(float value) => Scale = value;
    public void SetSliderHoveredFillColor(Vector4 value) => SliderHoveredColor = value;
    public void SetSliderHoveredBorderColor(Vector4 value) => SliderHoveredBorderColor = value;
    public void SetDblSliderVisible(bool value) => IsDblSliderVisible = value;
    public void SetDblSliderPlaneType(GizmoPlane2DType value) => DblSliderPlaneType = value;
    /// <summary>
    /// Changes the fill of the axis' sliders and caps and leaves their borders alone, so a full
    /// recolour also needs SetAxisBorderColor. Axis 0 is X and axis 1 is Y; there is no third axis
    /// here.
    /// </summary>
    public void SetAxisColor(int axisIndex, Vector4 color) => sliders.Each(axisIndex, s => s.Color = s.CapLookAndFeel.Color = color);

    public void SetAxisBorderColor(int axisIndex, Vector4 color) =>
        sliders.Each(axisIndex, s => s.BorderColor = s.CapLookAndFeel.BorderColor = color);

    /// <summary>
    /// A new list at each call, so changing the result has no effect on
    /// IsDblSliderPlaneTypeAllowed.
    /// </summary>
    public List<GizmoPlane2DType> GetAllowedDblSliderPlaneTypes() => [GizmoPlane2DType.Quad, GizmoPlane2DType.Circle];
    public bool IsDblSliderPlaneTypeAllowed(GizmoPlane2DType type) => GetAllowedDblSliderPlaneTypes().Contains(type);
    public GizmoLineSlider2DLookAndFeel GetSliderLookAndFeel(int axisIndex, AxisSign sign) => sliders[axisIndex, sign];
    public void ConnectDblSliderLookAndFeel(GizmoPlaneSlider2D slider) => slider.SharedLookAndFeel = square;

    public void ConnectSliderLookAndFeel(GizmoLineSlider2D slider, int axisIndex, AxisSign sign) =>
        slider.SharedLookAndFeel = sliders[axisIndex, sign];

    /// <summary>
    /// Reaches the caps through their sliders, since a cap's look is owned by the slider's look and
    /// is not stored separately here.
    /// </summary>
    void EachCap(Action<GizmoCap2DLookAndFeel> action) => sliders.Each(s => action(s.CapLookAndFeel));
}
