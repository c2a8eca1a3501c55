namespace Tovix3;

/// <summary>A record of an undo history: a state that can be restored.</summary>
public interface IOperCommit
{
    /// <summary>Restores the state. Both undo and redo call this.</summary>
    void Undo();
}
