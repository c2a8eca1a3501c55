namespace Tovix3;

/// <summary>
/// A history of states, of which the newest are kept. The records say how a thing stood after a change; so a step back
/// gives it the state of the record before that is about the same thing.
/// </summary>
public sealed class OperStackBase(int stackMax)
{
    readonly IOperCommit[] operStack = new IOperCommit[stackMax];
    int index;   // how many records were ever written on the present line
    int newest;  // the same with those that were dropped, whose places were written over all the same

    /// <summary>Of the state that is shown; -1 at first.</summary>
    public int curIndex { get; private set; } = -1;

    IOperCommit this[int position] => operStack[position % stackMax];

    int Oldest => Math.Max(0, newest - stackMax);

    /// <summary>Steps that were undone cannot be done again after this.</summary>
    public void AddCommit(IOperCommit commit)
    {
        index = ++curIndex;
        operStack[index % stackMax] = commit;
        newest = Math.Max(newest, ++index);
    }

    /// <summary>The state of a thing, as far as the history knows.</summary>
    public IOperCommit? Present(object subject) => Before(curIndex + 1, subject);

    /// <summary>All records of a subject that undo or redo can still reach.</summary>
    public IEnumerable<IOperCommit> RecordsOf(object subject)
    {
        for (var p = Oldest; p < index; p++)
            if (this[p].Subject.Equals(subject)) yield return this[p];
    }

    IOperCommit? Before(int position, object subject)
    {
        for (var p = position - 1; p >= Oldest; p--)
            if (this[p].Subject.Equals(subject)) return this[p];
        return null;
    }

    // The first record of a thing is how it stood before anything was done to it: going over that changes nothing.

    public void Undo()
    {
        for (var p = curIndex; p >= Oldest && p >= 0; p--)
            if (Before(p, this[p].Subject) is { } before)
            {
                curIndex = p - 1;
                before.Undo();
                return;
            }
    }

    public void Redo()
    {
        while (curIndex < index - 1)
        {
            var next = this[++curIndex];
            if (Before(curIndex, next.Subject) == null) continue;
            next.Undo();
            return;
        }
    }
}
