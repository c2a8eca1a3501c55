/*
 * Finds its objects by name when it starts and puts local-space gizmos on them, keeping the move
 * gizmos in a list so that key presses can remove and recreate them.
 */
namespace Zarn;

/// <summary>Two gizmos of each kind, in local space. Space removes the move gizmos, and A creates them again.</summary>
public sealed class Demo : GizmoSample, IUpdate
{
    readonly List<ObjectTransformGizmo> moveGizmos = [];

    protected override void Started()
    {
        CreateMoveGizmos();
        foreach (var name in new[] { "Cylinder", "Red Cube" }) Attach(Engine.CreateObjectRotationGizmo(), name, GizmoSpace.Local);
        foreach (var name in new[] { "Cylinder (1)", "Sphere (1)" }) Attach(Engine.CreateObjectScaleGizmo(), name, GizmoSpace.Local);
        foreach (var name in new[] { "Blue Cube (1)", "Green Cube" })
        {
            var universal = Attach(Engine.CreateObjectUniversalGizmo(), name, GizmoSpace.Local);
            // The object supplies its own vertices to snap from, as AttachMoveGizmo arranges for
            // the move gizmos.
            universal.Gizmo.UniversalGizmo!.SetMvVertexSnapTargetObjects([Find(name)]);
        }
    }

    void IUpdate.Update(in Frame frame)
    {
        if (ZarnInput.IsKeyPressed(Key.Space))
        {
            foreach (var gizmo in moveGizmos) Engine.RemoveGizmo(gizmo.Gizmo);
            // The empty list is what lets A create the pair again; while it holds gizmos, A adds
            // no duplicates.
            moveGizmos.Clear();
        }
        if (ZarnInput.IsKeyPressed(Key.A) && AcceptsKeys && moveGizmos.Count == 0) CreateMoveGizmos();
    }

    void CreateMoveGizmos()
    {
        moveGizmos.Add(AttachMoveGizmo("Blue Cube", GizmoSpace.Local));
        moveGizmos.Add(AttachMoveGizmo("Sphere", GizmoSpace.Local));
    }
}
