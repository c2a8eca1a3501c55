namespace Zarn;

/// <summary>P switches between turning and scaling about the centre of the selection and about each object's own origin.</summary>
public class Tut_4_Mesh_and_Center_Pivots : Tut_3_TransformSpaces
{
    bool UsesGroupCenter => GizmoOf(GizmoId.Move).TransformPivot == GizmoObjectTransformPivot.ObjectGroupCenter;

    protected override void DrawLabels()
    {
        base.DrawLabels();
        GUI.Label(UsesGroupCenter ? "Transform Pivot: ObjectGroupCenter" : "Transform Pivot: ObjectMeshPivot");
    }

    protected override void HandleKeys()
    {
        base.HandleKeys();
        if (!ZarnInput.WasKeyPressedThisFrame(Key.P)) return;
        var pivot = UsesGroupCenter ? GizmoObjectTransformPivot.ObjectMeshPivot : GizmoObjectTransformPivot.ObjectGroupCenter;
        foreach (var gizmo in Gizmos) gizmo.SetTransformPivot(pivot);
    }
}
