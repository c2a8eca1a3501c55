using RuruzAdi;
using Tovix.Platform;

namespace Tovix.App;

/// <summary>Asks for a file of one kind with the system's dialog. If there is none, a folder in the data folder is used.</summary>
sealed class FileChooser(string extension, string folderName)
{
    const int ProbeBytes = 16 << 20;   // more than most scenes and pictures take; a nearly full disk has room for a few bytes

    public static readonly FileChooser Scenes = new("tovix3d", "scenes");
    public static readonly FileChooser Pictures = new("png", "pictures");

    string Folder => Path.Combine(Paths.Data, folderName);

    /// <summary>Returns null if the user cancels.</summary>
    public async Task<string?> ChooseToOpen(string? current)
    {
        var (path, hasDialog) = await Show(Dialogs.Open, current);
        if (hasDialog) return path;
        var files = Directory.Exists(Folder) ? new DirectoryInfo(Folder).GetFiles($"*.{extension}") : [];
        if (files.Length == 0)
        {
            EventManager.Tips($"{Folder} 中还没有场景，也可以把场景文件拖入窗口");
            return null;
        }
        var newestFirst = files.OrderByDescending(static file => file.LastWriteTimeUtc).Select(static file => file.FullName);
        return await Question.Pick("打开场景", [.. newestFirst]);
    }

    /// <summary>Returns null if the user cancels.</summary>
    public async Task<string?> ChooseToSave(Project project)
    {
        var (path, hasDialog) = await Show(Dialogs.Save, Path.ChangeExtension(project.Path ?? project.Name, extension));
        if (!hasDialog) return UnusedPath(project.Name);
        if (path == null || path.EndsWith($".{extension}", StringComparison.OrdinalIgnoreCase)) return path;
        // The dialog has confirmed only the name as it was typed.
        path += $".{extension}";
        return File.Exists(path) && await Question.Ask($"{Path.GetFileName(path)} 已存在", "覆盖") == null ? null : path;
    }

    Task<(string? Path, bool HasDialog)> Show(Action<string, Action<string?>, string?, Action?> dialog, string? location)
    {
        var result = new TaskCompletionSource<(string?, bool)>();
        dialog(extension, path => result.SetResult((path, true)), location, () => result.SetResult((null, false)));
        return result.Task;
    }

    /// <summary>Returns the path of a file that does not exist yet, in the given folder or in the one below the data folder.</summary>
    public string UnusedPath(string name, string? folder = null)
    {
        folder ??= Folder;
        Files.CreateFolder(folder);
        return Enumerable.Range(1, int.MaxValue - 1)
            .Select(n => Path.Combine(folder, n == 1 ? $"{name}.{extension}" : $"{name} {n}.{extension}"))
            .First(static path => !Path.Exists(path));
    }

    /// <summary>Explains to the user why the file cannot be written. Returns null if nothing seems to prevent it.</summary>
    public static string? WhyUnwritable(string path)
    {
        var folder = Path.GetDirectoryName(path);
        if (Directory.Exists(path)) return $"{path} 是一个文件夹";
        if (!Directory.Exists(folder)) return $"文件夹 {folder} 不存在";
        if (new FileInfo(path) is { Exists: true, IsReadOnly: true }) return $"{path} 是只读文件";
        try
        {
            using var probe = File.Create(Path.Combine(folder, Path.GetRandomFileName()), 0, FileOptions.DeleteOnClose);
            probe.Write(new byte[ProbeBytes]);
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return $"文件夹 {folder} 不可写入或磁盘已满";
        }
    }
}
