using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Where packages lie: in the cache of the library, elsewhere in the data folder, or beside the program. Scene files name
/// those of the library without any root, "pro/chair", so that they open on every machine.
/// </summary>
public static class PackagePaths
{
    const string CacheFolder = "dazovuvo_didi_raded", Extension = ".txb";

    public static string Cache => Path.Combine(Paths.Data, CacheFolder);
    public static string Shipped => Path.Combine(Paths.Program, "library");

    /// <summary>How a record names the file.</summary>
    public static string ToStored(string path) => LibraryPath(path) ?? path;

    /// <summary>
    /// The file that a command or a record means, whichever machine wrote it: by its path in the library, or by the whole
    /// path if that lies in one of the program's own folders. Null for all else.
    /// </summary>
    public static string? Find(string path)
    {
        if (LibraryPath(path) is { } inLibrary)
        {
            var cached = Paths.Inside(Cache, inLibrary + Extension);
            return File.Exists(cached) ? cached : Paths.Inside(Shipped, inLibrary + Extension) is { } shipped && File.Exists(shipped) ? shipped : cached;
        }
        return RelativeTo(Paths.Data, path) is { } relative ? Paths.Inside(Paths.Data, relative) : null;
    }

    /// <summary>"pro/chair", from whatever root and with or without ending; null when the file is in no library.</summary>
    static string? LibraryPath(string path)
    {
        path = path.Replace('\\', '/');   // a scene may come from another system
        var cache = path.LastIndexOf(CacheFolder + "/", StringComparison.Ordinal);
        var relative = cache >= 0 ? path[(cache + CacheFolder.Length + 1)..] : RelativeTo(Shipped, path) ?? path;
        while (relative.EndsWith(Extension, StringComparison.OrdinalIgnoreCase)) relative = relative[..^Extension.Length];   // old records may bear it twice
        return Path.IsPathRooted(relative) || relative == "" || relative.Contains(':') ? null : relative;
    }

    static string? RelativeTo(string root, string path)
    {
        root = root.Replace('\\', '/').TrimEnd('/') + "/";
        return path.Replace('\\', '/') is var normalized && normalized.StartsWith(root, StringComparison.Ordinal) ? normalized[root.Length..] : null;
    }
}
