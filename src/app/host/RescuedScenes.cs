using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>
/// Unsaved work that was written because its scene had to go, or may have to. What had to go lies beside the file that it changes, or else
/// in the first folder where there is room, and never replaces a file. The next start offers it, and the next save puts it into the file
/// that it changes. It is deleted once the work is saved, and put away if the user refuses it.
/// </summary>
static class RescuedScenes
{
    const string NameSuffix = "（退出时自动保存）";

    /// <summary>Where the scenes lie that are being edited, and those that the user did not want to open.</summary>
    public static string HiddenFolder => Path.Combine(Paths.Data, "unsaved");

    /// <summary>Where there may be room if the data folder is full or cannot be written.</summary>
    static IEnumerable<string> LastResorts =>
        new[] { Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), Path.GetTempPath() }.Where(Directory.Exists);

    static string ListFile => Path.Combine(Paths.Data, "rescued.json");

    /// <summary>Returns the file, which no other copy offers while it is open. Null if the scene could not be written anywhere.</summary>
    /// <param name="isBackup">The scene is still being edited.</param>
    public static FileStream? Write(Project project, TovixScene scene, bool isBackup)
    {
        // Copies of the program that are ended together must not choose the same name.
        using var shared = DataLock.Take();
        scene = new(scene) { Project = project.UnsavedSettings };
        var earlier = project.UnsavedFile.Path;
        Files.CreateFolder(HiddenFolder);
        (string? Folder, string Name)[] places = isBackup
            ? [(HiddenFolder, project.Name), (HiddenFolder, Project.Untitled)]
            : [(Path.GetDirectoryName(project.Path), project.Name), (null, Project.Untitled),
                .. LastResorts.Select(static folder => (folder, Project.Untitled))];
        // The other places serve a folder that has gone or is full, and a name that is too long with the suffix.
        var path = isBackup && earlier != null && ProtocalTools.WriteMsgToFile(earlier, scene) ? earlier
            : places.Select(place => TryWrite(scene, place.Folder, place.Name)).FirstOrDefault(static path => path != null);
        if (path == null) return null;
        if (!isBackup) Log.Warn($"Unsaved changes were written to {path}");
        WriteList([.. ReadList().Union([path])]);
        if (earlier != null && earlier != path) Remove(earlier, File.Delete);
        return Open(path);
    }

    static string? TryWrite(TovixScene scene, string? folder, string name)
    {
        var path = FileChooser.Scenes.UnusedPath(name + NameSuffix, folder);
        return ProtocalTools.WriteMsgToFile(path, scene) ? path : null;
    }

    /// <summary>Returns the scenes that the user has neither saved nor refused, without those in use.</summary>
    public static List<string> Find()
    {
        using var shared = DataLock.Take();
        return [.. ReadList().Union(LastResorts.SelectMany(FindIn)).Where(IsFree)];
    }

    /// <summary>Keeps other copies of the program from offering this scene until the result is disposed of, or the process ends.</summary>
    public static FileStream Open(string path) => new(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);

    static bool IsFree(string path)
    {
        if (!File.Exists(path)) return false;
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.None);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { return false; }
    }

    // The list may have been on the same full disk.
    static IEnumerable<string> FindIn(string folder) =>
        Directory.EnumerateFiles(folder, $"*{NameSuffix}*", new EnumerationOptions()).Where(static path => IsOwn(path) && IsUnsaved(path));

    static bool IsOwn(string path) => !new FileInfo(path).IsReadOnly;   // others may use the temporary folder, too

    static bool IsUnsaved(string path) => ProtocalTools.ReadMsgFromFile<TovixScene>(path)?.Project?.Unsaved != null;

    /// <summary>Deletes a scene whose work has been saved elsewhere or given up.</summary>
    public static void Delete(string path)
    {
        using var shared = DataLock.Take();
        Remove(path, File.Delete);
    }

    /// <summary>Does not offer a scene again, because its file is now an ordinary one.</summary>
    public static void Keep(string path)
    {
        using var shared = DataLock.Take();
        Remove(path, static _ => { });
    }

    /// <summary>
    /// Does not offer a scene again, and moves it to where it is not listed among the others. If another copy of the program has opened it
    /// meanwhile, it stays.
    /// </summary>
    public static void PutAway(string path)
    {
        using var shared = DataLock.Take();
        if (IsFree(path)) Remove(path, static path =>
        {
            Directory.CreateDirectory(HiddenFolder);
            File.Move(path, FileChooser.Scenes.UnusedPath(Path.GetFileNameWithoutExtension(path), HiddenFolder));
        });
    }

    static void Remove(string path, Action<string> remove)
    {
        WriteList(ReadList().FindAll(other => other != path));
        try { remove(path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"{path} stays where it is: {e.Message}"); }
    }

    static List<string> ReadList() => Files.Read(ListFile) is { } json ? Json.Read<List<string>>(json, ListFile) ?? [] : [];

    static void WriteList(List<string> paths) => Files.Write(ListFile, Json.Write(paths));
}
