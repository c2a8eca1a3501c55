namespace Zarn;

/// <summary>One gizmo of each kind, each on an object of its own.</summary>
public sealed class Tut_0_CreatingGizmos_and_AssigningObjects : GizmoSample
{
    protected override void Started()
    {
        AttachMoveGizmo("RedCube");
        Attach(Engine.CreateObjectRotationGizmo(), "GreenCube");
        Attach(Engine.CreateObjectScaleGizmo(), "BlueCube");
        Attach(Engine.CreateObjectUniversalGizmo(), "YellowCube");
    }
}
