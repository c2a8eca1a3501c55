/*
 * Holds the colours, cap types and sizes of a scene gizmo. One look object serves the centre cap
 * and a per-axis set serves the others; the Connect methods hand over these very objects, not
 * copies made here. Most lengths are a base value times Scale, and OnScreenSizeChanged writes the
 * box, sphere and cone sizes into the look objects whenever ScreenSize is set.
 */
namespace Zarn;

public enum SceneGizmoScreenCorner { TopLeft, TopRight, BottomRight, BottomLeft }

/// <summary>The look of a scene gizmo. All its sizes follow from <see cref="ScreenSize"/>.</summary>
public sealed class SceneGizmoLookAndFeel : Settings
{
    /// <summary>
    /// The size at which Scale is 1. A ScreenSize of 180 gives a Scale of 2, hence a box side of
    /// 2.02 and 20-pixel letters.
    /// </summary>
    const float BaseScreenSize = 90;

    readonly GizmoCap3DLookAndFeel midCap = new() { CapType = GizmoCap3DType.Box, Color = ZarnSystemValues.CenterAxisColor };

    /// <summary>
    /// A positive end takes the colour of its axis, while the negative ends share the colour of the
    /// centre.
    /// </summary>
    readonly PerAxis<GizmoCap3DLookAndFeel> axisCaps = new(static (axis, sign) =>
        new() { Color = sign == AxisSign.Positive ? ZarnSystemValues.AxisColor(axis) : ZarnSystemValues.CenterAxisColor });

    /// <summary>
    /// The initializer of ScreenSize fills the backing field without running the setter, so the
    /// sizes have to be pushed to the caps once here.
    /// </summary>
    public SceneGizmoLookAndFeel() => OnScreenSizeChanged();

    /// <summary>The side of the square that the gizmo fits into, in pixels.</summary>
    public float ScreenSize
    {
        get;
        set
        {
            // Must come before OnScreenSizeChanged, which reads the stored value through Scale.
            Set(ref field, value, least: 2);
            OnScreenSizeChanged();
        }
    } = BaseScreenSize;

    /// <summary>The corner and the offset are for a viewport updater to use; the default one ignores them.</summary>
    public SceneGizmoScreenCorner ScreenCorner { get; set; } = SceneGizmoScreenCorner.TopRight;
    public Vector2 ScreenOffset { get; set; }
    public Vector4 AxesLabelTint { get; set => Set(ref field, value); } = Vector4.One;
    public Vector4 CamPrjSwitchLabelTint { get; set; } = new(1, 1, 1, 0.7f);
    public bool IsCamPrjSwitchLabelVisible { get; set; } = true;

    public float AxisConeHeight => GizmoCap3DLookAndFeel.DefaultConeHeight * Scale;
    public float AxisConeRadius => GizmoCap3DLookAndFeel.DefaultConeRadius * Scale;
    public float AxisPyramidHeight => GizmoCap3DLookAndFeel.DefaultPyramidHeight * Scale;
    public float AxisPyramidWidth => GizmoCap3DLookAndFeel.DefaultPyramidWidth * Scale;
    public float AxisPyramidDepth => GizmoCap3DLookAndFeel.DefaultPyramidDepth * Scale;
    /// <summary>
    /// SceneGizmoAxisCap moves the axis caps out by half of this side times the zoom, so a change
    /// here shifts them as well.
    /// </summary>
    public float MidCapBoxSize => 1.01f * Scale;
    public float MidCapSphereRadius => 0.73f * Scale;
    public float AxisLabelScreenSize => 10 * Scale;

    /// <summary>A cap fades out when the cosine between its axis and the view axis exceeds this.</summary>
    public float AxisCamAlignFadeOutThreshold => 0.91f;
    /// <summary>
    /// The fade begins within about 24.5 degrees of the view axis, the angle whose cosine is 0.91.
    /// </summary>
    public float AxisCamAlignFadeOutDuration => 0.2f;
    /// <summary>
    /// Becomes the alpha of the cap and of its letter, so 0 hides both.
    /// </summary>
    public float AxisCamAlignFadeOutAlpha => 0;

