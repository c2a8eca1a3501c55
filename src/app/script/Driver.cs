using System.Numerics;
using System.Text.Json;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>
/// Implements the script lines that simulate a user, by sending the same input events as the window does.
/// Each is an iterator that runs between frames; every <c>yield</c> waits for one frame.
/// </summary>
sealed class Driver(Script script)
{
    const int FramesPerSegment = 10;
    const int MaxWaitFrames = 600;
    const int MaxFrames = 1_000_000;
    const int MaxWheelSteps = 100;

    static readonly string[] pointerOptions = ["button", "hold", "with"];

    /// <summary>One kind of script line. After a verb with <c>ClearsReplies</c>, "wait" ignores replies that arrived earlier.</summary>
    public sealed record Verb(
        string Name, string Example, Func<Driver, Line, IEnumerable<Frame>> Run, bool ClearsReplies = false, params string[] Options);

    public enum Frame { Next }

    public static readonly Verb[] Verbs =
    [
        new("frames", """{"frames":30}""", static (_, line) => Frames(line)),
        new("wait", """{"wait":"LoadTovixSceneFinished"}""", static (driver, line) => driver.Wait(line)),
        new("tap", """{"tap":[640,400]}""", static (driver, line) => driver.Tap(line), ClearsReplies: true, pointerOptions),
        new("drag", """{"drag":[[640,400],[800,400]]}""", static (driver, line) => driver.Drag(line), ClearsReplies: true, pointerOptions),
        new("wheel", """{"wheel":[640,400,3]}""", static (driver, line) => driver.Wheel(line), ClearsReplies: true, "with"),
        new("keys", """{"keys":"Ctrl+Z"}""", static (driver, line) => driver.Keys(line), ClearsReplies: true, "hold"),
        new("type", """{"type":"text"}""", static (driver, line) => driver.Type(line), ClearsReplies: true),
        new("size", """{"size":[1280,800]}""", static (_, line) => Size(line), ClearsReplies: true),
        new("choose", """{"choose":"picture.png"}""", static (driver, line) => driver.Choose(line)),
        new("page", """{"page":"Manga_1"}""", static (_, line) => Page(line), ClearsReplies: true),
        new("picture", """{"picture":"FILE.png"}""", static (_, line) => Pictures.Take(line.Text())),
        new("tree", """{"tree":"ui"} or {"tree":"scene"}""", static (driver, line) => driver.Tree(line)),
        new("stats", """{"stats":true}""", static (driver, line) => driver.Stats(line)),
    ];

    static IEnumerable<Frame> Frames(Line line)
    {
        for (var left = line.Integer(line.Value, 0, MaxFrames); left > 0; left--) yield return Frame.Next;
    }

    IEnumerable<Frame> Wait(Line line)
    {
        var name = line.Text();
        if (CommandJson.Methods.FindValueByName(name) == null) throw new LineException($"no command is named \"{name}\"");
        for (var frames = 0; !script.Replies.Remove(name); frames++)
        {
            if (frames == MaxWaitFrames) throw new LineException($"no {name} arrived within {MaxWaitFrames} frames");
            yield return Frame.Next;
        }
    }

    bool IsScripted => script.Presses == Sender.Script;

    void Send(InputEvent e) => Input.Send(e with { IsScripted = IsScripted });

    IEnumerable<Frame> Tap(Line line) => Stroke(line, [line.Point(line.Value)]);

