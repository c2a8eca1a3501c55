using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// An edit that has been asked for but cannot be made yet, because a package has to be downloaded first or a photograph captured. Undo
/// takes it back like any other edit, and redo brings it back, whether it has been made by then or not. It is forgotten with its scene.
/// </summary>
/// <example>
/// <code>
/// var edit = PendingEdit.Begin();   // while the user's click is being handled
/// Fetch(path, file => edit.Make(() => Add(file)), failed: edit.Drop);
/// </code>
/// </example>
public sealed class PendingEdit
{
    const double PatienceSeconds = 30;

    readonly double beginTime = Clock.Now;
    readonly bool isAwaited;
    Action? make;   // null until it can be made

    internal PendingEdit(IOperCommit? after, IOperCommit? undone, Action? cancel, bool isAwaited)
    {
        After = after;
        Undone = undone;
        Cancel = cancel;
        this.isAwaited = isAwaited;
    }

    /// <summary>The undo step that was the last one when this was asked for, or one that was asked for earlier and came later.</summary>
    internal IOperCommit? After { get; set; }

    /// <summary>The undo step that could have been redone when this was asked for. This takes its place.</summary>
    internal IOperCommit? Undone { get; }

    internal Action? Cancel { get; }

    internal bool IsTakenBack { get; set; }

    internal bool IsDue => make != null && !IsTakenBack;

    /// <summary>Whether saves and pictures wait for it. A slow download must not keep the rest of the work from being saved.</summary>
    internal bool IsExpected => isAwaited && !IsTakenBack && Clock.Now - beginTime < PatienceSeconds;

    /// <param name="cancel">Ends what leads to the edit, if undo takes that back. Redo can then not bring it back.</param>
    /// <param name="isAwaited">Whether saves and pictures wait for it. False if it comes only when the user goes on.</param>
    public static PendingEdit Begin(Action? cancel = null, bool isAwaited = true) => OperStackCom.Get.BeginPending(cancel, isAwaited);

    /// <summary>
    /// Begins the rest of a motion that has reached its node already. Saves and pictures wait for it, but undo takes the motion back as a
    /// whole.
    /// </summary>
    public static PendingEdit BeginRest() => OperStackCom.Get.BeginRest();

    /// <summary>Makes the edit as soon as no other one is in progress, so that it becomes a step of its own.</summary>
    public void Make(Action edit)
    {
        make = edit;
        OperStackCom.Get.MakePending(this);
    }

    /// <summary>Call this if the edit cannot be made at all.</summary>
    public void Drop() => OperStackCom.Get.DropPending(this);

    internal void MakeNow() => make!();
}
