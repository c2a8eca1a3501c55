using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>
/// The file that holds the open scene's unsaved work until that is saved or given up. It is written while people work, because the program
/// may end without notice. Each start offers it, unless another copy of the program is using it.
/// </summary>
sealed class UnsavedFile(Project project)
{
    const double BackupSeconds = 10;

    readonly Lock gate = new();   // Backups are written on another thread.
    FileStream? file;   // stays open, which tells the other copies that it is in use
    TovixScene? lastSeen;
    double nextBackupTime;
    bool isBackupDue;   // until the scene has been written, saved or given up

    public string? Path => file?.Name;

    /// <summary>Call once per frame.</summary>
    public void Update()
    {
        var scene = project.Changes.Latest;
        if (Clock.AnimationSeconds < nextBackupTime || ReferenceEquals(scene, lastSeen) || !project.Changes.MayBePersonal) return;
        lastSeen = scene;
        nextBackupTime = Clock.AnimationSeconds + BackupSeconds;
        isBackupDue = true;
        _ = Task.Run(BackUp);
    }

    void BackUp()
    {
        lock (gate)
            if (isBackupDue) Write(isBackup: true, isFrameRunning: true, out _);
    }

    /// <summary>Writes the unsaved changes. Returns false if there are none.</summary>
    /// <param name="isBackup">The scene stays open. Otherwise the next start offers it.</param>
    /// <param name="isFrameRunning">Set it on other threads.</param>
    /// <param name="path">Null if the changes could not be written.</param>
    public bool Write(bool isBackup, bool isFrameRunning, out string? path)
    {
        path = null;
        lock (gate)
        {
            if (project.Changes.FindUnsaved(isFrameRunning) is not { } scene)
            {
                if (project.Changes.IsKnown) Delete();
                return false;
            }
            try
            {
                var written = RescuedScenes.Write(project, scene, isBackup);
                path = written?.Name;
                if (!isBackup) written?.Dispose();
                if (written != null) Use(isBackup ? written : null);
            }
            catch (Exception e) { Log.Error("Unsaved changes could not be written", e); }
            return true;
        }
    }

    /// <summary>Goes on with the work in this file, or with a scene that has none.</summary>
    public void Use(FileStream? next)
    {
        lock (gate)
        {
            file?.Dispose();
            file = next;
            isBackupDue = false;
        }
    }

    /// <summary>Call when the unsaved work has been saved or given up.</summary>
    public void Delete()
    {
        lock (gate)
        {
            if (Path is { } path && path == project.Path) RescuedScenes.Keep(path);   // the user has saved to it
            else if (Path != null) RescuedScenes.Delete(Path);
            Use(null);
        }
    }
}
