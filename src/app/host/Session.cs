using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using VuVOD;

namespace Tovix.App;

/// <summary>Runs the frames and routes the engine's messages to its host and to the script.</summary>
/// <param name="localHost">Null if another program is the host, or if there is no engine.</param>
sealed class Session(LocalHost? localHost, Script? script, ExternalHost? externalHost = null) : IHost
{
    const int MaxShutdownFrames = 600;
    const double ClickSeconds = 0.1;    // until its commands have run
    const double TypingSeconds = 10;    // a longer pause lets the others go on

    /// <summary>Time from process start until the scene was first rendered; 0 until then.</summary>
    public static int FirstPictureMs { get; private set; }

    readonly Project? project = localHost?.Project ?? externalHost?.Project;
    bool engineInitialized;
    bool hasOfferedToClose;
    int shutdownFrames;
    double lastPressTime = double.MinValue;

    /// <summary>Script lines are held back until the engine can handle them.</summary>
    bool IsReady => localHost?.Ready ?? (engineInitialized || externalHost == null);

    /// <summary>Whether nobody can read the answers any more, perhaps because the host has crashed.</summary>
    public Func<bool> IsHostGone { get; init; } = static () => false;

    /// <summary>Unsaved changes could not be written, and there is no window that could have stayed open for them.</summary>
    public bool HasLostWork { get; private set; }

    /// <summary>The window was closed, or the script has ended and the work that it started is finished.</summary>
    public bool Ended { get; private set; }

    /// <summary>
    /// Whether somebody is dragging or typing in the window, has been asked about the scene, or has started a file action. Requests have to
    /// wait meanwhile: they could select something else, which the rest of the movement or text would go to, or replace the scene that the
    /// question or the action is about.
    /// </summary>
    public bool IsPersonBusy => Question.IsAboutScene || localHost is { NeedsScene: true } || Input.HasPerson && !Input.IsScripted
        && (Input.IsPointerDown || Clock.AnimationSeconds - lastPressTime < (UiEvents.Editing ? TypingSeconds : ClickSeconds));

    void IHost.Receive(byte[] bytes)
    {
        var command = Command.Parser.ParseFrom(bytes);
        if (command.Main == Command.Types.Method.InitComplete)
        {
            engineInitialized = true;
            script?.Sending = () => project?.Changes.EndSettling();
        }
        localHost?.Receive(command);
        externalHost?.Receive(command);
        script?.Receive(command);
    }

    public void Frame()
    {
        Guard.Run("The built-in host", localHost, static host => host?.Update());
        Guard.Run("The link to the host", externalHost, static host => host?.Update());
        foreach (ref readonly var e in Input.Events)
            if (e.Kind != InputKind.Move) lastPressTime = Clock.AnimationSeconds;
        if (IsReady) script?.Update();
        if (IsClosed() || HasScriptEnded())
        {
            FinishPicture();
            Ended = true;
            return;
        }
        var isScriptActive = script is { Idle: false, IsPaused: false } && !hasOfferedToClose;
        Pace.Frame(hurry: !IsReady || isScriptActive || localHost is { IsWaitingForEngine: true });
        if (FirstPictureMs != 0 || Stages.Runs("scene") == 0) return;
        FirstPictureMs = (int)(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds;
        Pace.AtRest = static () =>
        {
            Drawing.ReleaseBuffers();
            CHeap.Trim();   // The start leaves 40 MB of garbage, which no later collection would come for while the program rests.
        };
    }

    /// <inheritdoc cref="Project.Rescue"/>
    public bool Rescue(bool isFrameRunning = false)
    {
        if (!isFrameRunning)
        {
            FinishPicture();
            if (UiEvents.CommitTyped()) NativeBridgeCom.Get.Dispatch();   // there may be no other frame
        }
        return localHost?.Rescue(isFrameRunning) ?? project?.Rescue(isFrameRunning) ?? true;
    }

    static void FinishPicture() => World.Com<PaintingCom>()?.GetShotcut.FinishWriting();

    bool IsClosed()
    {
        if (localHost != null) return localHost.IsClosed;
        if (Window.CloseWanted && !Rescue()) Window.CloseWanted = false;   // the program goes on, so that its host can still save
        return Window.CloseWanted;
    }

    bool HasScriptEnded()
    {
        if (!IsReady || hasOfferedToClose || script is not { Ended: true }) return false;
        var isBusy = Loop.Busy || NativeBridge.HasCommands || localHost is { IsBusy: true };
        if (isBusy && ++shutdownFrames <= MaxShutdownFrames) return false;
        hasOfferedToClose = true;
        if (localHost != null && Input.HasPerson)
        {
            Window.CloseWanted = true;   // like a click on the X, after which the user may save, or go on
            return false;
        }
        // A host that ends its requests discards its own changes, but it may have gone without knowing what a person has done.
        if (project is not { Changes.MayBePersonal: true } && !IsHostGone() || Rescue()) return true;
        HasLostWork = Window.Offscreen;
        return HasLostWork;   // The window stays open, so that the user can make room and close it.
    }
}
