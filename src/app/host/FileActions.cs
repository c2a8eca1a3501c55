using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;

namespace Tovix.App;

/// <summary>Opening, saving and exporting, step by step. A step that fails or is cancelled ends the action and discards nothing.</summary>
sealed class FileActions(Project project)
{
    readonly List<(Method[] Replies, TaskCompletionSource<Command> Source)> requests = [];
    Task arrival = Task.CompletedTask;   // of what the user has asked for before the last save

    /// <summary>Whether a step waits for the engine.</summary>
    public bool IsWaiting => requests.Count > 0 || !arrival.IsCompleted;

    /// <summary>Completed when the file of the last picture is written, or has failed. Meanwhile the user can work on.</summary>
    public Task PictureFile { get; private set; } = Task.CompletedTask;

    /// <summary>Offers to save any changes. Returns false if the scene has to stay.</summary>
    public async Task<bool> MayDiscard()
    {
        const string SaveChoice = "保存";
        if (Request.Sender != Sender.Person || project.Changes.FindUnsaved() == null && !OperStackCom.Get.IsExpecting) return true;
        var answer = await Question.Ask($"要保存对“{project.Name}”的更改吗？", SaveChoice, "不保存");
        return answer == SaveChoice ? await Save() : answer != null;
    }

    public async Task Open()
    {
        if (await FileChooser.Scenes.ChooseToOpen(project.Path) is { } path) await Open(path);
    }

    public async Task Open(string path)
    {
        if (await MayDiscard()) await Load(path);
    }

    /// <summary>If the file holds no scene, the engine keeps the current one and tells the user.</summary>
    public async Task<bool> Load(string path)
    {
        path = Path.GetFullPath(path);
        var checksum = Files.Checksum(path);   // before the load, during which another copy of the program may save
        await Ask(Method.LoadTovixScene, new LoadTovixScene { Path = path }, Method.LoadTovixSceneFinished);
        if (ArchiveCom.Get.lastLoad == SceneSource.None) return false;
        if (ArchiveCom.Get.LoadedProject?.Unsaved is { } work)
        {
            if (work.Path != "") project.SetFile(work.Path, work.Checksum);
            project.Changes.MarkUnsaved();
            project.UnsavedFile.Resume(path);
            EventManager.Tips("已恢复未保存的更改，请保存");
        }
        else project.SetFile(path, checksum);
        return true;
    }

    public async Task Restart(Size? pageSize, Action restart)
    {
        if (!await MayDiscard()) return;
        restart();
        if (pageSize == null) return;
        await WaitFor(Method.LoadTovixSceneFinished);
        SceneView.ShowSurroundings(cameraIndex: 1);
        project.Page.Open(new() { PageSize = pageSize, Camera = "c_1" });
        SceneView.EndPreparation();
    }

    public async Task<bool> Save()
    {
        // The scene that is being loaded does not belong to the previous one's file.
        if (ArchiveCom.Get.isLoading) await WaitFor(Method.LoadTovixSceneFinished);
        if (project.Path is not { } path) return await SaveAs();
        // Another copy of the program may have the same scene open.
        var mayReplace = !project.IsFileChanged
            || await Question.Ask($"{Path.GetFileName(path)} 已被其他程序更改", "覆盖") != null;
        return mayReplace && await SaveTo(path);
    }

    /// <summary>Offers the work that was unsaved when the program last ended.</summary>
    public async Task OfferUnsaved()
    {
        var paths = UnsavedFile.Find();
        if (paths.Count == 0) return;
        if (await Question.Pick("上次退出时有未保存的更改，要打开吗？", paths) is { } path)
        {
            await Open(path);   // the others are offered at the next start
            return;
        }
        UnsavedFile.Refuse(paths);
        EventManager.Tips($"未打开的场景保留在 {UnsavedFile.RefusedFolder}");
    }

