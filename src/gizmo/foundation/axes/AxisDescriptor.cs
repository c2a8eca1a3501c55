namespace Zarn;

/// <summary>A signed axis. The index is 0 for X, 1 for Y and 2 for Z.</summary>
public sealed class AxisDescriptor(int axisIndex, AxisSign axisSign)
{
    public AxisDescriptor(int axisIndex, bool isNegative) : this(axisIndex, isNegative ? AxisSign.Negative : AxisSign.Positive) { }

    public AxisSign Sign => axisSign;
    public int Index => axisIndex;
    public bool IsPositive => Sign == AxisSign.Positive;
    public bool IsNegative => Sign == AxisSign.Negative;

    /// <summary>The box face whose outward normal is this axis.</summary>
    public BoxFace GetAssociatedBoxFace() => Index switch
    {
        0 => IsPositive ? BoxFace.Right : BoxFace.Left,
        1 => IsPositive ? BoxFace.Top : BoxFace.Bottom,
        _ => IsPositive ? BoxFace.Back : BoxFace.Front,
    };
}
