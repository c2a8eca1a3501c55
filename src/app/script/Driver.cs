/*
 * Looks up script lines in a table of verbs, each of which pairs a name with the method that
 * carries it out. Such a method reads its arguments from the line, sends input or calls the
 * platform, and awaits script.NextFrame wherever the program has to react before it goes on.
 * Arguments that it cannot use end the line with an exception. Pointer, wheel and key lines share
 * Send, Press and Release, while tap and drag are both a Stroke. Apart from the table nothing is
 * kept here between lines: replies, answers and the sender of the presses belong to the script.
 */
using System.Numerics;
using System.Text.Json;
using System.Text.Json.Nodes;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>
/// Implements the script lines that simulate a user, by sending the same input events as the window does. They run between frames.
/// </summary>
sealed class Driver(Script script)
{
    /// <summary>
    /// Every leg of a drag takes this many frames whatever its length, so a longer leg moves
    /// faster.
    /// </summary>
    const int FramesPerSegment = 10;
    const int MaxWaitFrames = 600;
    const int MaxFrames = 1_000_000;
    const int MaxWheelSteps = 100;

    static readonly string[] pointerOptions = ["button", "hold", "with"];

    /// <summary>One kind of script line. After a verb with <c>ClearsReplies</c>, "wait" ignores replies that arrived earlier.</summary>
    public sealed record Verb(
        string Name, string Example, Func<Line, Task> Run, bool ClearsReplies = false, params string[] Options);

    /// <summary>
    /// Built on first use and then kept, because an initializer could not refer to the instance
    /// methods.
    /// </summary>
    public Verb[] Verbs => field ??=
    [
        new("frames", """{"frames":30}""", Frames),
        new("wait", """{"wait":"LoadTovixSceneFinished"}""", Wait),
        new("tap", """{"tap":[640,400]}""", Tap, ClearsReplies: true, pointerOptions),
        new("drag", """{"drag":[[640,400],[800,400]]}""", Drag, ClearsReplies: true, pointerOptions),
        new("wheel", """{"wheel":[640,400,3]}""", Wheel, ClearsReplies: true, "with"),
        new("keys", """{"keys":"Ctrl+Z"}""", Keys, ClearsReplies: true, "hold"),
        new("type", """{"type":"text"}""", Type, ClearsReplies: true),
        new("size", """{"size":[1280,800]}""", Size, ClearsReplies: true),
        new("choose", """{"choose":"picture.png"}""", Choose),
        new("page", """{"page":"Manga_1"}""", Page, ClearsReplies: true),
        new("picture", """{"picture":"FILE.png"}""", Picture),
        new("tree", """{"tree":"ui"} or {"tree":"scene"}""", Tree),
        new("stats", """{"stats":true}""", Stats),
    ];

    async Task Frames(Line line)
    {
        // The count is read once; 0 awaits nothing, so the next line can follow within the same
        // frame.
        for (var left = line.Integer(line.Value, 0, MaxFrames); left > 0; left--) await script.NextFrame();
    }

    async Task Wait(Line line)
    {
        var name = line.Text();
        // A misspelt name fails at once here, instead of after all the frames of the wait.
        if (CommandJson.Methods.FindValueByName(name) == null) throw new LineException($"no command is named \"{name}\"");
        // Remove takes the reply out, and one that is already there ends the wait without a frame.
        // Since it is tried before the limit is checked, a reply that comes in the last of the 600
        // frames still counts.
        for (var frames = 0; !script.Replies.Remove(name); frames++)
        {
            if (frames == MaxWaitFrames) throw new LineException($"no {name} arrived within {MaxWaitFrames} frames");
            await script.NextFrame();
        }
    }

    /// <summary>
    /// Asked anew for each event, so it follows the script's present setting.
    /// </summary>
    bool IsScripted => script.Presses == Sender.Script;

    void Send(InputEvent e) => Input.Send(e with { IsScripted = IsScripted });

    Task Tap(Line line) => Stroke(line, [line.Point(line.Value)]);

