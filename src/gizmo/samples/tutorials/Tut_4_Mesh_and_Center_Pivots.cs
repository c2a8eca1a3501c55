namespace Zarn;

/// <summary>P switches between turning and scaling about the centre of the selection and about each object's own origin.</summary>
public class Tut_4_Mesh_and_Center_Pivots : Tut_3_TransformSpaces
{
    protected override string[] Labels => [.. base.Labels, $"Transform Pivot: {Pivot}"];

    GizmoObjectTransformPivot Pivot => GizmoOf(GizmoId.Move).TransformPivot;

    protected override void HandleKeys()
    {
        base.HandleKeys();
        if (!ZarnInput.WasKeyPressedThisFrame(Key.P)) return;
        var pivot = Pivot == GizmoObjectTransformPivot.ObjectGroupCenter
            ? GizmoObjectTransformPivot.ObjectMeshPivot
            : GizmoObjectTransformPivot.ObjectGroupCenter;
        foreach (var gizmo in Gizmos) gizmo.SetTransformPivot(pivot);
    }
}
