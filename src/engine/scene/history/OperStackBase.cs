namespace Tovix3;

/// <summary>
/// An undo history in a ring buffer. Each record holds the state of its subject after a change, so undo restores the previous record of the
/// same subject. A subject's first record is its initial state, which undo and redo skip because it is no change.
/// </summary>
public sealed class OperStackBase(int stackMax)
{
    readonly IOperCommit[] operStack = new IOperCommit[stackMax];
    int index;   // one past the last position that redo can reach
    int highestIndex;   // the highest index so far; discarded redo records have overwritten old slots too

    /// <summary>The position of the current state, or -1 while the history is empty.</summary>
    public int curIndex { get; private set; } = -1;

    IOperCommit this[int position] => operStack[position % stackMax];

    int Oldest => Math.Max(0, highestIndex - stackMax);

    /// <summary>Appends a record and discards the steps that could have been redone.</summary>
    public void AddCommit(IOperCommit commit)
    {
        index = ++curIndex;
        operStack[index % stackMax] = commit;
        highestIndex = Math.Max(highestIndex, ++index);
    }

    /// <summary>The subject's latest record up to the current position, or null if it has none.</summary>
    public IOperCommit? CurrentOf(object subject) => FindPrevious(curIndex + 1, subject);

    /// <summary>All records of a subject that undo or redo can still reach.</summary>
    public IEnumerable<IOperCommit> RecordsOf(object subject)
    {
        for (var p = Oldest; p < index; p++)
            if (this[p].Subject.Equals(subject)) yield return this[p];
    }

    IOperCommit? FindPrevious(int position, object subject)
    {
        for (var p = position - 1; p >= Oldest; p--)
            if (this[p].Subject.Equals(subject)) return this[p];
        return null;
    }

    public void Undo()
    {
        for (var p = curIndex; p >= Oldest && p >= 0; p--)
            if (FindPrevious(p, this[p].Subject) is { } previous)
            {
                curIndex = p - 1;
                previous.Undo();
                return;
            }
    }

    public void Redo()
    {
        while (curIndex < index - 1)
        {
            var next = this[++curIndex];
            if (FindPrevious(curIndex, next.Subject) == null) continue;
            next.Undo();
            return;
        }
    }
}
