using Tovix.Platform;
using Tovix3.Native;

namespace Tovix3;

/// <summary>
/// The movement of a node by something that sends no commands, such as a capture or a playback. It is one undo step, whatever commands come
/// meanwhile. Only a command or a drag that edits the node itself divides it.
/// </summary>
/// <param name="settle">Brings the node into a state that can be kept, such as open eyes in the middle of a blink.</param>
public sealed class Motion(ArchiveBase node, Action? settle)
{
    internal ArchiveBase Node => node;

    /// <summary>The version to which the movement has led so far. Null until it is recorded.</summary>
    internal NodeVersion? Result { get; set; }

    /// <summary>Whether a command or a drag has edited the node since the last record.</summary>
    internal bool IsEdited { get; set; }

    internal bool HasEnded { get; private set; }

    public void End()
    {
        HasEnded = true;
        EngineChangeCom.Get.Report();
    }

    internal void Settle()
    {
        if (!HasEnded && node.Alive()) settle?.Invoke();
    }
}
