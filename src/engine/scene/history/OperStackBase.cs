namespace Tovix3;

/// <summary>An undo history. Each record holds the state after a change, so the first one is the state before all changes.</summary>
public sealed class OperStackBase(int stackMax)
{
    readonly List<IOperCommit> operStack = [];

    /// <summary>The position of the current state, or -1 while the history is empty.</summary>
    public int curIndex { get; private set; } = -1;

    /// <summary>The record of the current state, or null while the history is empty.</summary>
    public IOperCommit? Current => operStack.ElementAtOrDefault(curIndex);

    /// <summary>The record that undo would restore, or null if there is none.</summary>
    public IOperCommit? Previous => operStack.ElementAtOrDefault(curIndex - 1);

    /// <summary>The record that redo would restore, or null if there is none.</summary>
    public IOperCommit? Next => operStack.ElementAtOrDefault(curIndex + 1);

    /// <summary>Appends a record and discards the steps that could have been redone.</summary>
    public void AddCommit(IOperCommit commit)
    {
        operStack.RemoveRange(curIndex + 1, operStack.Count - curIndex - 1);
        Insert(commit);
    }

    /// <summary>Puts a record between the current one and those that could be redone, which it keeps.</summary>
    public void Insert(IOperCommit commit)
    {
        operStack.Insert(curIndex + 1, commit);
        if (operStack.Count > stackMax) operStack.RemoveAt(0);
        else curIndex++;
    }

    public void Undo()
    {
        if (Previous is not { } previous) return;
        curIndex--;
        previous.Undo();
    }

    public void Redo()
    {
        if (Next is not { } next) return;
        curIndex++;
        next.Undo();
    }
}
