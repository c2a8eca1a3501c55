using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A mode in which the scene or the view is not the user's own for a while, such as a previewed pose. Each mode registers here when it
/// begins. So those who need the user's scene do not have to know which modes there are.
/// </summary>
sealed class TemporaryMode : IDisposable
{
    static readonly List<TemporaryMode> running = [];
    static bool isSuspended;

    readonly Func<bool>? end;
    readonly Action<TemporaryChanges>? suspend;

    /// <param name="end">
    /// Ends the mode before undo or before another scene is loaded. Returns true if that takes back what the user has seen last, so that
    /// undo has nothing more to do. Null if the mode can go on.
    /// </param>
    /// <param name="suspend">Puts the user's own state back for a moment. Null if what the mode does is the user's work.</param>
    public TemporaryMode(Func<bool>? end = null, Action<TemporaryChanges>? suspend = null)
    {
        this.end = end;
        this.suspend = suspend;
        running.Add(this);
    }

    /// <summary>Call this when the mode has ended.</summary>
    public void Dispose() => running.Remove(this);

    /// <summary>Call this before the scene is replaced or returns to an earlier state.</summary>
    public static bool EndAll()
    {
        var hasTakenBack = false;
        foreach (var mode in Latest)
            if (mode.end != null) Guard.Run("The end of a mode", mode.end, end => hasTakenBack |= end());
        return hasTakenBack;
    }

    /// <summary>
    /// The scene is the user's own until the result is disposed. Call this to save, compare or copy it; the modes go on afterwards.
    /// </summary>
    public static TemporaryChanges SuspendAll(bool isForHistory = false)
    {
        var changes = new TemporaryChanges { AreForHistory = isForHistory };
        if (isSuspended) return changes;
        changes.Set(false, true, static suspended => isSuspended = suspended);
        foreach (var mode in Latest)
            if (mode.suspend != null) Guard.Run("The pause of a mode", mode.suspend, suspend => suspend(changes));
        return changes;
    }

    /// <summary>The latest comes first. A copy, because modes end meanwhile.</summary>
    static TemporaryMode[] Latest => [.. Enumerable.Reverse(running)];
}
