namespace Tovix3;

/// <summary>
/// An undo history in a ring buffer. Each record holds the state after a change, so the first one is the state before all changes.
/// </summary>
public sealed class OperStackBase(int stackMax)
{
    readonly IOperCommit[] operStack = new IOperCommit[stackMax];
    int index;   // one past the last position that redo can reach
    int highestIndex;   // the highest index so far; discarded redo records have overwritten old slots too

    /// <summary>The position of the current state, or -1 while the history is empty.</summary>
    public int curIndex { get; private set; } = -1;

    /// <summary>The record of the current state, or null while the history is empty.</summary>
    public IOperCommit? Current => At(curIndex);

    /// <summary>The record that undo would restore, or null if there is none.</summary>
    public IOperCommit? Previous => At(curIndex - 1);

    IOperCommit? At(int position) =>
        position >= Math.Max(0, highestIndex - stackMax) && position < index ? operStack[position % stackMax] : null;

    /// <summary>Appends a record and discards the steps that could have been redone.</summary>
    public void AddCommit(IOperCommit commit)
    {
        index = ++curIndex;
        operStack[index % stackMax] = commit;
        highestIndex = Math.Max(highestIndex, ++index);
    }

    public void Undo()
    {
        if (Previous is not { } previous) return;
        curIndex--;
        previous.Undo();
    }

    public void Redo()
    {
        if (At(curIndex + 1) is not { } next) return;
        curIndex++;
        next.Undo();
    }
}
