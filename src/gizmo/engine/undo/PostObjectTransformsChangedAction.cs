/*
 * Holds snapshots from before and after a change that has already happened; Undo applies the first
 * set, Redo the second.
 */
namespace Zarn;

/// <summary>Records that scene objects have been moved, turned or scaled.</summary>
public sealed class PostObjectTransformsChangedAction(IEnumerable<LocalTransformSnapshot> before, IEnumerable<LocalTransformSnapshot> after)
    : IUndoRedoAction
{
    /// <summary>
    /// Only the list is copied. Taking one of its snapshots again would change what Undo restores.
    /// </summary>
    readonly List<LocalTransformSnapshot> before = [.. before];
    readonly List<LocalTransformSnapshot> after = [.. after];

    public void Execute() => ZarnUndoRedo.Get?.RecordAction(this);
    public void Undo() => before.ForEach(snapshot => snapshot.Apply());
    public void Redo() => after.ForEach(snapshot => snapshot.Apply());
    public void OnRemovedFromUndoRedoStack() { }
}
