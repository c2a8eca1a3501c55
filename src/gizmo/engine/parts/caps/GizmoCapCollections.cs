/*
 * Groups caps by dimension, adding a shared drag session in 2D and a drawing order in 3D.
 */
namespace Zarn;

public sealed class GizmoCap2DCollection : GizmoPartCollection<GizmoCap2D>
{
    /// <summary>
    /// The session travels through Each, so the static lambda captures nothing; null clears it.
    /// </summary>
    public void SetDragSession(IGizmoDragSession? dragSession) => Each(dragSession, static (cap, session) => cap.DragSession = session);
}

public sealed class GizmoCap3DCollection : GizmoPartCollection<GizmoCap3D>
{
    /// <summary>A new list, farthest first.</summary>
    public List<GizmoCap3D> GetRenderSortedCaps(Camera camera) => GetRenderSorted(camera);
}
