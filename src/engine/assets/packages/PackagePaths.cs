using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Locates packages in the library cache, elsewhere in the data folder, or next to the program. Scene files store library packages
/// as relative paths such as "pro/chair", so that they open on any machine.
/// </summary>
public static class PackagePaths
{
    const string CacheFolder = "dazovuvo_didi_raded";
    const string Extension = ".txb";

    public static string Cache => Path.Combine(Paths.Data, CacheFolder);
    public static string Shipped => Path.Combine(Paths.Program, "library");

    /// <summary>Returns the form of the path that scene files store.</summary>
    public static string ToStored(string path) => LibraryPath(path) ?? path;

    /// <summary>Like <see cref="ToStored"/>, but with the extension that distinguishes a package from other files.</summary>
    public static string ToStoredFile(string path) => Path.ChangeExtension(ToStored(path), Extension);

    public static bool IsPackage(string path) => path.EndsWith(Extension, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Resolves a path from a command or scene file, which may have been written on another machine. Library paths and absolute
    /// paths inside the program's own folders are accepted; anything else returns null. A shipped package replaces a broken cached one,
    /// and all that the built-in library has copied into the cache, because an update of the program changes only the shipped packages.
    /// </summary>
    public static string? Find(string path)
    {
        if (LibraryPath(path) is { } inLibrary)
        {
            var cached = Paths.Inside(Cache, inLibrary + Extension);
            if (!LabServerTools.IsBuiltIn && File.Exists(cached) && Package.IsReadable(cached)) return cached;
            return FindShipped(inLibrary) ?? cached;
        }
        return Within(Paths.Data) ?? Within(Paths.Shipped);

        string? Within(string root) => RelativeTo(root, path) is { } relative ? Paths.Inside(root, relative) : null;
    }

    /// <summary>
    /// Returns the file of a package that came with the program, or null. Scenes and hosts may know a package by a folder that it has left
    /// since, so it is also searched for by its name in all folders of its type.
    /// </summary>
    public static string? FindShipped(string inLibrary)
    {
        if (Paths.Inside(Shipped, inLibrary + Extension) is not { } file) return null;
        if (File.Exists(file)) return file;
        var folder = Path.Combine(Shipped, inLibrary.Split('/')[0]);
        if (!Directory.Exists(folder)) return null;
        var name = Path.GetFileName(file);
        var files = Directory.EnumerateFiles(folder, "*" + Extension, SearchOption.AllDirectories);
        return files.FirstOrDefault(f => Path.GetFileName(f) == name);
    }

    /// <summary>Strips the root and extension, giving for example "pro/chair". Returns null if the file is not in a library.</summary>
    static string? LibraryPath(string path)
    {
        path = path.Replace('\\', '/');   // the scene may come from another operating system
        var cache = path.LastIndexOf(CacheFolder + "/", StringComparison.Ordinal);
        var relative = cache >= 0 ? path[(cache + CacheFolder.Length + 1)..] : RelativeTo(Shipped, path) ?? path;
        // Old records may have the extension twice.
        while (relative.EndsWith(Extension, StringComparison.OrdinalIgnoreCase)) relative = relative[..^Extension.Length];
        return Path.IsPathRooted(relative) || relative == "" || relative.Contains(':') ? null : relative;
    }

    static string? RelativeTo(string root, string path)
    {
        root = root.Replace('\\', '/').TrimEnd('/') + "/";
        var normalized = path.Replace('\\', '/');
        return normalized.StartsWith(root, StringComparison.Ordinal) ? normalized[root.Length..] : null;
    }
}
