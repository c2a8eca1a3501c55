using System.Numerics;
using System.Text.Json;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>
/// The lines that drive the program as a person would, through the same events. Each runs between frames:
/// a <c>yield</c> lets one frame pass.
/// </summary>
sealed class Driver(Script script)
{
    const int FramesPerStretch = 10, LongestWaitFrames = 600, MostFrames = 1_000_000, MostNotches = 100;

    static readonly string[] pointer = ["button", "hold", "with"];

    /// <summary><c>Acts</c>: answers that came before it are no answers to it.</summary>
    public sealed record Verb(string Name, string Example, Func<Driver, Line, IEnumerable<Frame>> Do, bool Acts = false, params string[] Options);
    public enum Frame { Passes }

    public static readonly Verb[] Verbs =
    [
        new("frames", """{"frames":30}""", static (_, line) => Frames(line)),
        new("wait", """{"wait":"LoadTovixSceneFinished"}""", static (driver, line) => driver.Wait(line)),
        new("tap", """{"tap":[640,400]}""", static (_, line) => Stroke(line, [line.Point(line.Value)]), Acts: true, pointer),
        new("drag", """{"drag":[[640,400],[800,400]]}""", static (_, line) => Drag(line), Acts: true, pointer),
        new("wheel", """{"wheel":[640,400,3]}""", static (_, line) => Wheel(line), Acts: true, "with"),
        new("keys", """{"keys":"Ctrl+Z"}""", static (_, line) => Keys(line), Acts: true, "hold"),
        new("type", """{"type":"text"}""", static (_, line) => Type(line), Acts: true),
        new("size", """{"size":[1280,800]}""", static (_, line) => Size(line), Acts: true),
        new("choose", """{"choose":"picture.png"}""", static (_, line) => Choose(line)),
        new("picture", """{"picture":"FILE.png"}""", static (_, line) => Pictures.Take(line.Text())),
        new("tree", """{"tree":"ui"} or {"tree":"scene"}""", static (driver, line) => driver.Tree(line)),
        new("stats", """{"stats":true}""", static (driver, line) => driver.Stats(line)),
    ];

    static IEnumerable<Frame> Frames(Line line)
    {
        for (var left = line.Whole(line.Value, 0, MostFrames); left > 0; left--) yield return Frame.Passes;
    }

    IEnumerable<Frame> Wait(Line line)
    {
        var name = line.Text();
        if (CommandJson.Methods.FindValueByName(name) == null) throw new LineException($"no command is named \"{name}\"");
        for (var frames = 0; !script.Heard.Remove(name); frames++)
        {
            if (frames == LongestWaitFrames) throw new LineException($"no {name} came within {LongestWaitFrames} frames");
            yield return Frame.Passes;
        }
    }

    static IEnumerable<Frame> Drag(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.Array || line.Value.GetArrayLength() < 2) throw line.Wrong();
        return Stroke(line, line.Value.EnumerateArray().Select(line.Point).ToArray());
    }

    static IEnumerable<Frame> Stroke(Line line, Vector2[] points)
    {
        var (button, hold, with) = (line.Button, line.Hold, line.With);
        Line.Inside(points[0]);
        Press(with);
        Input.Send(new() { Kind = InputKind.Move, Position = points[0] });
        Input.Send(new() { Kind = InputKind.Down, Position = points[0], Button = button });
        yield return Frame.Passes;
        for (var i = 1; i < points.Length; i++)
            for (var step = 1; step <= FramesPerStretch; step++)
            {
                var at = Vector2.Lerp(points[i - 1], points[i], step / (float)FramesPerStretch);
                Input.Send(new() { Kind = InputKind.Move, Position = at });
                yield return Frame.Passes;
            }
        for (var end = Clock.Now + hold; Clock.Now < end;) yield return Frame.Passes;
        Input.Send(new() { Kind = InputKind.Up, Position = points[^1], Button = button });
        Release(with);
        yield return Frame.Passes;
    }

    static IEnumerable<Frame> Wheel(Line line)
    {
        var numbers = line.Numbers(line.Value, 3);
        var with = line.With;
        var at = Line.Inside(new(numbers[0], numbers[1]));
        if (Math.Abs(numbers[2]) > MostNotches) throw new LineException($"nobody turns a wheel by more than {MostNotches} steps at once");
        Press(with);
        Input.Send(new() { Kind = InputKind.Move, Position = at });
        Input.Send(new() { Kind = InputKind.Wheel, Position = at, Wheel = new(0, numbers[2]) });
        do yield return Frame.Passes;
        while (Input.IsScrolling);
        Release(with);
        if (with.Length > 0) yield return Frame.Passes;
    }

    static IEnumerable<Frame> Keys(Line line)
    {
        var (keys, hold) = (KeyNames.Read(line.Text()), line.Hold);
        Press(keys);
        yield return Frame.Passes;
        for (var end = Clock.Now + hold; Clock.Now < end;) yield return Frame.Passes;
        Release(keys);
        yield return Frame.Passes;
    }

    static void Press(Key[] keys)
    {
        foreach (var key in keys) Input.Send(new() { Kind = InputKind.KeyDown, Key = key });
    }

    static void Release(Key[] keys)
    {
        foreach (var key in keys.Reverse()) Input.Send(new() { Kind = InputKind.KeyUp, Key = key });
    }

    static IEnumerable<Frame> Type(Line line)
    {
        foreach (var rune in line.Text().EnumerateRunes())
        {
            Key[] keys = rune.IsBmp && KeyNames.For((char)rune.Value) is not Key.None and var key ? [key] : [];
            Press(keys);
            Input.Send(new() { Kind = InputKind.Text, Text = rune.ToString() });
            Release(keys);
        }
        yield return Frame.Passes;
    }

    static IEnumerable<Frame> Size(Line line)
    {
        if (line.Numbers(line.Value, 2).Length != 2) throw line.Wrong();
        var wanted = new Vector2(line.Whole(line.Value[0], 64, 16384), line.Whole(line.Value[1], 64, 16384));
        Screen.Resize((int)wanted.X, (int)wanted.Y);
        yield return Frame.Passes;
        if (Screen.Size != wanted) throw new LineException($"the window could not take that size; it is {Screen.Size.X} x {Screen.Size.Y} now");
    }

    // Offscreen nobody answers the system's window for choosing a file: the answer is laid ready before.
    static IEnumerable<Frame> Choose(Line line)
    {
        Dialogs.Answer(line.Value.ValueKind == JsonValueKind.Null ? null : line.Text());
        return [];
    }

    IEnumerable<Frame> Tree(Line line)
    {
        script.Answer(line.Text() switch
        {
            "scene" => Trees.Scene(),
            "ui" => Trees.Interface(),
            _ => throw line.Wrong(),
        });
        return [];
    }

    IEnumerable<Frame> Stats(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.True) throw line.Wrong();
        script.Answer(Trees.Stats());
        return [];
    }
}
