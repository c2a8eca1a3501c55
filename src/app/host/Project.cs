using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>The open scene's file and page, and its unsaved changes.</summary>
sealed class Project
{
    const double BackupSeconds = 10;

    string? checksum;   // of the file as it was when it was opened or saved here
    volatile ProjectSettings pageSettings = new();   // replaced, never changed, so that other threads can use it
    bool isBackupDue;
    double nextBackupTime;

    public Project() => UnsavedFile = new(this);

    public string? Path { get; private set; }
    public string Name => Path == null ? "未命名" : System.IO.Path.GetFileNameWithoutExtension(Path);
    public Page Page { get; } = new();
    public SceneChanges Changes { get; } = new();
    public UnsavedFile UnsavedFile { get; }

    /// <summary>
    /// What a file with unsaved work stores, so that the next save can go to the project's own file. Other threads get the page as it was
    /// when the scene was last looked at.
    /// </summary>
    public ProjectSettings UnsavedSettings
    {
        get
        {
            if (Window.IsDrawingThread) pageSettings = Page.Settings;
            return new(pageSettings) { Unsaved = new() { Path = Path ?? "", Checksum = checksum ?? "" } };
        }
    }

    /// <summary>Whether somebody else has written the project's file since it was opened or saved here.</summary>
    public bool IsFileChanged => Path != null && Files.Checksum(Path) is { } current && current != checksum;

    /// <summary>Call after every load, whoever has asked for it.</summary>
    public void Restart()
    {
        SetFile(null, null);   // the new scene must not be saved over the previous one's file
        Changes.Restart();
        isBackupDue = false;   // Changes that only a host makes from now on need no backup.
        UnsavedFile.Delete();
    }

    /// <summary>Call after the scene was read from a file or written to it.</summary>
    public void SetFile(string? path, string? fileChecksum)
    {
        Path = path;
        checksum = fileChecksum;
    }

    /// <summary>Call when the scene was written to a file, which is its own from now on.</summary>
    public void OnSaved(string path)
    {
        SetFile(path, Files.Checksum(path));
        Settle(ArchiveCom.Get.lastSaved);
    }

    /// <summary>Call when the user has saved the changes or given them up.</summary>
    /// <param name="scene">What was saved, if that is not the present scene.</param>
    public void Settle(TovixScene? scene = null)
    {
        Changes.MarkSaved(scene);
        UnsavedFile.Delete();
    }

    /// <summary>Call once per frame. Returns true if there may be other changes than the last time.</summary>
    public bool Update()
    {
        var mayHaveChanged = Changes.Update();
        if (mayHaveChanged) pageSettings = Page.Settings;
        isBackupDue |= mayHaveChanged && Changes.ArePersonal;
        if ((isBackupDue || UnsavedFile.HasFailed) && Clock.Now >= nextBackupTime)
        {
            isBackupDue = false;
            nextBackupTime = Clock.Now + BackupSeconds;
            _ = Task.Run(UnsavedFile.Write);
        }
        return mayHaveChanged;
    }
}
