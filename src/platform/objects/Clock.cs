namespace Tovix.Platform;

/// <summary>The program's time. It is monotonic and constant within a frame.</summary>
public static class Clock
{
    /// <summary>Seconds since the start.</summary>
    public static double Now => Ticks / 1e7;

    /// <summary>The same time in units of 100 ns.</summary>
    public static long Ticks { get; private set; }

    /// <summary>The time since the last frame, for animation. It is limited to 0.1 s, so that a stall does not cause a jump.</summary>
    public static float FrameSeconds { get; private set; }

    /// <summary>The sum of all <see cref="FrameSeconds"/>. What has to be seen runs on it, because a stall shows nothing.</summary>
    public static double AnimationSeconds { get; private set; }

    /// <summary>
    /// When the frame began, on the clock of the window's events; 0 if frames do not follow real time.
    /// </summary>
    internal static ulong FrameStartNs { private get; set; }

    /// <summary>Converts the timestamp of a window event.</summary>
    internal static double At(ulong timestampNs) => FrameStartNs == 0 ? Now : Now + ((double)timestampNs - FrameStartNs) / 1e9;

    internal static void Advance(double seconds)
    {
        Ticks += (long)Math.Round(Math.Max(0, seconds) * 1e7);
        FrameSeconds = (float)Math.Min(seconds, 0.1);
        AnimationSeconds += FrameSeconds;
    }
}
