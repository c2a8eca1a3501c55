using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>Executes script lines in order, between frames, and prints each reply as a line.</summary>
sealed class Script
{
    static readonly JsonSerializerOptions jsonOptions = new()
    {
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = System.Text.Json.Serialization.JsonIgnoreCondition.WhenWritingNull,
    };

    // Limits that keep a very fast sender from stalling the frames or exhausting memory.
    const int MaxLinesPerFrame = 10_000;
    const int MaxQueuedLines = 100_000;

    readonly ConcurrentQueue<string> lines = new();
    readonly Action<string> print;
    readonly Driver driver;
    IEnumerator<Driver.Frame>? running;
    int lineNumber;
    bool sentCommands;
    volatile bool closed;

    public Script(Action<string> print)
    {
        this.print = print;
        driver = new(this);
    }

    /// <summary>Who presses the keys and buttons. In tests that is a person, whom the program may ask questions.</summary>
    public Sender Presses { get; set; } = Sender.Script;

    /// <summary>New lines have to wait.</summary>
    public bool IsPaused { get; set; }

    /// <summary>Method names of the replies since the last command or simulated input, oldest first.</summary>
    public List<string> Replies { get; } = [];

    /// <summary>No more lines will come.</summary>
    public bool IsClosed => closed;

    /// <summary>All lines so far are finished and their commands dispatched, but more may follow.</summary>
    public bool Idle => !closed && IsDrained;

    /// <summary>All lines are finished and the input is closed.</summary>
    public bool Ended => closed && IsDrained;

    bool IsDrained => running == null && lines.IsEmpty && !sentCommands;

    /// <summary>Queues a line from any thread. Blocks while the queue is full, so the frame thread must not add many at once.</summary>
    public void Add(string line)
    {
        while (lines.Count >= MaxQueuedLines) Thread.Sleep(1);
        lines.Enqueue(line);
        Loop.Wake?.Invoke();
    }

    /// <summary>Marks the end of the input. Can be called from any thread.</summary>
    public void Close()
    {
        closed = true;
        Loop.Wake?.Invoke();
    }

    public void Receive(Command command)
    {
        Replies.Add(CommandJson.Name(command.Main));
        print(CommandJson.Write(command));
    }

    public void Answer(object answer) =>
        print(answer is JsonNode node ? node.ToJsonString(jsonOptions) : JsonSerializer.Serialize(answer, jsonOptions));

    /// <summary>Executes lines until one has to wait for a frame. Call between frames.</summary>
    public void Update()
    {
        sentCommands = false;
        if (IsPaused) return;
        for (var left = MaxLinesPerFrame; left > 0 && (running != null || StartNextLine()); left--)
            if (Continue()) return;
    }

    bool StartNextLine()
    {
        if (!lines.TryDequeue(out var line)) return false;
        lineNumber++;
        if (string.IsNullOrWhiteSpace(line)) return true;
        try { running = Read(line)?.GetEnumerator(); }
        catch (Exception e) { ReportError(e); }
        return true;
    }

    /// <summary>Advances the current line. Returns true if it is waiting for a frame.</summary>
    bool Continue()
    {
        if (running == null) return false;
        try
        {
            if (running.MoveNext()) return true;
        }
        catch (Exception e) { ReportError(e); }
        running = null;
        return false;
    }

    void ReportError(Exception e)
    {
        if (e is not LineException) Log.Error($"Line {lineNumber} failed", e);
        ReportError(lineNumber, e.Message);
    }

    void ReportError(int line, string reason) => Answer(new { error = $"line {line}: {reason.ReplaceLineEndings(" ")}" });

    IEnumerable<Driver.Frame>? Read(string text)
    {
        using var document = Parse(text);
        var json = document.RootElement;
        if (json.ValueKind != JsonValueKind.Object)
            throw new LineException("a line is one JSON object, like {\"main\":\"SelectAllObj\"}");
        var names = json.EnumerateObject().Select(static p => p.Name).ToArray();
        if (names.Contains("main")) return Send(CommandJson.Read(text, json));

        var verbs = Driver.Verbs.Where(v => names.Contains(v.Name)).ToArray();
        if (verbs.Length == 0)
        {
            var problem = names.Length == 0 ? "this line is empty" : $"{Quote(names[0])} is not an action";
            var known = string.Join(", ", Driver.Verbs.Select(static v => v.Name));
            throw new LineException($"{problem}; use \"main\" for a command, or one of: {known}");
        }
        if (verbs is not [var verb])
            throw new LineException($"{Quote(verbs[0].Name)} and {Quote(verbs[1].Name)} are two actions; write two lines");
        if (names.FirstOrDefault(n => n != verb.Name && !verb.Options.Contains(n)) is { } unknown)
        {
            var hint = verb.Options.Length == 0 ? "" : $", only {string.Join(", ", verb.Options)}";
            throw new LineException($"{Quote(verb.Name)} has no option {Quote(unknown)}{hint}");
        }
        if (names.Length != names.Distinct().Count()) throw new LineException("a name occurs twice in this line");
        if (verb.ClearsReplies) Replies.Clear();
        return verb.Run(driver, new(verb.Name, verb.Example, json.Clone()));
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

    IEnumerable<Driver.Frame> Send(Command command)
    {
        if (UiEvents.CommitTyped()) yield return Driver.Frame.Next;
        Replies.Clear();
        sentCommands = true;
        var number = lineNumber;
        NativeBridge.RecvProtocal(command.ToByteArray(), fail: reason => ReportError(number, reason));
        if (WaitsAfter(command.Main) is not { } isWorking) yield break;
        do yield return Driver.Frame.Next;
        while (NativeBridge.HasCommands || isWorking());   // the command may have to wait for a frame of its own
    }

    static Func<bool>? WaitsAfter(Method method) => method switch
    {
        // The next lines are meant for the new scene. While it loads, they would still change the old one.
        Method.LoadTovixScene => static () => ArchiveCom.Get is { isLoading: true },
        // A picture is not taken before its page has loaded, and must not show what the next lines change.
        Method.CapturePainting or Method.CreateAipic => static () => PaintingCom.Get is { GetShotcut.IsWaiting: true },
        _ => null,
    };
}
