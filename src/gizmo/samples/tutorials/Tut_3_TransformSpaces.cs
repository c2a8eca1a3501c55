namespace Zarn;

/// <summary>G and L choose the global or the local space. The local axes are those of the object that was selected last.</summary>
public class Tut_3_TransformSpaces : Tut_2_MultipleTargetObjects
{
    protected override void Started()
    {
        base.Started();
        GUI.AddPass(this, DrawGUI);
    }

    protected override void PlaceWorkGizmo() => WorkGizmo.SetTargetPivotObject(Selection[^1]);

    protected override void HandleKeys()
    {
        base.HandleKeys();
        if (ZarnInput.WasKeyPressedThisFrame(Key.G)) SetTransformSpace(GizmoSpace.Global);
        else if (ZarnInput.WasKeyPressedThisFrame(Key.L)) SetTransformSpace(GizmoSpace.Local);
    }

    /// <summary>Lines of text for the upper left corner. They are drawn in every frame, so they are not formatted.</summary>
    protected virtual void DrawLabels() =>
        GUI.Label(GizmoOf(GizmoId.Move).TransformSpace == GizmoSpace.Local ? "Transform Space: Local" : "Transform Space: Global");

    void SetTransformSpace(GizmoSpace space)
    {
        foreach (var gizmo in Gizmos) gizmo.SetTransformSpace(space);
    }

    void DrawGUI()
    {
        GUIEx.PushColor(new(0, 1, 0, 1));
        DrawLabels();
        GUIEx.PopColor();
    }
}
