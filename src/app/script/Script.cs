using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>Executes script lines in order, between frames, and prints each reply as a line.</summary>
sealed class Script
{
    // Limits that keep a very fast sender from stalling the frames or exhausting memory.
    const int MaxLinesPerFrame = 10_000;
    const int MaxQueuedLines = 100_000;

    readonly BlockingCollection<string> lines = new(MaxQueuedLines);
    readonly Action<string> print;
    readonly Driver driver;
    TaskCompletionSource nextFrame = new();
    int lineNumber;
    bool isWorking;
    bool sentCommands;

    public Script(Action<string> print)
    {
        this.print = print;
        driver = new(this);
        _ = Run();
    }

    /// <summary>Who presses the keys and buttons. In tests that is a person, whom the program may ask questions.</summary>
    public Sender Presses { get; set; } = Sender.Script;

    /// <summary>New lines have to wait.</summary>
    public bool IsPaused { get; set; }

    /// <summary>Method names of the replies since the last command or simulated input, oldest first.</summary>
    public List<string> Replies { get; } = [];

    /// <summary>No more lines will come.</summary>
    public bool IsClosed => lines.IsAddingCompleted;

    /// <summary>All lines so far are finished, and their commands dispatched.</summary>
    public bool IsDrained => !isWorking && lines.Count == 0 && !sentCommands;

    /// <summary>Queues a line from any thread. Blocks while the queue is full, so the frame thread must not add many at once.</summary>
    public void Add(string line)
    {
        lines.Add(line);
        Loop.Wake?.Invoke();
    }

    /// <summary>Takes all lines of a stream, on a background thread, so that waiting for them does not freeze the window.</summary>
    public void Follow(Stream input) => new Thread(() =>
    {
        try
        {
            using var reader = new StreamReader(input, bufferSize: 1 << 16);
            while (reader.ReadLine() is { } line) Add(line);
        }
        catch (IOException) { }   // treated as the end of the input
        lines.CompleteAdding();
        Loop.Wake?.Invoke();
    })
    { IsBackground = true, Name = "Script" }.Start();

    public void Receive(Command command)
    {
        Replies.Add(ProtocalTools.NameOf(command.Main));
        print(CommandJson.Write(command));
    }

    public void Answer(object answer) =>
        print(answer is JsonNode node ? node.ToJsonString(CommandJson.Options) : JsonSerializer.Serialize(answer, CommandJson.Options));

    /// <summary>Goes on with the lines until one has to wait for a frame. Call between frames.</summary>
    public void Update()
    {
        sentCommands = false;
        if (IsPaused) return;
        var waiting = nextFrame;
        nextFrame = new();
        waiting.SetResult();
    }

    /// <summary>Completed after the next frame, and not before the script goes on if it is paused.</summary>
    public Task NextFrame() => nextFrame.Task;

    async Task Run()
    {
        for (var left = 0; ; left--)
        {
            isWorking = false;
            while (left == 0 || lines.Count == 0)
            {
                await NextFrame();
                left = MaxLinesPerFrame;
            }
            isWorking = true;
            lineNumber++;
            try { await Execute(lines.Take()); }
            catch (Exception e)
            {
                if (e is not LineException) Log.Error($"Line {lineNumber} failed", e);
                ReportError(lineNumber, e.Message);
            }
        }
    }

    void ReportError(int line, string reason) => Answer(new { error = $"line {line}: {reason.ReplaceLineEndings(" ")}" });

    Task Execute(string text)
    {
        if (string.IsNullOrWhiteSpace(text)) return Task.CompletedTask;
        using var document = Parse(text);
        var json = document.RootElement;
        if (json.ValueKind != JsonValueKind.Object)
            throw new LineException("a line is one JSON object, like {\"main\":\"SelectAllObj\"}");
        var names = json.EnumerateObject().Select(static p => p.Name).ToArray();
        if (names.Contains("main")) return Send(ReadCommand(text, json));

        var verbs = driver.Verbs.Where(v => names.Contains(v.Name)).ToArray();
        if (verbs.Length > 1)
            throw new LineException($"{Quote(verbs[0].Name)} and {Quote(verbs[1].Name)} are two actions; write two lines");
        if (verbs is not [var verb])
        {
            var problem = names.Length == 0 ? "this line is empty" : $"{Quote(names[0])} is not an action";
            var known = string.Join(", ", driver.Verbs.Select(static v => v.Name));
            throw new LineException($"{problem}; use \"main\" for a command, or one of: {known}");
        }
        if (names.FirstOrDefault(n => n != verb.Name && !verb.Options.Contains(n)) is { } unknown)
        {
            var hint = verb.Options.Length == 0 ? "" : $", only {string.Join(", ", verb.Options)}";
            throw new LineException($"{Quote(verb.Name)} has no option {Quote(unknown)}{hint}");
        }
        if (names.Length != names.Distinct().Count()) throw new LineException("a name occurs twice in this line");
        if (verb.ClearsReplies) Replies.Clear();
        return verb.Run(new(verb.Name, verb.Example, json.Clone()));
    }

    static Command ReadCommand(string text, JsonElement json)
    {
        try { return CommandJson.Read(text, json); }
        catch (LineException) when ($"{json.GetProperty("main")}" == nameof(Method.SelectObject))
        {
            // As with a missing object, nothing is selected then. The next commands are not meant for what somebody else has chosen.
            NativeBridge.RecvProtocal(new Command { Main = Method.SelectObject }.ToByteArray());
            throw;
        }
    }

    static string Quote(string? name) => $"\"{name}\"";

    static JsonDocument Parse(string text)
    {
        try { return JsonDocument.Parse(text); }
        catch (JsonException e)
        {
            throw new LineException(
                $"invalid JSON (at character {e.BytePositionInLine + 1}); a line is one object, like {{\"main\":\"SelectAllObj\"}}");
        }
    }

    async Task Send(Command command)
    {
        if (UiEvents.CommitTyped()) await NextFrame();
        Replies.Clear();
        sentCommands = true;
        var number = lineNumber;
        NativeBridge.RecvProtocal(command.ToByteArray(), fail: reason => ReportError(number, reason));
        if (command.Main is not (Method.LoadTovixScene or Method.CapturePainting or Method.CreateAipic)) return;
        // The next lines are meant for the new scene, and the picture must not show what they change. It may have to wait for its page.
        do await NextFrame();
        while (NativeBridge.HasCommands || ArchiveCom.Get is { isLoading: true } || PaintingCom.Get is { GetShotcut.IsWaiting: true });
    }
}
