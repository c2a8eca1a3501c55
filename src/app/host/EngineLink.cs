using Google.Protobuf;
using Tovix3;
using Tovix3.Native;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// Lets the host await the engine's replies. The tasks are completed between frames and their continuations run right there, so all
/// host code stays on the frame thread.
/// </summary>
sealed class EngineLink
{
    readonly List<(Method[] Replies, TaskCompletionSource<Command> Source)> requests = [];

    public bool IsWaiting => requests.Count > 0;

    public Task<Command> Ask(Method method, IMessage message, params Method[] replies)
    {
        NativeBridge.Send(method, message);
        return WaitFor(replies);
    }

    /// <summary>Returns the next message with any of those methods.</summary>
    public Task<Command> WaitFor(params Method[] replies)
    {
        var source = new TaskCompletionSource<Command>();
        requests.Add((replies, source));
        return source.Task;
    }

    public void Receive(Command command)
    {
        var index = requests.FindIndex(request => request.Replies.Contains(command.Main));
        if (index < 0) return;
        var source = requests[index].Source;
        requests.RemoveAt(index);
        source.SetResult(command);
    }
}
