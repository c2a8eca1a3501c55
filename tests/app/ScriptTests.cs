/*
 * Sends script lines to the in-process program and checks the JSON replies, the touches that
 * components see and the picture files. Most tests use Do, which enters the stage, runs the lines
 * through TestHost and hands back the replies. The script and its program are shared with other
 * tests, so checks compare differences or patterns, not absolute frame or line numbers.
 */
using System.Text.Json;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.App.Tests;

public class ScriptTests
{
    static ScriptTests() => Stage.KeepsPersistent = true;

    /// <summary>
    /// Enters Stage.Run itself; a test that already runs on the stage calls TestHost.Do directly.
    /// </summary>
    static string[] Do(params string[] lines)
    {
        string[] answers = [];
        Stage.Run(() => answers = TestHost.Do(lines));
        return answers;
    }

    [Theory]
    [InlineData("garbage", "invalid JSON")]
    [InlineData("{\"frames\":1", "invalid JSON")]
    [InlineData("[1]", "one JSON object")]
    [InlineData("{}", "is empty")]
    [InlineData("{\"fames\":3}", "\"fames\" is not an action")]
    [InlineData("{\"frames\":-1}", "written like {\"frames\":30}")]
    [InlineData("{\"frames\":1.5}", "written like")]
    [InlineData("{\"frames\":1,\"size\":[100,100]}", "two actions")]
    [InlineData("{\"tap\":[5,5],\"colour\":1}", "has no option \"colour\"")]
    [InlineData("{\"tap\":[5]}", "written like")]
    [InlineData("{\"tap\":[5000,5]}", "outside the window")]
    [InlineData("{\"tap\":[5,5],\"button\":\"up\"}", "\"left\", \"right\" or \"middle\"")]
    [InlineData("{\"tap\":[5,5],\"hold\":-1}", "seconds")]
    [InlineData("{\"drag\":[[5,5]]}", "written like")]
    [InlineData("{\"keys\":\"Foo\"}", "no key is named \"Foo\"")]
    [InlineData("{\"wait\":\"Foo\"}", "no command is named \"Foo\"")]
    [InlineData("{\"wait\":\"OpenComplete\"}", "within 600 frames")]
    [InlineData("{\"size\":[1,1]}", "written like")]
    [InlineData("{\"picture\":\"a.gif\"}", ".png")]
    [InlineData("{\"picture\":\"/dev/null/a.png\"}", "could not be written")]
    [InlineData("{\"page\":\"Manga_9\"}", "the sample pages are Normal_1, Normal_2, Manga_1")]
    [InlineData("{\"tree\":\"family\"}", "written like")]
    [InlineData("{\"main\":\"Foo\"}", "no command is named \"Foo\"")]
    [InlineData("{\"main\":1e400}", "out of range")]
    [InlineData("{\"wheel\":[5,5,1e30]}", "at most 100 steps")]
    [InlineData("{\"type\":\"\\ud800\"}", "not valid Unicode")]
    [InlineData("{\"main\":\"SelectObject\",\"more\":1}", "Unknown field: more")]
    [InlineData("{\"main\":\"SelectObject\",\"details\":{\"object\":1}}", "has no type")]
    [InlineData("{\"main\":\"SelectObject\",\"details\":{\"@type\":\"type.googleapis.com/tovix3.Foo\"}}",
        "no message is named")]
    [InlineData("{\"main\":\"SelectObject\",\"details\":{\"@type\":\"type.googleapis.com/tovix3.SelectObject\",\"objet\":1}}",
        "Unknown field: objet")]
    [InlineData("{\"main\":\"SelectObject\",\"details\":{\"@type\":\"type.googleapis.com/tovix3.SelectObject\",\"object\":\"x\"}}", "")]
    public void A_bad_line_gets_one_clear_error_and_the_next_still_runs(string line, string reason)
    {
        // This case also writes to the error log, which has to be announced before it happens.
        if (line.Contains("/dev/null")) LoggedErrors.Expect("could not be written");
        // The stats line proves that the script goes on after the error. Messages of the program
        // itself start with "main" and may come at any time, so they are removed before counting.
        var answers = Do(line, """{"stats":true}""").Where(a => !a.StartsWith("{\"main\"")).ToArray();
        Assert.Equal(2, answers.Length);
        var error = JsonDocument.Parse(answers[0]).RootElement.GetProperty("error").GetString()!;
        // Any number is accepted, because it depends on how many lines earlier tests have sent.
        Assert.Matches("^line [0-9]+: ", error);
        Assert.Contains(reason, error);
        Assert.DoesNotContain('\n', error);
        Assert.StartsWith("{\"stats\":{", answers[1]);
    }

