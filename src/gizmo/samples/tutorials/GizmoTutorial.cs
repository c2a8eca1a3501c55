namespace Zarn;

/// <summary>Four gizmos, of which the keys W, E, R and T choose the one that is shown on what has been clicked.</summary>
public abstract class GizmoTutorial : GizmoSample, IUpdate
{
    public enum GizmoId { Move = 1, Rotate, Scale, Universal }

    public GizmoId WorkGizmoId { get; private set; } = GizmoId.Move;
    public ObjectTransformGizmo WorkGizmo => GizmoOf(WorkGizmoId);

    protected ObjectTransformGizmo[] Gizmos { get; private set; } = [];
    protected abstract bool HasTarget { get; }

    public ObjectTransformGizmo GizmoOf(GizmoId id) => Gizmos[id - GizmoId.Move];

    protected override void Started()
    {
        Gizmos =
        [
            Engine.CreateObjectMoveGizmo(),
            Engine.CreateObjectRotationGizmo(),
            Engine.CreateObjectScaleGizmo(),
            Engine.CreateObjectUniversalGizmo(),
        ];
        ShowWorkGizmo();
    }

    void IUpdate.Update(in Frame frame)
    {
        if (ZarnInput.WasLeftMouseButtonPressedThisFrame() && !Engine.IsAnyGizmoHovered)
        {
            var ray = ZarnFocusCamera.Get!.TargetCamera.RayAt(ZarnInput.MousePosition.AsVector2());
            OnPicked(Physics.Ray(ray, out var hit) ? hit.Object : null);
            ShowWorkGizmo();
        }
        if (AcceptsKeys) HandleKeys();
    }

    /// <summary>The object is null for a click on empty space.</summary>
    protected abstract void OnPicked(SceneObject? picked);

    protected virtual void HandleKeys()
    {
        if (ZarnInput.WasKeyPressedThisFrame(Key.W)) SetWorkGizmoId(GizmoId.Move);
        else if (ZarnInput.WasKeyPressedThisFrame(Key.E)) SetWorkGizmoId(GizmoId.Rotate);
        else if (ZarnInput.WasKeyPressedThisFrame(Key.R)) SetWorkGizmoId(GizmoId.Scale);
        else if (ZarnInput.WasKeyPressedThisFrame(Key.T)) SetWorkGizmoId(GizmoId.Universal);
    }

    /// <summary>Brings the gizmo onto its targets, which another gizmo may have moved meanwhile.</summary>
    protected virtual void PlaceWorkGizmo() => WorkGizmo.RefreshPositionAndRotation();

    void SetWorkGizmoId(GizmoId id)
    {
        if (id == WorkGizmoId) return;
        WorkGizmoId = id;
        ShowWorkGizmo();
    }

    void ShowWorkGizmo()
    {
        foreach (var gizmo in Gizmos) gizmo.Gizmo.SetEnabled(HasTarget && gizmo == WorkGizmo);
        if (HasTarget) PlaceWorkGizmo();
    }
}
