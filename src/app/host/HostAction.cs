using Tovix.Platform;

namespace Tovix.App;

/// <summary>Something that the host does for a keyboard shortcut and, if it has a caption, for a button of its strip.</summary>
sealed record HostAction(Modifiers Modifiers, Key Key, Action Run, string? Caption = null)
{
    /// <summary>Runs the actions whose keys were pressed in the last frame, except during a text edit or a drag.</summary>
    public static void RunPressed(HostAction[] actions)
    {
        if (UiEvents.Editing || Input.ButtonHeld(0)) return;
        foreach (ref readonly var e in Input.Events)
        {
            if (e is not { Kind: InputKind.KeyDown, Repeat: false, Taken: false }) continue;
            foreach (var action in actions)
                if (action.Key == e.Key && action.Modifiers == e.Modifiers) action.Run();
        }
    }
}
