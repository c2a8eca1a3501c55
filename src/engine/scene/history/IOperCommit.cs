namespace Tovix3;

/// <summary>How something stood at a moment, in a history.</summary>
public interface IOperCommit
{
    /// <summary>What the record is about: records of different things do not replace each other.</summary>
    object Subject { get; }

    /// <summary>Back to that moment, or forward.</summary>
    void Undo();
}
