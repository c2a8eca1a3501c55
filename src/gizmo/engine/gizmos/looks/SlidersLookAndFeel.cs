namespace Zarn;

/// <summary>
/// The base of the looks that have a slider and a cap for each signed axis. Like all looks and settings of the transform gizmos they are
/// facades over one object per part: a property reads the first part that it covers, and writes all of them.
/// </summary>
public abstract class SlidersLookAndFeel(int dimensions) : Settings
{
    readonly PerAxis<bool> sliderVisible = new((_, sign) => sign == AxisSign.Positive, dimensions);
    readonly PerAxis<bool> capVisible = new((_, sign) => sign == AxisSign.Positive, dimensions);

    public bool IsSliderVisible(int axisIndex, AxisSign sign) => sliderVisible[axisIndex, sign];
    public bool IsSliderCapVisible(int axisIndex, AxisSign sign) => capVisible[axisIndex, sign];
    public bool IsPositiveSliderVisible(int axisIndex) => IsSliderVisible(axisIndex, AxisSign.Positive);
    public bool IsNegativeSliderVisible(int axisIndex) => IsSliderVisible(axisIndex, AxisSign.Negative);
    public bool IsPositiveSliderCapVisible(int axisIndex) => IsSliderCapVisible(axisIndex, AxisSign.Positive);
    public bool IsNegativeSliderCapVisible(int axisIndex) => IsSliderCapVisible(axisIndex, AxisSign.Negative);

    public void SetSliderVisible(int axisIndex, AxisSign sign, bool visible) => Set(ref sliderVisible[axisIndex, sign], visible);
    public void SetSliderCapVisible(int axisIndex, AxisSign sign, bool visible) => Set(ref capVisible[axisIndex, sign], visible);
    public void SetPositiveSliderVisible(int axisIndex, bool visible) => SetSliderVisible(axisIndex, AxisSign.Positive, visible);
    public void SetNegativeSliderVisible(int axisIndex, bool visible) => SetSliderVisible(axisIndex, AxisSign.Negative, visible);
    public void SetPositiveCapVisible(int axisIndex, bool visible) => SetSliderCapVisible(axisIndex, AxisSign.Positive, visible);
    public void SetNegativeCapVisible(int axisIndex, bool visible) => SetSliderCapVisible(axisIndex, AxisSign.Negative, visible);

    internal override void CopyFrom(Settings source)
    {
        base.CopyFrom(source);
        var other = (SlidersLookAndFeel)source;
        sliderVisible.Each((axis, sign, _) => SetSliderVisible(axis, sign, other.IsSliderVisible(axis, sign)));
        capVisible.Each((axis, sign, _) => SetSliderCapVisible(axis, sign, other.IsSliderCapVisible(axis, sign)));
    }
}
