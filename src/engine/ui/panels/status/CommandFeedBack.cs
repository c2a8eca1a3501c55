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
        this.Listen(UIEvent.NORMAL_COMMAND, text => normalComandPoor.AddLast(new Command(text, MaxWaitSeconds)));
        this.Listen(UIEvent.IMPORTEN_COMMAND, text => importantCommandPoor.Enqueue(new(text, MessageShowTime)));
        this.Listen(UIEvent.IMMEDIATE_COMMAND, text => Show(new(text, MessageShowTime)));
    }

    void ILateUpdate.LateUpdate(in Frame frame)
    {
        for (var node = normalComandPoor.First; node != null;)
        {
            var waiting = node.Value;
            var next = node.Next;
            if (waiting.leftTime <= 0) normalComandPoor.Remove(node);
            else waiting.leftTime -= frame.Seconds;
            node = next;
        }
        if (curCommand.leftTime > 0) curCommand.leftTime -= frame.Seconds;
        else if (importantCommandPoor.TryDequeue(out var important)) Show(important);
        else if (normalComandPoor.First?.Value is { } normal)
        {
            normalComandPoor.RemoveFirst();
            normal.leftTime = MessageShowTime;
            Show(normal);
        }
        else if (curCommand != emptyCommand) Show(emptyCommand);
    }

    void Show(Command command)
    {
        curCommand = command;
        commandField.Text = command.text;
    }
}
