/*
 * Stores the form, sizes and shading of a solid cap, starting from a lit cone in the X axis
 * colour. The sizes of the five forms exist side by side, and CapType decides which of them count.
 * They are base values, to which a cap still applies scale and zoom.
 */
namespace Zarn;

public sealed class GizmoCap3DLookAndFeel() : GizmoPart3DLookAndFeel(ZarnSystemValues.XAxisColor, GizmoShadeMode.Lit)
{
    public const float DefaultConeHeight = 1.65f;
    public const float DefaultConeRadius = 0.5f;
    public const float DefaultPyramidHeight = 1.65f;
    public const float DefaultPyramidWidth = 0.8f;
    public const float DefaultPyramidDepth = 0.8f;
    /// <summary>
    /// Lower bound passed with each size below; tiny, yet above zero.
    /// </summary>
    const float MinSize = 1e-5f;

    public GizmoCap3DType CapType { get; set => Set(ref field, value); }
    public GizmoFillMode3D FillMode { get; set => Set(ref field, value); }
    /// <summary>
    /// Height is what lies along a slider for cones and pyramids; for boxes it is the width and for
    /// prisms the depth.
    /// </summary>
    public float ConeHeight { get; set => Set(ref field, value, least: MinSize); } = DefaultConeHeight;
    public float ConeRadius { get; set => Set(ref field, value, least: MinSize); } = DefaultConeRadius;
    public float PyramidHeight { get; set => Set(ref field, value, least: MinSize); } = DefaultPyramidHeight;
    public float PyramidWidth { get; set => Set(ref field, value, least: MinSize); } = DefaultPyramidWidth;
    public float PyramidDepth { get; set => Set(ref field, value, least: MinSize); } = DefaultPyramidDepth;
    public float BoxWidth { get; set => Set(ref field, value, least: MinSize); } = 0.7f;
    public float BoxHeight { get; set => Set(ref field, value, least: MinSize); } = 0.7f;
    public float BoxDepth { get; set => Set(ref field, value, least: MinSize); } = 0.7f;
    public float SphereRadius { get; set => Set(ref field, value, least: MinSize); } = 0.45f;
    public float TrPrismWidth { get; set => Set(ref field, value, least: MinSize); } = 1;
    public float TrPrismHeight { get; set => Set(ref field, value, least: MinSize); } = 1;
    public float TrPrismDepth { get; set => Set(ref field, value, least: MinSize); } = 1;
    /// <summary>
    /// Has an effect only while CapType is Sphere, as do the colour and point count below.
    /// </summary>
    public bool IsSphereBorderVisible { get; set => Set(ref field, value); }
    public Vector4 SphereBorderColor { get; set => Set(ref field, value); } = Vector4.One;
    /// <summary>
    /// Three is the fewest points that can close a loop around an area.
    /// </summary>
    public int NumSphereBorderPoints { get; set => Set(ref field, value, least: 3); } = 100;
}
