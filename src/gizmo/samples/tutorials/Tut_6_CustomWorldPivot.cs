namespace Zarn;

/// <summary>Everything turns about the place where the sphere starts.</summary>
public sealed class Tut_6_CustomWorldPivot : Tut_4_Mesh_and_Center_Pivots
{
    protected override void DrawLabels() { }

    protected override void Started()
    {
        base.Started();
        var rotation = GizmoOf(GizmoId.Rotate);
        rotation.SetCustomWorldPivot(Find("Sphere").Transform.Position);
        rotation.SetTransformPivot(GizmoObjectTransformPivot.CustomWorldPivot);
    }
}
