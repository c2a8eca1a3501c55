namespace Zarn;

/// <summary>The green cube turns about its left face, like a door on its hinge.</summary>
public sealed class Tut_5_CustomObjectLocalPivot : Tut_4_Mesh_and_Center_Pivots
{
    protected override void DrawLabels() { }

    protected override void Started()
    {
        base.Started();
        var door = Find("GreenCube");
        var box = ObjectBounds.GetMeshWorldOBB(door);
        var hinge = BoxMath.CalcBoxFaceCenter(box.Center, box.Size, box.Rotation, BoxFace.Left);
        var rotation = GizmoOf(GizmoId.Rotate);
        rotation.SetObjectCustomLocalPivot(door, door.Transform.ToLocal(hinge));
        rotation.SetTransformPivot(GizmoObjectTransformPivot.CustomObjectLocalPivot);
    }
}
