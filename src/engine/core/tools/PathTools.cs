using Tovix.Platform;

namespace RuruzAdi;

/// <summary>File locations in the program's folders, and root paths of its resources.</summary>
public static class PathTools
{
    public const string PATH_PREFAB_UI = "ui";
    public const string PATH_PREFAB_FUN = "Prefab/Behaviour";
    public const string PATH_SPRITE = "Sprite/";
    public const string PATH_SPRITE_UI = PATH_SPRITE + "UI/";
    public const string PATH_TEXTURE = "Texture/";

    /// <summary>The download cache of the resource catalogue.</summary>
    public static string FileCache => Path.Combine(Paths.Data, "file_cache");

    /// <summary>
    /// The cache path of a catalogue file, or of the cache folder for "". Logs an error and returns "" if the name would escape the folder.
    /// </summary>
    public static string GetFileCache(string name)
    {
        var folder = Path.Combine(FileCache, "android");
        if (name == "") return folder + "/";
        if (Paths.Inside(folder, name) is { } path) return path;
        LogTools.LogError($"\"{name}\" is no name for a downloaded file");
        return "";
    }

    public static string GetAnimationSaveFolder() => $"{Paths.Data}/animation_save/";
    public static string GetSavePath() => $"{Paths.Data}/Save/UserData.dat";
    public static string GetStreamAsset(string name) => $"{Paths.Shipped}/{name}";
    public static string GetAsset(string name) => GetStreamAsset(name);
    public static string GetPersitent(string name) => $"{Paths.Data}/{name}";
    public static string GetEditorAsset(string name) => $"Assets/assets/{name}";
    public static string GetPrefabPath(string name) => $"{PATH_PREFAB_FUN}/{name}";

    /// <summary>Creates the folder that contains the file.</summary>
    public static void CheckDirectory(string path)
    {
        try { Directory.CreateDirectory(path[..path.LastIndexOf('/')]); }
        catch (Exception e) { LogTools.LogError(e, "路径出错:" + path); }
    }

    /// <summary>Also creates the file's folder, so that a missing file can be written next.</summary>
    public static bool CheckFileExist(string path)
    {
        CheckDirectory(path);
        return File.Exists(path);
    }

    /// <summary>Returns false if there was no such file.</summary>
    public static bool DeleteFile(string path)
    {
        if (!CheckFileExist(path)) return false;
        File.Delete(path);
        return true;
    }

    /// <summary>Creates the folder if it is missing, and lists its files as <see cref="SearchAllFile"/> does.</summary>
    public static List<FileInfo> GetDirAllFileSystemInfos(string folder)
    {
        var files = new List<FileInfo>();
        SearchAllFile(Directory.CreateDirectory(folder), files);
        return files;
    }

    /// <summary>Appends the files in the folder and its subfolders to the list. Skips links to folders.</summary>
    public static void SearchAllFile(DirectoryInfo folder, List<FileInfo> files)
    {
        foreach (var entry in folder.EnumerateFileSystemInfos())
            if (entry is DirectoryInfo { LinkTarget: null } below) SearchAllFile(below, files);
            else if (entry is FileInfo file && !file.Name.Contains(".DS_Store")) files.Add(file);
    }
}