    public async Task<bool> SaveAs() =>
        await FileChooser.Scenes.ChooseToSave(project) is { } path && await SaveTo(Path.GetFullPath(path));

    async Task<bool> SaveTo(string path)
    {
        arrival = OperStackCom.Get.WaitForPending();
        await arrival;
        InputCom.Get.StopCoasting();
        var reply = await Ask(Method.SaveTovixScene, new SaveTovixScene { Path = path }, Method.SaveTovixSceneDone);
        if (reply.Details.Unpack<SaveTovixSceneDone>().ErrCode != 0)
        {
            EventManager.Tips($"保存失败：{FileChooser.WhyUnwritable(path) ?? $"原因见 {Path.Combine(Paths.Data, "log.txt")}"}");
            return false;
        }
        if (path != project.Path) project.OnSaved(path);
        EventManager.Tips($"已保存到 {path}");
        return true;
    }

    /// <summary>Writes what the view shows; of a page with layers, the whole page.</summary>
    public async Task Export()
    {
        var request = new CapturePainting
        {
            ShotType = CapturePainting.Types.ShotType.Shotcut,
            RenderSize = project.Page.ExportSize,
            IsMask = true,
        };
        // What moves by itself goes on while the user chooses a name.
        await Take(() => PaintingCom.Get.Prepare(request));
        try
        {
            if (await FileChooser.Pictures.ChooseToSave(project) is not { } chosen) return;
            PictureFile = Write(new(request) { Path = Path.GetFullPath(chosen) });
            await PaintingCom.Get.GetShotcut.WaitUntilTaken();
        }
        finally { PaintingCom.Get.Prepare(null); }
    }

    /// <summary>Writes the view as it is on screen, with its guides, to the pictures folder.</summary>
    public Task TakeSnapshot()
    {
        var request = new CapturePainting
        {
            ShotType = CapturePainting.Types.ShotType.Shotcut,
            ShowGuides = true,
            ShowBgColor = true,
            RenderSize = Page.SnapshotSize,
            Path = FileChooser.Pictures.UnusedPath($"{project.Name} 快照"),
        };
        return Take(() => PictureFile = Write(request));
    }

    static async Task Take(Action ask)
    {
        // The loading view is drawn in the frame of the request, and the capture is taken at the end of that frame.
        EventManager.Post(UIEvent.SHOW_LOADING_VIEW, true, 0.5f, false);
        EventManager.Post(UIEvent.SET_LOADING_TIPS, "正在导出图片…");
        InputCom.Get.StopCoasting();
        ask();
        await PaintingCom.Get.GetShotcut.WaitUntilTaken();
        EventManager.Post(UIEvent.SHOW_LOADING_VIEW, false, 1f, false);
    }

    async Task Write(CapturePainting request)
    {
        var reply = await Ask(Method.CapturePainting, request, Method.UpdateGrid3D, Method.CapturePainting);
        if (reply.Main == Method.UpdateGrid3D)
        {
            EventManager.Tips($"已导出到 {request.Path}");
            return;
        }
        var reason = FileChooser.WhyUnwritable(request.Path) ?? reply.Details.Unpack<CapturePainting>().Error;
        EventManager.Tips($"导出失败：{reason}");
        Window.CloseWanted = false;   // whoever has closed the window meanwhile has to read that
    }

    Task<Command> Ask(Method method, IMessage message, params Method[] replies)
    {
        NativeBridge.Send(method, message);
        return WaitFor(replies);
    }

    /// <summary>Returns the next message with any of those methods.</summary>
    Task<Command> WaitFor(params Method[] replies)
    {
        requests.Add((replies, new()));
        return requests[^1].Source.Task;
    }

    /// <summary>Passes a message on to the step that waits for it. Call between frames, because the step goes on right here.</summary>
    public void Receive(Command command)
    {
        var request = requests.Find(request => request.Replies.Contains(command.Main));
        if (requests.Remove(request)) request.Source.SetResult(command);
    }
}
