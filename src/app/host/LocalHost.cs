using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace Tovix.App;

/// <summary>The built-in host, used when no other program controls the engine. It changes the scene only by sending commands.</summary>
sealed class LocalHost : Host
{
    readonly Options options;
    readonly FileActions files;
    readonly HostAction[] actions;
    readonly Shortcuts shortcuts;
    Task? running;   // null until the first scene is there
    Sender actor;   // who has begun the running action

    public LocalHost(Options options, Script? script) : base(script)
    {
        this.options = options;
        Drawing.CapturesOnly = true;   // until the first scene has its camera; an earlier picture would only delay the right one
        files = new(Project);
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

    protected override bool IsBusy => running is { IsCompleted: false };

    /// <summary>An action waits for a command, or a person has begun it and may have a dialog open.</summary>
    protected override bool NeedsScene => files.IsWaiting || IsBusy && actor == Sender.Person;

    bool IsLab => options.LabEntry != null;

    protected override void Update()
    {
        base.Update();
        if (running == null && GameModel.isGameReady && ArchiveCom.Get is { isLoading: false, lastLoad: not SceneSource.None }) Start();
        if (running == null) return;
        if (!IsReady && !IsBusy)
        {
            IsReady = true;
            if (!IsLab && !Window.Offscreen) OfferUnsaved();
        }
        Project.Page.Update();
        if (!IsLab && Project.Update()) Window.Title = $"{(Project.Changes.Exist ? "* " : "")}{Project.Name} - Tovix";
        if (Window.DroppedFile is { } path && !IsBusy && !UiEvents.CommitTyped())
        {
            Window.DroppedFile = null;
            Run(() => files.Open(path), Sender.Person);
        }
        shortcuts.Update();
        if (IsBusy && !files.IsWaiting) shortcuts.Clear();
    }

    protected override void Handle(Command command)
    {
        if (command.Main == Method.InitComplete) Tovix3TestCom.Begin();
        base.Handle(command);
        Tovix3TestCom.Get?.Recv(command);
        files.Receive(command);
    }

    protected override void OnSceneReplaced()
    {
        SceneView.OnSceneReplaced(showsPages: IsLab);
        if (IsLab) return;   // Its scenes are worth nothing, so none counts as saved or changed. It opens their pages itself.
        base.OnSceneReplaced();
        Question.CancelOpen(keepsList: true);   // a script may have replaced the scene, and has told where the changes are
        Project.Page.OnSceneReplaced(ArchiveCom.Get.LoadedProject);
    }

    void Start()
    {
        FileStrip.Create(actions);
        TopMenuRestartInfo.ConfirmDiscard = (pageSize, restart) => Run(() => files.Restart(pageSize, restart));
        BottomMenuExtraInfo.TakeSnapshot = () => Run(files.TakeSnapshot);
        SelfMadeStore.ConfirmLoss = (question, choice, act) => Run(async () =>
        {
            if (await Question.Ask(question, choice) != null) act();
        });
        ArchiveCom.Get.ProjectToSave = () => Project.Page.Settings;
        ArchiveCom.Get.Saved += path =>
        {
            if (path == Project.Path) Project.OnSaved(path);   // a script may have done it
        };
        Run(OpenFirstScene);
        Drawing.CapturesOnly = false;
    }

    async Task OpenFirstScene()
    {
        var isEmpty = ArchiveCom.Get.lastLoad == SceneSource.New;
        if (options.SceneFile is { } file && await files.Load(file)) isEmpty = false;
        if (IsLab) Lab.Open(options.LabEntry!);
        if (options.IsWelcoming && isEmpty) WelcomeScene.Build();
    }

    // For a script, because it need not wait for the answer: there may be nobody who could give one.
    public void OfferUnsaved() => Run(files.OfferUnsaved, Sender.Script);

    // Without a window, the changes of a script are its own matter.
    public override bool Rescue() => !HoldsWork && Window.Offscreen || base.Rescue();

    protected override void Close()
    {
        Question.CancelOpen();
        if (running == null)
        {
            base.Close();
            return;
        }
        // The request stays until a file is chosen and written, and what is being typed counts.
        if (IsBusy || !files.PictureFile.IsCompleted || UiEvents.CommitTyped()) return;
        Window.CloseWanted = false;
        Run(async () =>
        {
            if (!await files.MayDiscard()) return;
            Project.Settle();
            ExitStatus = 0;
        }, Sender.Person);
    }

    /// <summary>Starts an action, unless another one is under way.</summary>
    /// <param name="sender">By default, whoever has pressed the last button or key.</param>
    void Run(Func<Task> action, Sender? sender = null)
    {
        if (IsBusy) return;
        actor = sender ?? Request.Sender;
        running = RunInTurn(action);
    }

    // A picture that is still being written has a name that the next one must not get.
    async Task RunInTurn(Func<Task> action)
    {
        Request.ActFor(actor);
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
