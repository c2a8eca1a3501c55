using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>Runs the frames and routes the engine's messages to the local host, the script, or both.</summary>
sealed class Session(LocalHost? localHost, Script? script, bool hasEngine = true) : IHost
{
    const int MaxShutdownFrames = 600;

    /// <summary>Time from process start until the scene was first rendered; 0 until then.</summary>
    public static int FirstPictureMs { get; private set; }

    bool engineInitialized;
    int shutdownFrames;

    /// <summary>Script lines are held back until the engine can handle them.</summary>
    bool IsReady => localHost?.Ready ?? (engineInitialized || !hasEngine);

    /// <summary>The window was closed, or the script has ended and the work that it started is finished.</summary>
    public bool Ended { get; private set; }

    void IHost.Receive(byte[] bytes)
    {
        var command = Command.Parser.ParseFrom(bytes);
        engineInitialized |= command.Main == Command.Types.Method.InitComplete;
        localHost?.Receive(command);
        script?.Receive(command);
    }

    public void Frame()
    {
        localHost?.Update();
        if (IsReady) script?.Update();
        var isBusy = Loop.Busy || localHost is { IsBusy: true };
        var isClosed = localHost?.IsClosed ?? Window.CloseWanted;
        if (isClosed || IsReady && script is { Ended: true } && (!isBusy || ++shutdownFrames > MaxShutdownFrames))
        {
            Ended = true;
            return;
        }
        Pace.Frame(hurry: !IsReady || script is { Idle: false } || localHost is { IsWaitingForEngine: true });
        if (FirstPictureMs != 0 || Stages.Runs("scene") == 0) return;
        FirstPictureMs = (int)(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds;
        Pace.AtRest = static () =>
        {
            Drawing.ReleaseBuffers();
            CHeap.Trim();   // The start leaves 40 MB of garbage, which no later collection would come for while the program rests.
        };
    }
}
