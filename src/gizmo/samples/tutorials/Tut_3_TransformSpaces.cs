namespace Zarn;

/// <summary>G and L choose the global or the local space. The local axes are those of the object that was selected last.</summary>
public class Tut_3_TransformSpaces : Tut_2_MultipleTargetObjects
{
    /// <summary>Lines of text for the upper left corner.</summary>
    protected virtual string[] Labels => [$"Transform Space: {GizmoOf(GizmoId.Move).TransformSpace}"];

    protected override void Started()
    {
        base.Started();
        GUI.AddPass(this, DrawLabels);
    }

    protected override void PlaceWorkGizmo() => WorkGizmo.SetTargetPivotObject(Selection[^1]);

    protected override void HandleKeys()
    {
        base.HandleKeys();
        if (ZarnInput.WasKeyPressedThisFrame(Key.G)) SetTransformSpace(GizmoSpace.Global);
        else if (ZarnInput.WasKeyPressedThisFrame(Key.L)) SetTransformSpace(GizmoSpace.Local);
    }

    void SetTransformSpace(GizmoSpace space)
    {
        foreach (var gizmo in Gizmos) gizmo.SetTransformSpace(space);
    }

    void DrawLabels()
    {
        GUIEx.PushColor(new(0, 1, 0, 1));
        foreach (var label in Labels) GUI.Label(label);
        GUIEx.PopColor();
    }
}
