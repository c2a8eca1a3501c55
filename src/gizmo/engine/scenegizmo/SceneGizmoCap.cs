/*
 * Ties one GizmoCap3D to the events of its scene gizmo. Update runs at each PreUpdateBegin, and
 * OnPicked runs when the picked handle is this cap's own. SceneGizmo sorts by
 * SquaredCameraDistance to draw the farthest cap first.
 */
namespace Zarn;

/// <summary>One of the seven solids of a scene gizmo.</summary>
public abstract class SceneGizmoCap
{
    private protected SceneGizmoCap(SceneGizmo sceneGizmo, int handleId)
    {
        SceneGizmo = sceneGizmo;
        Cap = new(sceneGizmo.Gizmo, handleId);
        sceneGizmo.Gizmo.PreUpdateBegin += _ => Update();
        sceneGizmo.Gizmo.PreHandlePicked += (_, id) =>
        {
            if (id == HandleId) OnPicked();
        };
    }

    public int HandleId => Cap.HandleId;
    public Vector3 Position => Cap.Position;

    /// <summary>
    /// Squared distances sort as plain ones do, without a square root.
    /// </summary>
    internal float SquaredCameraDistance => Vector3.DistanceSquared(Position, SceneGizmo.SceneGizmoCamera.WorldPosition);
    private protected SceneGizmo SceneGizmo { get; }
    private protected GizmoCap3D Cap { get; }

    public void SetHoverable(bool isHoverable) => Cap.SetHoverable(isHoverable);
    public virtual void Render(Camera camera) => Cap.Render(camera);

    private protected abstract void Update();
    private protected abstract void OnPicked();
}
