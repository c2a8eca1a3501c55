using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>
/// Frame pacing: 60 frames a second while active and ten when idle, which uses almost no CPU time. With a window the clock follows real
/// time; offscreen every frame counts as 1/60 s.
/// </summary>
public static unsafe class Pace
{
    const ulong IdleDelayNs = 100_000_000;
    const ulong RestDelayNs = 3_000_000_000;
    const int MaxSleepMs = 100;

    static ulong frameStartNs;
    static ulong nextFrameNs;
    static ulong activeUntilNs;
    static long lastSeenChange;
    static bool hasRested;

    /// <summary>The target frame rate while the program is active.</summary>
    public static int FramesPerSecond { get; set; } = 60;

    static ulong FrameNs => 1_000_000_000 / (ulong)FramesPerSecond;

    /// <summary>Runs whenever nothing has happened for three seconds. For work that would be felt during a movement.</summary>
    public static Action? AtRest { get; set; }

    /// <summary>The duration of the last frame, excluding the wait before it.</summary>
    public static double FrameMs { get; private set; }

    /// <summary>
    /// Waits until the next frame is due and runs it. Scripts pass <paramref name="hurry"/>, which skips the idle sleep and, while
    /// nothing is shown, all waiting.
    /// </summary>
    public static void Frame(bool hurry = false)
    {
        if (frameStartNs == 0) frameStartNs = nextFrameNs = SDL_GetTicksNS();
        if (!hurry && IsIdle) Sleep();
        else if (!hurry || !Window.Offscreen && !Drawing.CapturesOnly) WaitUntilDue();

        var now = SDL_GetTicksNS();
        var seconds = Window.Offscreen ? 1 / 60.0 : (now - frameStartNs) / 1e9;
        frameStartNs = now;
        Clock.FrameStartNs = Window.Offscreen ? 0 : now;
        nextFrameNs = Math.Clamp(nextFrameNs + FrameNs, now, now + FrameNs);   // Late or early frames are not compensated for.
        Loop.Step(seconds);
        FrameMs = (SDL_GetTicksNS() - now) / 1e6;

        if (Input.Events.Length == 0 && Changes.Latest == lastSeenChange) return;
        activeUntilNs = now + IdleDelayNs;
        lastSeenChange = Changes.Latest;
        hasRested = false;
    }

    static bool IsIdle => SDL_GetTicksNS() >= activeUntilNs && !Loop.Busy && !Input.Busy && !Drawing.RefinementPending;

    static void Sleep()
    {
        // Returns true when an event ended the wait. The event stays in the queue.
        if (SDL_WaitEventTimeout(null, MaxSleepMs)) activeUntilNs = SDL_GetTicksNS() + IdleDelayNs;
        else if (!hasRested && SDL_GetTicksNS() >= activeUntilNs + RestDelayNs)
        {
            hasRested = true;
            AtRest?.Invoke();
        }
        nextFrameNs = SDL_GetTicksNS();
    }

    static void WaitUntilDue()
    {
        var now = SDL_GetTicksNS();
        if (now < nextFrameNs) SDL_DelayNS(nextFrameNs - now);
    }
}
