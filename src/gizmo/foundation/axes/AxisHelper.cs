/*
 * Converts between axis signs, numbers and unit vectors.
 */
namespace Zarn;

public static class AxisHelper
{
    /// <summary>
    /// The switch binds tighter than the product, so the sign scales the chosen vector: Y with
    /// Negative gives (0, -1, 0).
    /// </summary>
    public static Vector3 GetWorldAxis(Axis axis, AxisSign axisSign = AxisSign.Positive) => axisSign.Factor() * axis switch
    {
        Axis.X => Vector3.UnitX,
        Axis.Y => Vector3.UnitY,
        _ => Vector3.UnitZ,
    };

    /// <summary>1 or -1.</summary>
    public static float Factor(this AxisSign sign) => sign == AxisSign.Negative ? -1 : 1;

    /// <summary>Zero counts as positive.</summary>
    public static AxisSign SignOf(float value) => value < 0 ? AxisSign.Negative : AxisSign.Positive;
}
