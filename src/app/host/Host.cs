using System.Collections.Concurrent;
using System.Diagnostics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;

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

    /// <summary>
    /// Set when the window was closed, or the script has ended and the work that it started is finished. It is 1 if unsaved changes could
    /// not be written and there is no window that could have stayed open for them.
    /// </summary>
    public int? ExitStatus { get; protected set; }

    /// <summary>
    /// Whether somebody is dragging or typing in the window, or an action needs the scene as it is. Requests have to wait meanwhile: they
    /// could select something else, which the rest of the movement or text would go to, or replace the scene.
    /// </summary>
    public bool IsPersonBusy => NeedsScene || !Input.IsScripted
        && (Input.IsPointerDown || Clock.AnimationSeconds - lastPressTime < (UiEvents.Editing ? TypingSeconds : ClickSeconds));

    /// <summary>Script lines are held back until the engine can handle them.</summary>
    public bool IsReady { get; set; }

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
        if (ExitStatus == null && HasScriptEnded()) ExitStatus = 0;
        if (ExitStatus != null) return;
        Pace.Frame(hurry: !IsReady || shutdownFrames > 0 && !hasOfferedToClose || script is { IsDrained: false, IsPaused: false });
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
        if (command.Main == Method.InitComplete)
        {
            Project.Changes.Start();
            ArchiveCom.Get.MayDiscard = MayDiscard;
        }
        if (command.Main == Method.LoadTovixSceneFinished && ArchiveCom.Get.lastLoad != SceneSource.None) OnSceneReplaced();
    }

    /// <inheritdoc cref="Project.Restart"/>
    protected virtual void OnSceneReplaced() => Project.Restart();

    /// <summary>Called until it has taken back <see cref="Window.CloseWanted"/> or ended the program.</summary>
    protected virtual void Close()
    {
        if (Rescue()) ExitStatus = 0;
        else if (Window.Offscreen) ExitStatus = 1;
        Window.CloseWanted = false;   // If the window stays open, the user can make room, and another host can still save.
    }

    // Scripts and hosts discard only what they have done themselves.
    bool MayDiscard()
    {
        if (Request.Sender == Sender.Person) return true;   // has been asked
        if (Project.Changes.ArePersonal && !Rescue()) return false;
        Project.UnsavedFile.Release();
        return true;
    }

    /// <summary>
    /// Writes unsaved changes to a file that the next start offers, because the scene has to go and nobody can be asked. The user and the
    /// host learn where. Returns false if that failed: then the scene should stay. Works on other threads, too.
    /// </summary>
    public virtual bool Rescue()
    {
        if (Window.IsDrawingThread && UiEvents.CommitTyped()) NativeBridgeCom.Get?.Dispatch();   // there may be no other frame
        var isWritten = Project.UnsavedFile.Write();
        var path = Project.UnsavedFile.FilePath;
        if (isWritten && path == null) return true;   // nothing was unsaved
        var notice = isWritten
            ? new SaveTovixSceneDone { Path = path }
            : new SaveTovixSceneDone { ErrCode = 1, Error = "The unsaved scene could not be written anywhere" };
        ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, notice);
        if (!Window.IsDrawingThread) return isWritten;
        if (isWritten) TipsView.Show($"未保存的更改已写入 {path}");
        else TipsView.Show("未保存的更改无法写入磁盘，请腾出空间或另存后再关闭", isToon: false);   // until the next message, such as that of a save
        return isWritten;
    }

    bool HasScriptEnded()
    {
        if (!IsReady || hasOfferedToClose || script is not { IsClosed: true, IsDrained: true }) return false;
        var isBusy = Loop.Busy || NativeBridge.HasCommands || IsBusy;
        if (isBusy && ++shutdownFrames <= MaxShutdownFrames) return false;
        hasOfferedToClose = true;
        Window.CloseWanted |= HoldsWork;   // like a click on the X, after which a person may save, or go on
        return !Window.CloseWanted;
    }
}
