using Tovix.Platform;

namespace Tovix.App;

/// <summary>Something that the host does for a keyboard shortcut and, if it has a caption, for a button of its strip.</summary>
sealed record HostAction(Modifiers Modifiers, Key Key, Action Run, string? Caption = null);
