using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>
/// When the next frame comes: 60 a second while something goes on, else ten, so that next to no processor time is used.
/// With a window the clock follows real time; offscreen a frame counts 1/60 s, however long it took.
/// </summary>
public static unsafe class Pace
{
    const ulong AwakeNs = 100_000_000;
    const int LongestSleepMs = 100;

    static ulong stamp, due, awakeUntil;
    static long seenChange;

    /// <summary>While something happens; at rest there are ten.</summary>
    public static int FramesPerSecond { get; set; } = 60;

    static ulong FrameNs => 1_000_000_000 / (ulong)FramesPerSecond;

    /// <summary>How long the last frame took, its waiting not counted.</summary>
    public static double FrameMs { get; private set; }

    /// <summary>
    /// Waits until the next frame is due and runs it. Somebody who drives the program by script is in a
    /// <paramref name="hurry"/>: nothing sleeps then, and offscreen nothing waits at all.
    /// </summary>
    public static void Frame(bool hurry = false)
    {
        if (stamp == 0) stamp = due = SDL_GetTicksNS();
        if (!hurry && IsAtRest) Sleep();
        else if (!hurry || !Window.Offscreen) WaitUntilDue();

        var now = SDL_GetTicksNS();
        var seconds = Window.Offscreen ? 1 / 60.0 : (now - stamp) / 1e9;
        stamp = now;
        due = Math.Clamp(due + FrameNs, now, now + FrameNs);   // neither late nor hurried frames are made up for
        Loop.Step(seconds);
        FrameMs = (SDL_GetTicksNS() - now) / 1e6;

        if (Input.Events.Length > 0 || Changes.Latest != seenChange) awakeUntil = now + AwakeNs;
        seenChange = Changes.Latest;
    }

    static bool IsAtRest => SDL_GetTicksNS() >= awakeUntil && !Loop.Busy && !Input.Busy && !Drawing.RefinementPending;

    static void Sleep()
    {
        // True when an event ended the sleep; it stays in the queue for the frame.
        if (SDL_WaitEventTimeout(null, LongestSleepMs)) awakeUntil = SDL_GetTicksNS() + AwakeNs;
        due = SDL_GetTicksNS();
    }

    static void WaitUntilDue()
    {
        var now = SDL_GetTicksNS();
        if (now < due) SDL_DelayNS(due - now);
    }

    /// <summary>What the clock showed, or would have, when the window took an event.</summary>
    internal static double ClockAt(ulong stampNs) =>
        Window.Offscreen || stamp == 0 ? Clock.Now : Clock.Now + ((double)stampNs - stamp) / 1e9;
}
