/*
 * Wraps the 2D move settings for the universal gizmo and can fill them from a single move gizmo.
 */
namespace Zarn;

public sealed class UniversalGizmoSettings2D : UniversalGizmoSettings
{
    public MoveGizmoSettings2D Mv { get; } = new();

    public void SetMvXSnapStep(float value) => Mv.XSnapStep = value;
    public void Inherit(MoveGizmoSettings2D source) => Mv.CopyFrom(source);
}
