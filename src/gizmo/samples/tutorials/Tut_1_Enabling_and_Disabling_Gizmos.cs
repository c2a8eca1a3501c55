namespace Zarn;

/// <summary>The gizmos follow the one object that was clicked last.</summary>
public sealed class Tut_1_Enabling_and_Disabling_Gizmos : GizmoTutorial
{
    SceneObject? target;

    protected override bool HasTarget => target != null;

    protected override void OnPicked(SceneObject? picked)
    {
        target = picked;
        if (target == null) return;
        foreach (var gizmo in Gizmos) gizmo.SetTargetObject(target);
    }
}
