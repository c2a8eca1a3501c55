using System.Collections.Concurrent;
using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// Runs the frames, and receives what the engine sends. The derived classes own the scenes. This one alone is enough for the developer
/// scenes that run without the engine.
/// </summary>
class Host(Script? script) : IHost
{
    const int MaxShutdownFrames = 600;
    const double ClickSeconds = 0.1;    // until its commands have run
    const double TypingSeconds = 10;    // a longer pause lets the others go on

    readonly ConcurrentQueue<Command> received = new();   // a rescue during a frame tells of itself on its own thread
    int shutdownFrames;
    bool hasOfferedToClose;
    double lastPressTime = double.MinValue;

    /// <summary>Time from process start until the scene was first rendered; 0 until then.</summary>
    public static int FirstPictureMs { get; private set; }

    public Project Project { get; } = new();

    /// <summary>The window was closed, or the script has ended and the work that it started is finished.</summary>
    public bool HasEnded { get; protected set; }

    /// <summary>Unsaved changes could not be written, and there is no window that could have stayed open for them.</summary>
    public bool HasLostWork { get; protected set; }

    /// <summary>
    /// Whether somebody is dragging or typing in the window, or an action needs the scene as it is. Requests have to wait meanwhile: they
    /// could select something else, which the rest of the movement or text would go to, or replace the scene.
    /// </summary>
    public bool IsPersonBusy => NeedsScene || !Input.IsScripted
        && (Input.IsPointerDown || Clock.AnimationSeconds - lastPressTime < (UiEvents.Editing ? TypingSeconds : ClickSeconds));

    /// <summary>Script lines are held back until the engine can handle them.</summary>
    protected virtual bool IsReady => true;
    protected virtual bool IsBusy => false;
    protected virtual bool NeedsScene => false;

    /// <summary>Whether the end of the requests must not discard changes, because a person may have made them.</summary>
    protected virtual bool HoldsWork => Project.Changes.ArePersonal;

    void IHost.Receive(byte[] bytes)
    {
        var command = Command.Parser.ParseFrom(bytes);
        received.Enqueue(command);
        script?.Receive(command);
    }

    public void Frame()
    {
        Guard.Run("The host", this, static host => host.Update());
        foreach (ref readonly var e in Input.Events)
            if (e.Kind != InputKind.Move) lastPressTime = Clock.AnimationSeconds;
        if (IsReady) script?.Update();
        HasEnded |= HasScriptEnded();
        if (HasEnded) return;
        Pace.Frame(hurry: !IsReady || script is { Idle: false, IsPaused: false } && !hasOfferedToClose);
        if (FirstPictureMs != 0 || Stages.Runs("scene") == 0) return;
        FirstPictureMs = (int)(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds;
        Pace.AtRest = static () =>
        {
            Drawing.ReleaseBuffers();
            CHeap.Trim();   // The start leaves 40 MB of garbage, which no later collection would come for while the program rests.
        };
    }

    /// <summary>Handles the messages and the input of the last frame. Here they cannot re-enter the engine.</summary>
    protected virtual void Update()
    {
        while (received.TryDequeue(out var command)) Handle(command);
        if (Window.CloseWanted) Close();
    }

    protected virtual void Handle(Command command)
    {
        if (command.Main == Method.InitComplete) Project.Start();
        if (command.Main == Method.LoadTovixSceneFinished && ArchiveCom.Get.lastLoad != SceneSource.None) OnSceneReplaced();
    }

    /// <summary>Called after every load, whoever has asked for it.</summary>
    protected virtual void OnSceneReplaced() => Project.OnSceneReplaced();

    /// <summary>Called until it has taken back <see cref="Window.CloseWanted"/> or ended the program.</summary>
    protected virtual void Close() => HasEnded = true;

    /// <inheritdoc cref="Project.Rescue"/>
    public virtual bool Rescue()
    {
        if (Window.IsDrawingThread && UiEvents.CommitTyped()) NativeBridgeCom.Get?.Dispatch();   // there may be no other frame
        return Project.Rescue();
    }

    bool HasScriptEnded()
    {
        if (!IsReady || hasOfferedToClose || script is not { Ended: true }) return false;
        var isBusy = Loop.Busy || NativeBridge.HasCommands || IsBusy;
        if (isBusy && ++shutdownFrames <= MaxShutdownFrames) return false;
        hasOfferedToClose = true;
        Window.CloseWanted |= HoldsWork;   // like a click on the X, after which a person may save, or go on
        return !Window.CloseWanted;
    }
}
