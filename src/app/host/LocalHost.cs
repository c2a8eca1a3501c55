using System.Collections.Concurrent;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// The built-in host, used when no other program controls the engine. It owns the open project, and changes the scene only by sending
/// commands. Messages from the engine are queued and handled between frames, so the engine is never re-entered.
/// </summary>
sealed class LocalHost
{
    const int MaxStartupFrames = 600;

    readonly ConcurrentQueue<Command> received = new();   // a rescue during a frame tells of itself on its own thread
    readonly EngineLink engine = new();
    readonly Options options;
    readonly FileActions files;
    readonly HostAction[] actions;
    readonly Shortcuts shortcuts;
    Task? running;
    Sender actor;   // who has begun the running action
    int startFrames;
    bool sceneLoaded;
    bool hasStarted;

    public LocalHost(Options options)
    {
        this.options = options;
        Drawing.CapturesOnly = true;   // until the first scene has its camera; an earlier picture would only delay the right one
        files = new(engine, Project);
        actions =
        [
            new(Modifiers.Ctrl, Key.O, () => Run(files.Open), "打开"),
            new(Modifiers.Ctrl, Key.S, () => Run(files.Save), "保存"),
            new(Modifiers.Ctrl | Modifiers.Shift, Key.S, () => Run(files.SaveAs), "另存"),
            new(Modifiers.Ctrl, Key.E, () => Run(files.Export), "导出图片"),
            new(Modifiers.Ctrl, Key.Z, static () => StepHistory(OperHistory.Types.OperType.Last)),
            new(Modifiers.Ctrl, Key.Y, static () => StepHistory(OperHistory.Types.OperType.Next)),
            new(Modifiers.Ctrl | Modifiers.Shift, Key.Z, static () => StepHistory(OperHistory.Types.OperType.Next)),
            new(Modifiers.None, Key.Delete, DeleteSelection),
        ];
        shortcuts = new(actions, () => IsBusy);
    }

    /// <summary>The scene may hold a person's work, which must not be lost at the end of the program. The lab's is worth nothing.</summary>
    bool HoldsWork => options.LabEntry == null && (Input.HasPerson || !Window.Offscreen);

    public Project Project { get; } = new();

    /// <summary>The first scene and the UI are loaded, so input and scripts can be processed.</summary>
    public bool Ready { get; private set; }

    /// <summary>The user has closed the window, and no unsaved work stands in the way.</summary>
    public bool IsClosed { get; private set; }

    /// <summary>An action is under way; it may be waiting for the user.</summary>
    public bool IsBusy => running is { IsCompleted: false };

    /// <summary>
    /// Whether an action needs the scene as it is. It waits for a command, or a person has begun it and may have a dialog open.
    /// </summary>
    public bool NeedsScene => engine.IsWaiting || IsBusy && actor == Sender.Person && Input.HasPerson;

    public bool IsWaitingForEngine => engine.IsWaiting || Changes.IsSettling;

    public SceneChanges Changes => Project.Changes;

    public void Receive(Command command) => received.Enqueue(command);

    /// <summary>Handles the queued messages and the last frame's input. Call between frames.</summary>
    public void Update()
    {
        for (var left = received.Count; left > 0 && received.TryDequeue(out var command); left--) Handle(command);
        if (!hasStarted)
        {
            WaitForFirstScene();
            return;
        }
        Project.Update();
        if (HoldsWork && !IsClosed) Project.UnsavedFile.Update();
        if (!Ready && !IsBusy)
        {
            Ready = true;
            if (HoldsWork) OfferRescued();
        }
        if ((Window.CloseWanted || Window.DroppedFile != null) && !UiEvents.CommitTyped()) LeaveScene();
        shortcuts.Update();
        if (IsBusy && !engine.IsWaiting) shortcuts.Clear();
    }