    /// <summary>
    /// Read from the first axis cap as the representative of all, which holds as long as the caps
    /// are changed together, as SetHoveredColor does.
    /// </summary>
    public Vector4 HoveredColor => axisCaps.First.HoveredColor;
    public GizmoCap3DType AxesCapType => axisCaps.First.CapType;
    public GizmoCap3DType MidCapType => midCap.CapType;
    public Texture CamPerspModeLabelTexture => TexturePool.Get.CamPerspMode!;
    public Texture CamOrthoModeLabelTexture => TexturePool.Get.CamOrthoMode!;

    float Scale => ScreenSize / BaseScreenSize;

    /// <summary>
    /// Builds a new list on each call, so a caller can alter it without changing what is allowed.
    /// </summary>
    public List<GizmoCap3DType> GetAllowedMidCapTypes() => [GizmoCap3DType.Box, GizmoCap3DType.Sphere];
    public List<GizmoCap3DType> GetAllowedAxesCapTypes() => [GizmoCap3DType.Cone, GizmoCap3DType.Pyramid];
    public bool IsMidCapTypeAllowed(GizmoCap3DType type) => GetAllowedMidCapTypes().Contains(type);
    public bool IsAxisCapTypeAllowed(GizmoCap3DType type) => GetAllowedAxesCapTypes().Contains(type);

    public GizmoCap3DLookAndFeel GetAxisCapLookAndFeel(int axisIndex, AxisSign sign) => axisCaps[axisIndex, sign];
    public Vector4 GetAxisCapColor(int axisIndex, AxisSign sign) => axisCaps[axisIndex, sign].Color;
    public void SetAxisCapColor(Vector4 color, int axisIndex, AxisSign sign) => axisCaps[axisIndex, sign].Color = color;
    public void SetAxisCapType(GizmoCap3DType type) => axisCaps.Each(cap => cap.CapType = type);
    public void SetAxisCapFillMode(GizmoFillMode3D mode) => axisCaps.Each(cap => cap.FillMode = mode);
    public void SetAxisCapShadeMode(GizmoShadeMode mode) => axisCaps.Each(cap => cap.ShadeMode = mode);
    public void SetMidCapColor(Vector4 color) => midCap.Color = color;
    public void SetMidCapFillMode(GizmoFillMode3D mode) => midCap.FillMode = mode;
    public void SetMidCapShadeMode(GizmoShadeMode mode) => midCap.ShadeMode = mode;

    /// <summary>
    /// A type other than box or sphere is dropped silently, and the present one stays.
    /// </summary>
    public void SetMidCapType(GizmoCap3DType type)
    {
        if (IsMidCapTypeAllowed(type)) midCap.CapType = type;
    }

    public void SetHoveredColor(Vector4 color)
    {
        midCap.HoveredColor = color;
        axisCaps.Each(cap => cap.HoveredColor = color);
    }

    public void ConnectAxisCapLookAndFeel(GizmoCap3D cap, int axisIndex, AxisSign sign) =>
        cap.SharedLookAndFeel = axisCaps[axisIndex, sign];

    public void ConnectMidCapLookAndFeel(GizmoCap3D cap) => cap.SharedLookAndFeel = midCap;

    public float GetAxesLabelWorldSize(Camera camera, Vector3 position) => camera.ScreenToEstimatedWorldSize(position, AxisLabelScreenSize);

    /// <summary>
    /// Takes the greatest width and the greatest height separately: pictures of 60 by 20 and 50 by
    /// 24 give 60 by 24, which holds either.
    /// </summary>
    public Vector2 CalculateMaxPrjSwitchLabelRectSize() =>
        Vector2.Max(RectEx.FromTexture2D(CamPerspModeLabelTexture).Size, RectEx.FromTexture2D(CamOrthoModeLabelTexture).Size);

    void OnScreenSizeChanged()
    {
        midCap.BoxWidth = midCap.BoxHeight = midCap.BoxDepth = MidCapBoxSize;
        midCap.SphereRadius = MidCapSphereRadius;
        foreach (var cap in axisCaps)
        {
            cap.ConeHeight = AxisConeHeight;
            cap.ConeRadius = AxisConeRadius;
        }
    }
}
