using Tovix.Platform;

namespace Tovix.App;

/// <summary>
/// Runs the host's actions for the keys that are pressed. In a slow frame a press can come together with a click, or before the file is
/// written that was saved just now. It counts all the same, in its turn.
/// </summary>
sealed class Shortcuts(HostAction[] actions, Func<bool> isBusy)
{
    readonly Queue<HostAction> pressed = new();

    /// <summary>Takes the keys of the last frame. Those pressed during a drag or while the host is busy have to wait.</summary>
    public void Update()
    {
        foreach (ref readonly var e in Input.Events)
        {
            if (e is { Kind: InputKind.Down, Pointer: 0, Button: 0 }) RunPressed();   // the keys came before this drag
            if (e is not { Kind: InputKind.KeyDown, Repeat: false, Taken: false }) continue;
            foreach (var action in actions)
                if (action.Key == e.Key && action.Modifiers == e.Modifiers) pressed.Enqueue(action);
        }
        if (!Input.ButtonHeld(0)) RunPressed();
    }

    /// <summary>Call this while a dialog or a question is open. Keys are not meant for the scene then.</summary>
    public void Clear() => pressed.Clear();

    void RunPressed()
    {
        while (!isBusy() && pressed.TryDequeue(out var action))
        {
            action.Run();
            Input.Delay();   // Its commands run in the next frame, and belong to no drag that would begin there.
        }
    }
}
