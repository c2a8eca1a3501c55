using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// For modes in which the scene is not the user's own for a while, such as a previewed pose. They listen here, so those who need the
/// user's scene do not have to know which modes there are.
/// </summary>
static class TemporaryMode
{
    static bool isSuspended;

    /// <summary>
    /// The scene is about to be replaced or to return to an earlier state. Return true if the end of the mode takes back what the user has
    /// seen last, so that undo has nothing more to do.
    /// </summary>
    public static event Func<bool>? Ending;

    /// <summary>Somebody needs the scene for a moment. Put the user's own state back for as long as the changes last.</summary>
    public static event Action<TemporaryChanges>? Suspending;

    /// <summary>Call this before the scene is replaced or returns to an earlier state.</summary>
    public static bool EndAll()
    {
        var hasTakenBack = false;
        Guard.Raise(Ending, 0, (end, _) => hasTakenBack |= end());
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
        Guard.Raise(Suspending, changes);
        return changes;
    }
}
