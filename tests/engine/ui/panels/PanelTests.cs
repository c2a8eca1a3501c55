/*
 * Checks two pieces of screen logic without the menus: the order and duration of feedback
 * messages, and the fitting of a page into the window. Time is simulated by running frames, at 60
 * to the second.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PanelTests : EngineTest
{
    [Fact]
    public void Feedback_shows_one_message_at_a_time_by_importance() => Run(() =>
    {
        var strip = ((RectNode)Canvas.Make("strip").Transform).New("bar");
        CommandFeedBack.AddTo(strip);
        string Shown() => strip.Object.Below<Label>()?.Text ?? "";
        // Each step waits, optionally posts a message, and names the text that must then be shown.
        (double WaitSeconds, EventKey<string>? Key, string? Text, string Shown)[] steps =
        [
            (0, null, null, ""),
            (0, UIEvent.NORMAL_COMMAND, "a", "a"),
            (0.5, UIEvent.NORMAL_COMMAND, "b", "a"),
            (0.5, UIEvent.IMPORTEN_COMMAND, "c", "a"),
            (3, null, null, "c"),
            (3, null, null, "b"),
            (0.5, UIEvent.IMMEDIATE_COMMAND, "d", "d"),
            (0.5, UIEvent.IMMEDIATE_COMMAND, "e", "e"),
            (2.5, null, null, "e"),
            (1, null, null, ""),
        ];
        // While a is shown, b and then c are queued, and c comes first because it is important.
        // The immediate d and e replace the current text at once, and e is gone between 2.5 and
        // 3.5 seconds later.
        foreach (var (waitSeconds, key, text, shown) in steps)
        {
            Frames((int)(waitSeconds * 60));
            if (key != null) EventManager.Post(key, text!);
            Frames(2);
            Assert.Equal(shown, Shown());
        }
        // Five important messages are queued ahead of the normal one, which must be dropped. The
        // 20 seconds watched outlast five messages of about 3 seconds each.
        foreach (var text in "12345") EventManager.Post(UIEvent.IMPORTEN_COMMAND, $"{text}");
        EventManager.Post(UIEvent.NORMAL_COMMAND, "too late");
        for (var i = 0; i < 20 * 60; i++)
        {
            Frames();
            Assert.NotEqual("too late", Shown());
        }
    });

    [Theory]
    [InlineData(1000, 1000)]
    [InlineData(4000, 100)]
    [InlineData(100, 4000)]
    public void A_page_is_scaled_to_fit_and_centered_in_the_window(int w, int h) => Run(() =>
    {
        var page = Tovix3TestCom.ResizePagesizeLandscape(w, h);
        var screen = Screen.Size;
        // The tolerance is one percent of the ratio: 0.4 for 4000 by 100, whose ratio is 40.
        Assert.Equal((float)w / h, page.Size.X / page.Size.Y, 0.01f * w / h);
        // The larger quotient must be 1, so the page reaches 91% of the width or 82% of the height
        // and exceeds neither.
        Assert.Equal(1, Math.Max(page.Size.X / (0.91f * screen.X), page.Size.Y / (0.82f * screen.Y)), 1e-4f);
        Assert.True(Vector2.Distance(screen / 2, page.Center) < 0.01f);
    });
}
