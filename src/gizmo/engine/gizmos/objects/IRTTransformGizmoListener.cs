namespace Zarn;

/// <summary>A component that has a say in whether gizmos transform its object, and hears when they did.</summary>
public interface IRTTransformGizmoListener
{
    bool OnCanBeTransformed(Gizmo transformGizmo);
    void OnTransformed(Gizmo transformGizmo);
}
