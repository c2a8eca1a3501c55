using Google.Protobuf;
using Tovix.Platform;
using Tovix3;

namespace Tovix.App;

/// <summary>
/// The file that holds the open scene's unsaved work until that is saved or given up. It is written while people work, because the program
/// may end without notice. Each start offers all such files, except those that other copies of the program are using.
/// </summary>
sealed class UnsavedFile(Project project)
{
    const string NameSuffix = "（退出时自动保存）";
    const int MaxNameLength = 50;   // with the suffix, file systems allow 70 Chinese characters

    readonly Lock gate = new();   // Backups are written on another thread.
    FileStream? file;   // stays open, which tells the other copies that it is in use

    /// <summary>Null while there is none.</summary>
    public string? FilePath => file?.Name;

    /// <summary>Called when the work has been saved, given up or left to the next start. Set it before the first frame.</summary>
    public Action? Released { private get; set; }

    /// <summary>Whether the last attempt to write it has failed.</summary>
    public bool HasFailed { get; private set; }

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
            .Where(IsLeft)
            .OrderByDescending(File.GetLastWriteTimeUtc)];
    }

    // Another copy of the program may be using the file, another user may have written it, or it may be an ordinary scene by now.
    static bool IsLeft(string path)
    {
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
            return TovixScene.Parser.ParseFrom(file).Project?.Unsaved != null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>Puts away what the user does not want to open, unless another copy of the program has opened it meanwhile.</summary>
    public static void Refuse(IEnumerable<string> paths)
    {
        using var shared = DataLock.Take();
        foreach (var path in paths.Where(IsLeft))
            Guard.Run("Putting unsaved work away", path, static path =>
                File.Move(path, FileChooser.Scenes.UnusedPath(Path.GetFileNameWithoutExtension(path), RefusedFolder)));
    }

    /// <summary>Writes the unsaved changes, if there are any. Returns false if that failed in all folders.</summary>
    public bool Write()
    {
        lock (gate)
        {
            try
            {
                Synchronize();
                HasFailed = false;
            }
            catch (Exception e)
            {
                if (!HasFailed) Log.Error("Unsaved changes could not be written", e);   // not at every attempt
                HasFailed = true;
            }
            return !HasFailed;
        }
    }

    void Synchronize()
    {
        if (project.Changes.FindUnsaved() is not { } changed)
        {
            Delete();
            return;
        }
        var scene = new TovixScene(changed) { Project = project.UnsavedSettings };
        // Copies of the program that are ended together must not choose the same name, or offer a file that is being replaced.
        using var shared = DataLock.Take();
        var bytes = scene.ToByteArray();
        var path = Places().FirstOrDefault(CanStore) ?? throw new IOException("no folder has room for them");
        if (path != FilePath) Delete();
        Use(path);

        bool CanStore(string place)
        {
            try
            {
                Files.Store(place, bytes, createFolder: false);
                return true;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                if (!HasFailed) Log.Error($"{place} could not be written: {e.Message}");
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

    /// <summary>
    /// Goes on with the work in a file. If another copy of the program uses that file, and thus may delete it, the work gets its own.
    /// </summary>
    public void Resume(string path)
    {
        lock (gate)
        {
            if (Find().Contains(path)) Use(path);
            else Write();
        }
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
            Released?.Invoke();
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
