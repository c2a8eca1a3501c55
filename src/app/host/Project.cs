using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Painting;
using Tovix3.Tools;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// The open scene's file and page, and what happens to unsaved changes; the window's title shows them.
/// </summary>
sealed class Project
{
    public const string Untitled = "未命名";

    /// <summary>Identifies the content that the file had when it was opened or saved here.</summary>
    string? checksum;

    /// <param name="isForHost">Another program owns the scenes.</param>
    public Project(bool isForHost = false)
    {
        Changes = new(isForHost);
        UnsavedFile = new(this);
    }

    public string? Path { get; private set; }

    public Page Page { get; } = new();

    /// <summary>What a scene file stores about the project.</summary>
    public ProjectSettings Settings => new() { PageSize = Page.Size, Camera = Page.ShotCamera, Painting = PaintingCom.Get.Layers };

    /// <summary>What a file with unsaved work stores, so that the next save can go to the project's own file.</summary>
    public ProjectSettings UnsavedSettings =>
        new(Settings) { Unsaved = new() { Path = Path ?? "", Checksum = checksum ?? "" } };

    /// <summary>Whether somebody else has written the project's file since it was opened or saved here.</summary>
    public bool IsFileChanged => Path != null && Files.Checksum(Path) is { } current && current != checksum;

    public string Name => Path == null ? Untitled : System.IO.Path.GetFileNameWithoutExtension(Path);
    public SceneChanges Changes { get; }
    public UnsavedFile UnsavedFile { get; }

    /// <summary>Call once the services exist.</summary>
    public void Start()
    {
        Changes.Start();
        // A person has been asked before. Scripts and hosts discard only what they have done themselves.
        ArchiveCom.Get.MayDiscard = () => Request.Sender == Sender.Person || !Changes.MayBePersonal || Rescue();
    }

    /// <summary>
    /// Writes unsaved changes to a new file, because the scene has to go and nobody can be asked. The user and the host learn where, and
    /// the next start offers them. Returns false if that failed: then the scene should stay.
    /// </summary>
    /// <param name="isFrameRunning">Set it on other threads.</param>
    public bool Rescue(bool isFrameRunning = false)
    {
        if (!UnsavedFile.Write(isBackup: false, isFrameRunning, out var path)) return true;
        var notice = path != null
            ? new SaveTovixSceneDone { Path = path }
            : new SaveTovixSceneDone { ErrCode = 1, Error = "The unsaved scene could not be written anywhere" };
        ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, notice);
        if (isFrameRunning) return path != null;
        if (path != null) TipsView.Show($"未保存的更改已写入 {path}");
        else TipsView.Show("未保存的更改无法写入磁盘，请腾出空间或另存后再关闭", isToon: false);   // until the next message, such as that of a save
        return path != null;
    }

    /// <summary>Call after every load, whoever asked for it. The new scene must not be saved over the previous one's file.</summary>
    public void OnSceneReplaced()
    {
        // What a person has done has been saved, written to another file or given up by now.
        if (Changes.MayBePersonal) UnsavedFile.Delete();
        else UnsavedFile.Use(null);
        Changes.MarkSavedOnceSettled();
        SetPath(null);
        Page.Close();
    }

    /// <summary>Goes on with unsaved work, which stays unsaved. Call after its scene was loaded.</summary>
    public void Resume(string file, UnsavedWork work)
    {
        Changes.MarkUnsaved();
        UnsavedFile.Use(RescuedScenes.Open(file));
        SetPath(work.Path == "" ? null : work.Path, work.Checksum);
    }

    /// <param name="fileChecksum">Identifies the content of the file that the scene was read from or written to.</param>
    public void SetPath(string? path, string? fileChecksum = null)
    {
        Path = path;
        checksum = fileChecksum;
        ShowTitle();
    }

    public void MarkSaved(TovixScene scene)
    {
        Changes.MarkSaved(scene);
        ShowTitle();
    }

    public void Update()
    {
        Page.Update();
        if (Changes.Update()) ShowTitle();
    }

    void ShowTitle()
    {
        var title = $"{(Changes.Exist ? "* " : "")}{Name} - Tovix";
        if (Window.Title != title) Window.Title = title;
    }
}
