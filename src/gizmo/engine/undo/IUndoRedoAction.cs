namespace Zarn;

public interface IUndoRedoAction
{
    /// <summary>Does the work, if there is any left, and records the action.</summary>
    void Execute();
    void Undo();
    void Redo();
    void OnRemovedFromUndoRedoStack();
}
