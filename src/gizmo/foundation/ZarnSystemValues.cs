/*
 * Supplies colours as red, green, blue and alpha from 0 to 1, mostly written as 0 to 255 and
 * divided by 255.
 */
namespace Zarn;

/// <summary>The toolkit's default colours.</summary>
public static class ZarnSystemValues
{
    public static Vector4 XAxisColor => new Vector4(219, 62, 29, 255) / 255;
    public static Vector4 YAxisColor => new Vector4(154, 243, 72, 255) / 255;
    public static Vector4 ZAxisColor => new Vector4(58, 122, 248, 255) / 255;
    /// <summary>
    /// The division covers alpha too: 102 / 255 is 0.4.
    /// </summary>
    public static Vector4 GridLineColor => new Vector4(128, 128, 128, 102) / 255;
    public static Vector4 HoveredAxisColor => new Vector4(246, 242, 50, 255) / 255;
    public static Vector4 CenterAxisColor => new Vector4(204, 204, 204, 255) / 255;
    public static float AxisAlpha => 0.3f;
    public static Vector4 CameraBkGradientFirstColor => new Vector4(71, 71, 71, 255) / 255;
    public static Vector4 CameraBkGradientSecondColor => new(0, 0, 0, 1);
    public static Vector4 GuideFillColor => new(0.5f, 0.5f, 0.5f, 0.1f);
    /// <summary>
    /// The single argument fills all four components, so alpha is 0.8 as well.
    /// </summary>
    public static Vector4 GuideBorderColor => new(0.8f);

    /// <summary>
    /// An index other than 0 or 1 gives the Z colour, without a range check.
    /// </summary>
    public static Vector4 AxisColor(int axisIndex) => axisIndex switch { 0 => XAxisColor, 1 => YAxisColor, _ => ZAxisColor };
}
