/*
 * Bundles one move, one rotation and one scale look, so that a combined gizmo can be styled as a
 * whole. Most members forward to Mv, Rt or Sc and hold nothing themselves; the visibility of the
 * scale mid cap is the exception and is stored here. The Inherit overloads copy a single gizmo's
 * look into the matching part, which remains the same object, and two of them put back the
 * visibility flags that belong to the combined gizmo.
 */
namespace Zarn;

/// <summary>The looks of the three single gizmos. The move look's mid cap and the scale look's sliders are not drawn.</summary>
public sealed class UniversalGizmoLookAndFeel3D : UniversalGizmoSettings
{
    public MoveGizmoLookAndFeel3D Mv { get; } = new();
    public RotationGizmoLookAndFeel3D Rt { get; } = new();
    public ScaleGizmoLookAndFeel3D Sc { get; } = new();

    /// <summary>
    /// Kept apart from Sc, so Inherit with a scale look does not need to save and restore it.
    /// </summary>
    public bool IsScMidCapVisible { get; set => Set(ref field, value); } = true;
    public bool IsScScaleGuideVisible => Sc.IsScaleGuideVisible;
    public bool IsRtMidCapVisible => Rt.IsMidCapVisible;
    public bool IsRtCamLookSliderVisible => Rt.IsCamLookSliderVisible;

    /// <summary>
    /// These colours are read from the slider looks on each access, so they follow changes made
    /// through Mv and Sc. Index 0 is X, 1 is Y and 2 is Z.
    /// </summary>
    public Vector4 MvPXColor => Mv.GetSglSliderLookAndFeel(0, AxisSign.Positive).Color;
    public Vector4 MvNXColor => Mv.GetSglSliderLookAndFeel(0, AxisSign.Negative).Color;
    public Vector4 MvPYColor => Mv.GetSglSliderLookAndFeel(1, AxisSign.Positive).Color;
    public Vector4 MvNYColor => Mv.GetSglSliderLookAndFeel(1, AxisSign.Negative).Color;
    public Vector4 MvPZColor => Mv.GetSglSliderLookAndFeel(2, AxisSign.Positive).Color;
    public Vector4 MvNZColor => Mv.GetSglSliderLookAndFeel(2, AxisSign.Negative).Color;
    public Vector4 ScPXColor => Sc.GetSglSliderLookAndFeel(0, AxisSign.Positive).Color;
    public Vector4 ScNXColor => Sc.GetSglSliderLookAndFeel(0, AxisSign.Negative).Color;
    public Vector4 ScPYColor => Sc.GetSglSliderLookAndFeel(1, AxisSign.Positive).Color;
    public Vector4 ScNYColor => Sc.GetSglSliderLookAndFeel(1, AxisSign.Negative).Color;
    public Vector4 ScPZColor => Sc.GetSglSliderLookAndFeel(2, AxisSign.Positive).Color;
    public Vector4 ScNZColor => Sc.GetSglSliderLookAndFeel(2, AxisSign.Negative).Color;

    public bool IsRtAxisVisible(int axisIndex) => Rt.IsAxisVisible(axisIndex);
    public void SetMvSliderLength(float value) => Mv.SliderLength = value;
    public void SetRtRadius(float value) => Rt.Radius = value;
    public void SetScMidCapType(GizmoCap3DType value) => Sc.MidCapType = value;
    public void SetScMidCapVisible(bool value) => IsScMidCapVisible = value;
    public void SetScScaleGuideVisible(bool value) => Sc.IsScaleGuideVisible = value;

    /// <summary>
    /// Restores no flag afterwards, unlike the other two overloads, since the move look's mid cap
    /// is not drawn here anyway.
    /// </summary>
    public void Inherit(MoveGizmoLookAndFeel3D source) => Mv.CopyFrom(source);

    /// <summary>Leaves the ball and the view ring shown or hidden as they are.</summary>
    public void Inherit(RotationGizmoLookAndFeel3D source)
    {
        // Both flags must be read before the copy, because they come straight from Rt, which the
        // copy overwrites. If the ball is hidden here and shown in the source, it is hidden again
        // afterwards.
        var showsBall = IsRtMidCapVisible;
        var showsViewRing = IsRtCamLookSliderVisible;
        Rt.CopyFrom(source);
        Rt.IsMidCapVisible = showsBall;
        Rt.IsCamLookSliderVisible = showsViewRing;
    }

    /// <summary>Leaves the scale guide shown or hidden as it is.</summary>
    public void Inherit(ScaleGizmoLookAndFeel3D source)
    {
        // Read before the copy for the same reason: the property looks into Sc itself.
        var showsGuide = IsScScaleGuideVisible;
        Sc.CopyFrom(source);
        Sc.IsScaleGuideVisible = showsGuide;
    }
}