    [Fact]
    public void The_frames_line_runs_exactly_that_many_frames()
    {
        // From frame 100 the second reading must be 107: neither the blank line nor the stats
        // lines may cost a frame.
        var numbers = Do("""{"stats":true}""", """{"frames":7}""", "", """{"stats":true}""")
            .Where(a => a.StartsWith("{\"stats\""))
            .Select(a => JsonDocument.Parse(a).RootElement.GetProperty("stats").GetProperty("frame").GetInt64())
            .ToArray();
        Assert.Equal(7, numbers[1] - numbers[0]);
    }

    [Fact]
    public void Pointer_lines_produce_the_same_touches_as_a_mouse() => Stage.Run(() =>
    {
        TestHost.Do("""{"frames":30}""");
        var recorder = new SceneObject("Watcher") { Persistent = true }.Add<TouchRecorder>();
        // The 30 frames between drag and wheel keep the two gestures apart.
        TestHost.Do("""{"drag":[[10,20],[110,20],[110,70]],"with":"Shift"}""", """{"frames":30}""", """{"wheel":[160,100,-1]}""");
        // Removed at once, since the program lives on for other tests.
        recorder.Object.DestroyNow();
        var drag = recorder.Touches.TakeWhile(t => t.Phase != TouchPhase.Ended).ToList();
        Assert.Equal(TouchPhase.Began, drag[0].Phase);
        // The path of 100 + 50 pixels arrives as 20 moves, and the last touch before the end lies
        // on its final point.
        Assert.Equal(20, drag.Count(t => t.Phase == TouchPhase.Moved));
        Assert.Equal(new(110, 70), drag[^1].Position);
        Assert.True(recorder.ShiftWasHeld);
        // The wheel simulates a pinch, whose left finger moves inward.
        Assert.Equal(-20, recorder.Touches.Skip(drag.Count + 1).Sum(t => -t.Delta.X), 1e-2);
    });

    /// <summary>
    /// Notes the first touch of each frame that has one. For the simulated pinch this is the left
    /// finger, whose movement the test sums up.
    /// </summary>
    sealed class TouchRecorder : Component, IUpdate
    {
        public readonly List<Touch> Touches = [];
        public bool ShiftWasHeld;

        void IUpdate.Update(in Frame frame)
        {
            if (Input.Touches.Length == 0) return;
            Touches.Add(Input.Touches[0]);
            // Stays true once Shift was held in any frame with a touch.
            ShiftWasHeld |= Input.Held(Key.LeftShift);
        }
    }

    [Fact]
    public void A_picture_shows_the_window_in_its_current_size()
    {
        var path = Path.Combine(Paths.Data, "picture.png");
        // The window changes size right after the picture line, so 200 by 150 in the file shows
        // that the picture was finished before the next line ran. The serializer escapes the path,
        // which may contain backslashes.
        Do("""{"size":[200,150]}""", JsonSerializer.Serialize(new { picture = path }), """{"size":[320,200]}""");
        var picture = Pixels.Decode(File.ReadAllBytes(path))!;
        Assert.Equal((200, 150), (picture.Width, picture.Height));
    }
}
