using System.Collections.Concurrent;
using System.Text.Json;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>Lines from outside, done one after another between the frames; answers go out as lines.</summary>
sealed class Script
{
    static readonly JsonSerializerOptions plain = new()
    {
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = System.Text.Json.Serialization.JsonIgnoreCondition.WhenWritingNull,
    };

    // Who sends without end must neither stop the frames nor fill the memory.
    const int MostLinesPerFrame = 10_000, MostLinesWaiting = 100_000;

    readonly ConcurrentQueue<string> lines = new();
    readonly Action<string> print;
    readonly Driver driver;
    IEnumerator<Driver.Frame>? running;
    int number;
    bool sentCommands;
    volatile bool closed;

    public Script(Action<string> print)
    {
        this.print = print;
        driver = new(this);
    }

    /// <summary>Names of the answers since the last line that did something, in order.</summary>
    public List<string> Heard { get; } = [];

    /// <summary>No line is being done or waits for its turn, and the last command had its frame.</summary>
    public bool Idle => !closed && HasNothingToDo;

    /// <summary>The same, and no line will follow.</summary>
    public bool Ended => closed && HasNothingToDo;

    bool HasNothingToDo => running == null && lines.IsEmpty && !sentCommands;

    /// <summary>From any thread but the frame's own when there are many: it waits until there is room.</summary>
    public void Add(string line)
    {
        while (lines.Count >= MostLinesWaiting) Thread.Sleep(1);
        lines.Enqueue(line);
        Loop.Wake?.Invoke();
    }

    /// <summary>From any thread: no line will follow.</summary>
    public void Close()
    {
        closed = true;
        Loop.Wake?.Invoke();
    }

    public void Receive(Command command)
    {
        Heard.Add(CommandJson.Name(command.Main));
        print(CommandJson.Write(command));
    }

    public void Answer(object answer) => print(JsonSerializer.Serialize(answer, plain));

    /// <summary>Between two frames: does lines until one of them wants a frame to pass.</summary>
    public void Go()
    {
        sentCommands = false;
        for (var left = MostLinesPerFrame; left > 0 && (running != null || Begin()); left--)
            if (Continue()) return;
    }

    bool Begin()
    {
        if (!lines.TryDequeue(out var line)) return false;
        number++;
        if (string.IsNullOrWhiteSpace(line)) return true;
        try { running = Read(line)?.GetEnumerator(); }
        catch (Exception e) { Refuse(e); }
        return true;
    }

    /// <summary>True when a frame has to pass first.</summary>
    bool Continue()
    {
        if (running == null) return false;
        try
        {
            if (running.MoveNext()) return true;
        }
        catch (Exception e) { Refuse(e); }
        running = null;
        return false;
    }

    void Refuse(Exception e)
    {
        if (e is not LineException) Log.Error($"Line {number} failed", e);
        Answer(new { error = $"line {number}: {e.Message.ReplaceLineEndings(" ")}" });
    }

    IEnumerable<Driver.Frame>? Read(string text)
    {
        using var document = Parse(text);
        var json = document.RootElement;
        if (json.ValueKind != JsonValueKind.Object) throw new LineException("a line is one JSON object, like {\"main\":\"SelectAllObj\"}");
        var names = json.EnumerateObject().Select(static p => p.Name).ToArray();
        if (names.Contains("main")) return Send(text, json);

        var verbs = Driver.Verbs.Where(v => names.Contains(v.Name)).ToArray();
        if (verbs is not [var verb]) throw new LineException(verbs.Length == 0
            ? $"{(names.Length == 0 ? "this line has" : $"{Quote(names[0])} is")} nothing to do; a command has \"main\", and the program is driven by {string.Join(", ", Driver.Verbs.Select(static v => v.Name))}"
            : $"{Quote(verbs[0].Name)} and {Quote(verbs[1].Name)} are two things to do: write two lines");
        if (names.FirstOrDefault(n => n != verb.Name && !verb.Options.Contains(n)) is { } stranger)
            throw new LineException($"{Quote(verb.Name)} knows no {Quote(stranger)}{(verb.Options.Length == 0 ? "" : $", only {string.Join(", ", verb.Options)}")}");
        if (names.Length != names.Distinct().Count()) throw new LineException("a name stands twice in this line");
        if (verb.Acts) Heard.Clear();
        return verb.Do(driver, new(verb.Name, verb.Example, json.Clone()));
    }

    static string Quote(string? name) => $"\"{name}\"";

    static JsonDocument Parse(string text)
    {
        try { return JsonDocument.Parse(text); }
        catch (JsonException e)
        {
            throw new LineException($"this is no JSON (at character {e.BytePositionInLine + 1}); a line is one object, like {{\"main\":\"SelectAllObj\"}}");
        }
    }

    IEnumerable<Driver.Frame>? Send(string text, JsonElement line)
    {
        var command = CommandJson.Read(text, line);
        Heard.Clear();
        sentCommands = true;
        NativeBridge.RecvProtocal(command.ToByteArray());
        return null;
    }
}
