using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>The running program with whoever owns it: itself, lines from outside, or both. It runs the frames.</summary>
sealed class Session(LocalHost? owner, Script? script) : IHost
{
    const int MostLastFrames = 600;

    /// <summary>From the start of the process until a scene was first seen; 0 before.</summary>
    public static int FirstPictureMs { get; private set; }

    bool stands;
    int lastFrames;

    /// <summary>Scripts have to wait until there is something that can hear them.</summary>
    bool IsReady => owner?.Ready ?? stands;

    /// <summary>The window was closed, or all lines are done and their work with them.</summary>
    public bool Ended { get; private set; }

    void IHost.Receive(byte[] bytes)
    {
        var command = Command.Parser.ParseFrom(bytes);
        stands |= command.Main == Command.Types.Method.InitComplete;
        owner?.Receive(command);
        script?.Receive(command);
    }

    public void Frame()
    {
        owner?.Go();
        if (IsReady) script?.Go();
        if (IsReady && script is { Ended: true } && (!Loop.Busy || ++lastFrames > MostLastFrames) || Window.CloseWanted)
        {
            Ended = true;
            return;
        }
        Pace.Frame(hurry: !IsReady || script is { Idle: false });
        if (FirstPictureMs == 0 && Stages.Runs("scene") > 0)
            FirstPictureMs = (int)(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds;
    }
}
