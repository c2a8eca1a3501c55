/*
 * Holds snapshots from before and after a change that has already happened, so Execute only
 * records it.
 */
namespace Zarn;

/// <summary>Records that gizmos have been moved or turned.</summary>
public sealed class PostGizmoTransformsChangedAction(
    IEnumerable<LocalGizmoTransformSnapshot> before, IEnumerable<LocalGizmoTransformSnapshot> after) : IUndoRedoAction
{
    /// <summary>
    /// The lists are copied but the snapshots are shared, so they must not be taken again
    /// afterwards.
    /// </summary>
    readonly List<LocalGizmoTransformSnapshot> before = [.. before];
    readonly List<LocalGizmoTransformSnapshot> after = [.. after];

    public void Execute() => ZarnUndoRedo.Get?.RecordAction(this);
    public void Undo() => before.ForEach(snapshot => snapshot.Apply());
    public void Redo() => after.ForEach(snapshot => snapshot.Apply());
    public void OnRemovedFromUndoRedoStack() { }
}
