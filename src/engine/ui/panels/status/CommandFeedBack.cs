using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// One short message at a time. Immediate ones cut in; important ones wait for their turn; normal ones come after those and
/// are dropped when they have waited too long.
/// </summary>
public sealed class CommandFeedBack : Component, ILateUpdate
{
    const float MessageShowTime = 3, Patience = 10;

    sealed class Command(string text, float leftTime)
    {
        public readonly string text = text;
        /// <summary>Seconds that it is still shown, or may still wait.</summary>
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
        this.Listen(UIEvent.NORMAL_COMMAND, (string text) => { normalComandPoor.AddLast(new Command(text, Patience)); });
        this.Listen(UIEvent.IMPORTEN_COMMAND, (string text) => importantCommandPoor.Enqueue(new(text, MessageShowTime)));
        this.Listen(UIEvent.IMMEDIATE_COMMAND, (string text) => Show(new(text, MessageShowTime)));
    }

    void ILateUpdate.LateUpdate(in Frame frame)
    {
        for (var node = normalComandPoor.First; node != null;)
        {
            var (waiting, next) = (node.Value, node.Next);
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
