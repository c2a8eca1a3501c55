/*
 * Owns one 2D move look, which Inherit refills in place without replacing the object.
 */
namespace Zarn;

public sealed class UniversalGizmoLookAndFeel2D : UniversalGizmoSettings
{
    public MoveGizmoLookAndFeel2D Mv { get; } = new();
    public bool IsMvDblSliderVisible => Mv.IsDblSliderVisible;

    public void Inherit(MoveGizmoLookAndFeel2D source) => Mv.CopyFrom(source);
}
