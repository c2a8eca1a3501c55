using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>The open scene's file and page, and what happens to unsaved changes.</summary>
sealed class Project
{
    public const string Untitled = "未命名";

    /// <summary>Identifies the content that the file had when it was opened or saved here.</summary>
    string? checksum;

    public Project() => UnsavedFile = new(this);

    public string? Path { get; private set; }
    public string Name => Path == null ? Untitled : System.IO.Path.GetFileNameWithoutExtension(Path);
    public Page Page { get; } = new();
    public SceneChanges Changes { get; } = new();
    public UnsavedFile UnsavedFile { get; }
    public bool HasStarted { get; private set; }

    /// <summary>What a file with unsaved work stores, so that the next save can go to the project's own file.</summary>
    public ProjectSettings UnsavedSettings => new(Page.Settings) { Unsaved = new() { Path = Path ?? "", Checksum = checksum ?? "" } };

    /// <summary>Whether somebody else has written the project's file since it was opened or saved here.</summary>
    public bool IsFileChanged => Path != null && Files.Checksum(Path) is { } current && current != checksum;

    /// <summary>Call once the services exist.</summary>
    public void Start()
    {
        Changes.Start();
        ArchiveCom.Get.MayDiscard = MayDiscard;
        HasStarted = true;
    }

    // Scripts and hosts discard only what they have done themselves.
    bool MayDiscard()
    {
        if (Request.Sender == Sender.Person) return true;   // has been asked
        if (Changes.ArePersonal && !Rescue()) return false;
        UnsavedFile.Release();
        return true;
    }

    /// <summary>
    /// Writes unsaved changes to a file that the next start offers, because the scene has to go and nobody can be asked. The user and the
    /// host learn where. Returns false if that failed: then the scene should stay. Works on other threads, too.
    /// </summary>
    public bool Rescue()
    {
        var isWritten = UnsavedFile.Write();
        var path = UnsavedFile.FilePath;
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

    public void OnSceneReplaced()
    {
        Path = null;   // the new scene must not be saved over the previous one's file
        Changes.Restart();
        UnsavedFile.Delete();
    }

    /// <summary>Call after the scene was read from a file or written to it.</summary>
    public void SetFile(string path, string? fileChecksum)
    {
        Path = path;
        checksum = fileChecksum;
    }

    /// <summary>Call when the user has saved the changes or given them up.</summary>
    /// <param name="scene">What was saved, if that is not the present scene.</param>
    public void OnSettled(TovixScene? scene = null)
    {
        Changes.MarkSaved(scene);
        UnsavedFile.Delete();
    }

    /// <summary>Call once per frame. Returns true if the scene may have changed since the last time.</summary>
    public bool Update()
    {
        UnsavedFile.Update();
        return Changes.Update();
    }
}
