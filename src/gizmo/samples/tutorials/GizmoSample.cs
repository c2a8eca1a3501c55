namespace Zarn;

/// <summary>The base of the samples. They find their objects by name; <see cref="SampleScenes"/> builds scenes that have them.</summary>
public abstract class GizmoSample : Component
{
    protected static ZarnGizmosEngine Engine => ZarnGizmosEngine.Get!;

    /// <summary>False while the camera is flown, which uses the same letters, and while a gizmo is dragged.</summary>
    protected static bool AcceptsKeys => !ZarnInput.IsRightMouseButtonPressed() && Engine.DraggedGizmo == null;

    protected static SceneObject Find(string name) =>
        SceneObject.Find(name) ?? throw new InvalidOperationException($"The sample needs an object named \"{name}\"");

    /// <summary>Puts a gizmo on the named object.</summary>
    protected static ObjectTransformGizmo Attach(ObjectTransformGizmo gizmo, string name, GizmoSpace space = GizmoSpace.Global)
    {
        gizmo.SetTargetObject(Find(name));
        gizmo.SetTransformSpace(space);
        return gizmo;
    }

    /// <summary>Puts a move gizmo on the named object, which also supplies the vertices to snap from.</summary>
    protected static ObjectTransformGizmo AttachMoveGizmo(string name, GizmoSpace space = GizmoSpace.Global)
    {
        var gizmo = Attach(Engine.CreateObjectMoveGizmo(), name, space);
        gizmo.Gizmo.MoveGizmo!.SetVertexSnapTargetObjects([Find(name)]);
        return gizmo;
    }
}