    void Handle(Command command)
    {
        if (command.Main == Method.InitComplete)
        {
            Tovix3TestCom.Begin();
            OperStackCom.Get.IsPaused = options is { IsWelcoming: true, SceneFile: null };   // until the welcome scene stands
        }
        Tovix3TestCom.Get?.Recv(command);
        if (command.Main == Method.LoadTovixSceneFinished)
        {
            sceneLoaded = true;
            Drawing.CapturesOnly = false;
            if (ArchiveCom.Get.lastLoad != SceneSource.None)
            {
                Question.CancelAboutScene();   // a script may have replaced it, and has told where the changes are
                Project.OnSceneReplaced();
            }
        }
        engine.Receive(command);
    }

    void WaitForFirstScene()
    {
        IsClosed = Window.CloseWanted;
        if (sceneLoaded && GameModel.isGameReady)
        {
            hasStarted = true;
            FileStrip.Create(actions);
            TopMenuRestartInfo.ConfirmDiscard = (pageSize, restart) => Run(() => files.Restart(pageSize, restart));
            BottomMenuExtraInfo.TakeSnapshot = () => Run(files.TakeSnapshot);
            SelfMadeStore.ConfirmLoss = (question, choice, act) => Run(async () =>
            {
                if (await Question.Ask(question, choice) != null) act();
            });
            Project.Start();
            Run(OpenFirstScene);
        }
        else if (++startFrames == MaxStartupFrames)
        {
            Log.Error("The first scene did not load; continuing without one");
            Drawing.CapturesOnly = false;
            OperStackCom.Get?.IsPaused = false;
            Ready = true;
        }
    }

    async Task OpenFirstScene()
    {
        var isEmpty = ArchiveCom.Get.lastLoad == SceneSource.New;
        if (options.SceneFile is { } file && await files.Load(file)) isEmpty = false;
        if (options.LabEntry is { } entry) Lab.Open(entry);
        if (!options.IsWelcoming || !isEmpty)
        {
            OperStackCom.Get.IsPaused = false;
            return;
        }
        Changes.MarkSavedOnceSettled();
        WelcomeScene.Build(finished: Changes.MarkSavedOnceSettled);
    }

    public void OfferRescued() => Run(files.OfferRescued);

    /// <inheritdoc cref="Project.Rescue"/>
    public bool Rescue(bool isFrameRunning = false) => !HoldsWork || Project.Rescue(isFrameRunning);

    void LeaveScene()
    {
        if (Window.CloseWanted) OnCloseWanted();
        if (IsBusy) return;
        if (Window.DroppedFile is { } path) Run(() => files.Open(path), Sender.Person);
        Window.DroppedFile = null;
    }

    void OnCloseWanted()
    {
        Question.CancelOpen();
        if (!HoldsWork) IsClosed = true;
        else if (IsBusy || !files.PictureFile.IsCompleted) return;   // the request stays until the file is chosen and written
        else Run(async () => IsClosed = await files.MayDiscard(), Sender.Person);
        Window.CloseWanted = false;
    }

    /// <summary>Starts an action for the button or key that was pressed last, unless another one is under way.</summary>
    void Run(Func<Task> action) => Run(action, Request.Sender);

    void Run(Func<Task> action, Sender sender)
    {
        if (IsBusy) return;
        actor = sender;
        running = RunInTurn(action, sender);
    }

    // A picture that is still being written has a name that the next one must not get.
    async Task RunInTurn(Func<Task> action, Sender sender)
    {
        Request.ActFor(sender);
        try
        {
            await files.PictureFile;
            await action();
        }
        catch (OperationCanceledException) { }   // the question that it asked is not open any more
        catch (Exception e) { Log.Error("A file action failed", e); }
    }

    // The command deletes the figure of a selected handle. A key pressed while a wrist is held must not.
    static void DeleteSelection()
    {
        var selected = ObjSelectCom.Get.Selected;
        if (selected.Count > 0 && selected.All(static item => item.objType is ObjType.IK or ObjType.FK))
            EventManager.Tips("要删除整个角色，请先点击脚下的圆环");
        else NativeBridge.Send(Method.DelObject, new DelObject());
    }

    static void StepHistory(OperHistory.Types.OperType direction) =>
        NativeBridge.Send(Method.OperHistory, new OperHistory { OperType = direction });
}
