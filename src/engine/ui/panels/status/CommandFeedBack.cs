/*
 * Shows one message at a time and picks the next when the current one's time is up. Event handlers
 * fill the two queues or, for immediate messages, replace the current text directly; the replaced
 * message does not come back. ProcessCommand runs on each late update: it ages the waiting normal
 * messages, then counts down the current one or takes the next.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The feedback line in the status bar. Immediate messages replace the current one. Important messages are queued. Normal messages
/// are queued behind those and dropped if they wait too long.
/// </summary>
public sealed class CommandFeedBack : Component, ILateUpdate
{
    const float MessageShowTime = 3;
    const float MaxWaitSeconds = 10;

    sealed class Command(string text, float leftTime)
    {
        public readonly string text = text;
        /// <summary>The remaining seconds of display or, while it is queued, of waiting.</summary>
        public float leftTime = leftTime;
    }

    /// <summary>
    /// Stands for an idle line and is recognised by reference. Its time of 0 lets a queued message
    /// follow at once.
    /// </summary>
    static readonly Command emptyCommand = new("", 0);

    readonly LinkedList<Command> normalComandPoor = [];
    readonly Queue<Command> importantCommandPoor = new();
    Command curCommand = emptyCommand;

    [Template] StatusText commandField = null!;

    internal static void AddTo(RectNode strip)
    {
        var text = StatusText.AddTo(strip, "feedback");
        strip.Add<CommandFeedBack>(f => f.commandField = text);
    }

    protected override void Created()
    {
        this.Listen(UIEvent.NORMAL_COMMAND, AddNormalCommand);
        this.Listen(UIEvent.IMPORTEN_COMMAND, AddImpotentCommand);
        this.Listen(UIEvent.IMMEDIATE_COMMAND, ShowImaditeCommand);
    }

    public void AddNormalCommand(string text) => normalComandPoor.AddLast(new Command(text, MaxWaitSeconds));
    public void AddImpotentCommand(string text) => importantCommandPoor.Enqueue(new(text, MessageShowTime));
    public void ShowImaditeCommand(string text) => ShowCommand(new(text, MessageShowTime));

    void ILateUpdate.LateUpdate(in Frame frame) => ProcessCommand(frame.Seconds);

    void ProcessCommand(float seconds)
    {
        for (var node = normalComandPoor.First; node != null;)
        {
            var waiting = node.Value;
            // Read before a possible removal, because a removed node loses its link to the next.
            var next = node.Next;
            if (waiting.leftTime <= 0) normalComandPoor.Remove(node);
            else waiting.leftTime -= seconds;
            node = next;
        }
        if (curCommand.leftTime > 0) curCommand.leftTime -= seconds;
        else if (importantCommandPoor.TryDequeue(out var important)) ShowCommand(important);
        else if (normalComandPoor.First?.Value is { } normal)
        {
            normalComandPoor.RemoveFirst();
            // Until now this counted the waiting time, so it is set to the full display time.
            normal.leftTime = MessageShowTime;
            ShowCommand(normal);
        }
        else if (curCommand != emptyCommand) ShowCommand(emptyCommand);
    }

    void ShowCommand(Command command)
    {
        curCommand = command;
        commandField.Text = command.text;
    }
}
