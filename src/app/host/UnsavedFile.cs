using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>
/// The file that holds the open scene's unsaved work until that is saved or given up. It is written while people work, because the program
/// may end without notice. Each start offers all such files, except those that other copies of the program are using.
/// </summary>
sealed class UnsavedFile(Project project)
{
    const string NameSuffix = "（退出时自动保存）";
    const int MaxNameLength = 50;   // with the suffix, file systems allow 70 Chinese characters
    const double BackupSeconds = 10;

    readonly Lock gate = new();   // Backups are written on another thread.
    FileStream? file;   // stays open, which tells the other copies that it is in use
    bool isBackupDue;
    double nextBackupTime;

    /// <summary>Null while there is none.</summary>
    public string? FilePath => file?.Name;

    static string MainFolder => Path.Combine(Paths.Data, "unsaved");

    /// <summary>Where files are kept that the user did not want to open.</summary>
    public static string RefusedFolder => Path.Combine(MainFolder, "refused");

    /// <summary>Where unsaved work lies. The last folders serve if there is no room in the first one.</summary>
    static IEnumerable<string> Folders
    {
        get
        {
            Files.CreateFolder(MainFolder);
            string[] all = [MainFolder, Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), Path.GetTempPath()];
            return all.Where(Directory.Exists);
        }
    }

    /// <summary>Returns the files that can be offered, the latest first.</summary>
    public static List<string> Find()
    {
        using var shared = DataLock.Take();
        return [.. Folders.SelectMany(static folder => Directory.EnumerateFiles(folder, $"*{NameSuffix}*", new EnumerationOptions()))
            .Where(static path => IsFree(path) && IsUnsaved(path))
            .OrderByDescending(File.GetLastWriteTimeUtc)];
    }

    // Other users can read what lies in the temporary folder, but not write it.
    static bool IsFree(string path)
    {
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    }

    // The user may have saved a scene under such a name.
    static bool IsUnsaved(string path) => ProtocalTools.ReadMsgFromFile<TovixScene>(path)?.Project?.Unsaved != null;

    /// <summary>Puts away what the user does not want to open, unless another copy of the program has opened it meanwhile.</summary>
    public static void Refuse(IEnumerable<string> paths)
    {
        using var shared = DataLock.Take();
        Files.CreateFolder(RefusedFolder);
        foreach (var path in paths.Where(IsFree))
        {
            var name = Path.GetFileNameWithoutExtension(path);
            try { File.Move(path, FileChooser.Scenes.UnusedPath(name, RefusedFolder)); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"{path} stays: {e.Message}"); }
        }
    }

    /// <summary>Call once per frame.</summary>
    public void Update(bool mayHaveChanged)
    {
        isBackupDue |= mayHaveChanged && project.Changes.ArePersonal;
        if (!isBackupDue || Clock.AnimationSeconds < nextBackupTime) return;
        isBackupDue = false;
        nextBackupTime = Clock.AnimationSeconds + BackupSeconds;
        _ = Task.Run(Write);
    }

    /// <summary>Writes the unsaved changes, if there are any. Returns false if that failed in all folders.</summary>
    public bool Write()
    {
        lock (gate)
        {
            if (project.Changes.FindUnsaved() is not { } changed)
            {
                Delete();
                return true;
            }
            try
            {
                var scene = new TovixScene(changed) { Project = project.UnsavedSettings };
                // Copies of the program that are ended together must not choose the same name, or offer a file that is being replaced.
                using var shared = DataLock.Take();
                if (Places().FirstOrDefault(place => ProtocalTools.WriteMsgToFile(place, scene)) is not { } path) return false;
                if (path != FilePath) Delete();
                Use(path);
                return true;
            }
            catch (Exception e)
            {
                Log.Error("Unsaved changes could not be written", e);
                return false;
            }
        }
    }

    IEnumerable<string> Places()
    {
        if (FilePath != null) yield return FilePath;
        var name = project.Name[..Math.Min(project.Name.Length, MaxNameLength)] + NameSuffix;
        foreach (var folder in Folders) yield return FileChooser.Scenes.UnusedPath(name, folder);
    }

    /// <summary>Goes on with the work in a file. One that is not offered stays as it is, and the next backup makes another.</summary>
    public void Resume(string path)
    {
        lock (gate)
            if (Find().Contains(path)) Use(path);
    }

    void Use(string path)
    {
        Release();
        file = new(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
    }

    /// <summary>Leaves the work to the next start.</summary>
    public void Release()
    {
        lock (gate)
        {
            file?.Dispose();
            file = null;
        }
    }

    /// <summary>Call when the work has been saved or given up.</summary>
    public void Delete()
    {
        lock (gate)
        {
            if (FilePath is { } path && path != project.Path) Files.TryDelete(path);   // the user may have saved to it
            Release();
        }
    }
}
