namespace Tovix3;

/// <summary>An entry of an undo history: a snapshot of one object's state.</summary>
public interface IOperCommit
{
    /// <summary>Identifies the object. Undo steps back to the previous entry with an equal subject.</summary>
    object Subject { get; }

    /// <summary>Restores the snapshot. Both undo and redo call this.</summary>
    void Undo();
}
