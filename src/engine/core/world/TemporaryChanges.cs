namespace Tovix3;

/// <summary>Changes that last for one picture or record. Disposing takes them back, in reverse order.</summary>
sealed class TemporaryChanges : IDisposable
{
    readonly Stack<Action> undo = [];

    /// <summary>Whether the changes are for the undo history, which can divide what is seen into steps.</summary>
    public bool AreForHistory { get; init; }

    /// <summary>Sets a value now, and sets <paramref name="current"/> again at the end.</summary>
    public void Set<T>(T current, T value, Action<T> set)
    {
        undo.Push(() => set(current));
        set(value);
    }

    public void AtEnd(Action action) => undo.Push(action);

    public void Dispose()
    {
        while (undo.TryPop(out var action)) action();
    }
}
