namespace Zarn;

/// <summary>The gizmos share a selection, to which Ctrl+click adds and from which it removes.</summary>
public class Tut_2_MultipleTargetObjects : GizmoTutorial
{
    readonly List<SceneObject> selection = [];

    public IReadOnlyList<SceneObject> Selection => selection;

    protected override bool HasTarget => selection.Count > 0;

    protected override void Started()
    {
        base.Started();
        foreach (var gizmo in Gizmos) gizmo.SetTargetObjects(selection);
    }

    protected override void OnPicked(SceneObject? picked)
    {
        if (!ZarnInput.IsKeyPressed(Key.LeftCtrl)) selection.Clear();
        if (picked != null && !selection.Remove(picked)) selection.Add(picked);
    }
}