    Task Drag(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.Array || line.Value.GetArrayLength() < 2) throw line.Error();
        return Stroke(line, line.Value.EnumerateArray().Select(line.Point).ToArray());
    }

    async Task Stroke(Line line, Vector2[] points)
    {
        // The options and the start are checked before the first event, so a line that fails here
        // leaves no key or button down. Of the points, only the first has to pass this window
        // check.
        var button = line.Button;
        var hold = line.Hold;
        var with = line.With;
        Line.RequireInsideWindow(points[0]);
        Press(with);
        Send(new() { Kind = InputKind.Move, Position = points[0] });
        Send(new() { Kind = InputKind.Down, Position = points[0], Button = button });
        await script.NextFrame();
        // A tap has one point and skips this loop. From x = 640 to 800 the pointer moves 16 per
        // frame, and step 10 lands exactly on the end point, which is where the next leg starts.
        for (var i = 1; i < points.Length; i++)
            for (var step = 1; step <= FramesPerSegment; step++)
            {
                var at = Vector2.Lerp(points[i - 1], points[i], step / (float)FramesPerSegment);
                Send(new() { Kind = InputKind.Move, Position = at });
                await script.NextFrame();
            }
        // Holding is measured in seconds, not frames; 0 adds no frame.
        for (var end = Clock.Now + hold; Clock.Now < end;) await script.NextFrame();
        // The button goes up before the keys, so that modifiers still apply to the end of the
        // stroke.
        Send(new() { Kind = InputKind.Up, Position = points[^1], Button = button });
        Release(with);
        await script.NextFrame();
    }

    async Task Wheel(Line line)
    {
        var numbers = line.Numbers(line.Value, 3);
        var with = line.With;
        var at = Line.RequireInsideWindow(new(numbers[0], numbers[1]));
        // The limit applies to both directions.
        if (Math.Abs(numbers[2]) > MaxWheelSteps) throw new LineException($"\"wheel\" takes at most {MaxWheelSteps} steps");
        Press(with);
        Send(new() { Kind = InputKind.Move, Position = at });
        Send(new() { Kind = InputKind.Wheel, Position = at, Wheel = new(0, numbers[2]) });
        // One frame has to pass before IsScrolling can reflect the event. The keys stay down until
        // the scrolling has come to rest.
        do await script.NextFrame();
        while (Input.IsScrolling);
        Release(with);
        if (with.Length > 0) await script.NextFrame();
    }

    async Task Keys(Line line)
    {
        var keys = KeyNames.Read(line.Text());
        var hold = line.Hold;
        Press(keys);
        // Even without "hold" the keys are down for one frame before they are released.
        await script.NextFrame();
        for (var end = Clock.Now + hold; Clock.Now < end;) await script.NextFrame();
        Release(keys);
        await script.NextFrame();
    }

    void Press(Key[] keys)
    {
        foreach (var key in keys) Send(new() { Kind = InputKind.KeyDown, Key = key });
    }

    void Release(Key[] keys)
    {
        // Last pressed, first released: after Ctrl and Z, Z goes up while Ctrl is still down.
        foreach (var key in keys.Reverse()) Send(new() { Kind = InputKind.KeyUp, Key = key });
    }

    async Task Type(Line line)
    {
        // Runes keep surrogate pairs together, so a character beyond 16 bits arrives as one text
        // event. The whole text is sent before a single frame.
        foreach (var rune in line.Text().EnumerateRunes())
        {
            // Only a rune that fits into a char can be looked up; the cast would turn U+1F600 into
            // U+F600. Characters without a key send their text alone.
            Key[] keys = rune.IsBmp && KeyNames.For((char)rune.Value) is not Key.None and var key ? [key] : [];
            Press(keys);
            Send(new() { Kind = InputKind.Text, Text = rune.ToString() });
            Release(keys);
        }
        await script.NextFrame();
    }

    async Task Size(Line line)
    {
        if (line.Numbers(line.Value, 2).Length != 2) throw line.Error();
        var wanted = new Vector2(line.Integer(line.Value[0], 64, 16384), line.Integer(line.Value[1], 64, 16384));
        Screen.Resize((int)wanted.X, (int)wanted.Y);
        await script.NextFrame();
        // The outcome is read after a frame, as the system may refuse a size or grant another.
        if (Screen.Size != wanted)
            throw new LineException($"the window could not be resized; it is {Screen.Size.X} x {Screen.Size.Y}");
    }

    // There is no file dialog offscreen, so the script supplies its result in advance.
    Task Choose(Line line)
    {
        // A JSON null is passed on as null, not as text.
        Dialogs.Answer(line.Value.ValueKind == JsonValueKind.Null ? null : line.Text(), IsScripted);
        return Task.CompletedTask;
    }

    async Task Page(Line line)
    {
        var harness = Tovix3TestCom.Get ?? throw new LineException("sample pages are opened by the built-in host; use --script");
        // Unlike "wait", running out of frames is no error here; the lookup below then decides
        // with the samples that are known.
        for (var frames = 0; !harness.isDataLoaded && frames < MaxWaitFrames; frames++) await script.NextFrame();
        var samples = Enum.GetValues<OpenPainting.Types.PaintingType>()
            .SelectMany(type => harness.Get2DTestFileList(type).Select(key => (Type: type, Key: key)))
            .ToDictionary(static sample => $"{sample.Type}_{sample.Key}");
        if (!samples.TryGetValue(line.Text(), out var chosen))
            throw new LineException($"the sample pages are {string.Join(", ", samples.Keys)}");
        var opening = harness.Start(harness.ShowSamplePage(chosen.Type, chosen.Key));
        // Returns only when the page has finished opening, so the next line can already work on
        // it.
        do await script.NextFrame();
        while (!opening.Ended);
    }

    /// <summary>Saves the whole window as a PNG file, rendered at full quality.</summary>
    async Task Picture(Line line)
    {
        var path = line.Text();
        if (!path.EndsWith(".png", StringComparison.OrdinalIgnoreCase))
            throw new LineException($"{path}: pictures are PNG files and end in .png");
        // Set by the local iterator below; still null if that ended without reading the window.
        Pixels? picture = null;
        var photographer = new SceneObject("Photographer") { Persistent = true };
        var taken = photographer.Transform.Start(TakePicture());
        while (!taken.Ended) await script.NextFrame();
        // Comes before the checks that throw, so that a failed picture leaves no helper object in
        // the scene.
        photographer.DestroyNow();
        if (picture == null) throw new LineException("the picture could not be taken; see the log");
        if (!Files.Write(Path.GetFullPath(path), picture.ToPng())) throw new LineException($"{path} could not be written");

        IEnumerator<Wait> TakePicture()
        {
            // Qualified because a bare Wait would mean the method of this class.
            yield return Platform.Wait.Picture;
            picture = Drawing.ReadWindow();
        }
    }

    Task Tree(Line line)
    {
        // An unknown name throws before Answer is called, so the script gets no partial reply.
        script.Answer(line.Text() switch
        {
            "scene" => new { tree = ObjectTree.Read() },
            "ui" => new { tree = UiTree.Read() },
            _ => throw line.Error(),
        });
        return Task.CompletedTask;
    }

    Task Stats(Line line)
    {
        if (line.Value.ValueKind != JsonValueKind.True) throw line.Error();
        script.Answer(ReadStats());
        return Task.CompletedTask;
    }

    // Not an anonymous type: the first one takes 5 ms to serialize, and this is the first answer of a host that measures the start.
    static JsonObject ReadStats() => new()
    {
        ["stats"] = new JsonObject
        {
            ["frame"] = Loop.Frame,
            ["seconds"] = Math.Round(Clock.Now, 4),
            ["firstPictureMs"] = Host.FirstPictureMs,
            ["frameMs"] = Math.Round(Pace.FrameMs, 3),
            ["objects"] = Scenes.Roots.Sum(static r => Count(r.Transform)),
            ["managedMb"] = Math.Round(GC.GetTotalMemory(false) / 1048576.0, 1),
            ["memoryMb"] = Math.Round(Environment.WorkingSet / 1048576.0, 1),
            ["stages"] = new JsonObject(Stages.All.Select(static s => KeyValuePair.Create(s.Key, (JsonNode?)new JsonObject
            {
                ["runs"] = s.Value.Runs,
                ["ms"] = Math.Round(s.Value.Milliseconds, 3),
            }))),
        },
    };

    /// <summary>
    /// Counts the node itself and all its descendants: a root with two childless children gives 3.
    /// </summary>
    static int Count(Transform t) => 1 + t.Children.Sum(Count);
}