    IEnumerable<Frame> Drag(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.Array || line.Value.GetArrayLength() < 2) throw line.Error();
        return Stroke(line, line.Value.EnumerateArray().Select(line.Point).ToArray());
    }

    IEnumerable<Frame> Stroke(Line line, Vector2[] points)
    {
        var button = line.Button;
        var hold = line.Hold;
        var with = line.With;
        Line.RequireInsideWindow(points[0]);
        Press(with);
        Send(new() { Kind = InputKind.Move, Position = points[0] });
        Send(new() { Kind = InputKind.Down, Position = points[0], Button = button });
        yield return Frame.Next;
        for (var i = 1; i < points.Length; i++)
            for (var step = 1; step <= FramesPerSegment; step++)
            {
                var at = Vector2.Lerp(points[i - 1], points[i], step / (float)FramesPerSegment);
                Send(new() { Kind = InputKind.Move, Position = at });
                yield return Frame.Next;
            }
        for (var end = Clock.Now + hold; Clock.Now < end;) yield return Frame.Next;
        Send(new() { Kind = InputKind.Up, Position = points[^1], Button = button });
        Release(with);
        yield return Frame.Next;
    }

    IEnumerable<Frame> Wheel(Line line)
    {
        var numbers = line.Numbers(line.Value, 3);
        var with = line.With;
        var at = Line.RequireInsideWindow(new(numbers[0], numbers[1]));
        if (Math.Abs(numbers[2]) > MaxWheelSteps) throw new LineException($"\"wheel\" takes at most {MaxWheelSteps} steps");
        Press(with);
        Send(new() { Kind = InputKind.Move, Position = at });
        Send(new() { Kind = InputKind.Wheel, Position = at, Wheel = new(0, numbers[2]) });
        do yield return Frame.Next;
        while (Input.IsScrolling);
        Release(with);
        if (with.Length > 0) yield return Frame.Next;
    }

    IEnumerable<Frame> Keys(Line line)
    {
        var keys = KeyNames.Read(line.Text());
        var hold = line.Hold;
        Press(keys);
        yield return Frame.Next;
        for (var end = Clock.Now + hold; Clock.Now < end;) yield return Frame.Next;
        Release(keys);
        yield return Frame.Next;
    }

    void Press(Key[] keys)
    {
        foreach (var key in keys) Send(new() { Kind = InputKind.KeyDown, Key = key });
    }

    void Release(Key[] keys)
    {
        foreach (var key in keys.Reverse()) Send(new() { Kind = InputKind.KeyUp, Key = key });
    }

    IEnumerable<Frame> Type(Line line)
    {
        foreach (var rune in line.Text().EnumerateRunes())
        {
            Key[] keys = rune.IsBmp && KeyNames.For((char)rune.Value) is not Key.None and var key ? [key] : [];
            Press(keys);
            Send(new() { Kind = InputKind.Text, Text = rune.ToString() });
            Release(keys);
        }
        yield return Frame.Next;
    }

    static IEnumerable<Frame> Size(Line line)
    {
        if (line.Numbers(line.Value, 2).Length != 2) throw line.Error();
        var wanted = new Vector2(line.Integer(line.Value[0], 64, 16384), line.Integer(line.Value[1], 64, 16384));
        Screen.Resize((int)wanted.X, (int)wanted.Y);
        yield return Frame.Next;
        if (Screen.Size != wanted)
            throw new LineException($"the window could not be resized; it is {Screen.Size.X} x {Screen.Size.Y}");
    }

    // There is no file dialog offscreen, so the script supplies its result in advance.
    IEnumerable<Frame> Choose(Line line)
    {
        Dialogs.Answer(line.Value.ValueKind == JsonValueKind.Null ? null : line.Text(), IsScripted);
        return [];
    }

    static IEnumerable<Frame> Page(Line line)
    {
        var harness = Tovix3TestCom.Get ?? throw new LineException("sample pages are opened by the built-in host; use --script");
        for (var frames = 0; !harness.isDataLoaded && frames < MaxWaitFrames; frames++) yield return Frame.Next;
        var samples = Enum.GetValues<OpenPainting.Types.PaintingType>()
            .SelectMany(type => harness.Get2DTestFileList(type).Select(key => (Type: type, Key: key)))
            .ToDictionary(static sample => $"{sample.Type}_{sample.Key}");
        if (!samples.TryGetValue(line.Text(), out var chosen))
            throw new LineException($"the sample pages are {string.Join(", ", samples.Keys)}");
        var opening = harness.Start(harness.ShowSamplePage(chosen.Type, chosen.Key));
        do yield return Frame.Next;
        while (!opening.Ended);
    }

    IEnumerable<Frame> Tree(Line line)
    {
        script.Answer(line.Text() switch
        {
            "scene" => Trees.Scene(),
            "ui" => Trees.Interface(),
            _ => throw line.Error(),
        });
        return [];
    }

    IEnumerable<Frame> Stats(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.True) throw line.Error();
        script.Answer(Trees.Stats());
        return [];
    }
}
