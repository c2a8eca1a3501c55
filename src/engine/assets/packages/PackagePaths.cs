using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Where packages lie: in the cache of the library, elsewhere in the data folder, or beside the program. Scene files name
/// those of the library without any root, "pro/chair", so that they open on every machine.
/// </summary>
public static class PackagePaths
{
    const string CacheFolder = "dazovuvo_didi_raded", Ending = ".txb";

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
            var cached = Paths.Inside(Cache, inLibrary + Ending);
            return File.Exists(cached) ? cached : Paths.Inside(Shipped, inLibrary + Ending) is { } shipped && File.Exists(shipped) ? shipped : cached;
        }
        return Below(Paths.Data, path) is { } own ? Paths.Inside(Paths.Data, own) : null;
    }

    /// <summary>"pro/chair", from whatever root and with or without ending; null when the file is in no library.</summary>
    static string? LibraryPath(string path)
    {
        path = path.Replace('\\', '/');   // a scene may come from another system
        var cache = path.LastIndexOf(CacheFolder + "/", StringComparison.Ordinal);
        var inside = cache >= 0 ? path[(cache + CacheFolder.Length + 1)..] : Below(Shipped, path) ?? path;
        while (inside.EndsWith(Ending, StringComparison.OrdinalIgnoreCase)) inside = inside[..^Ending.Length];   // old records may bear it twice
        return Path.IsPathRooted(inside) || inside == "" || inside.Contains(':') ? null : inside;
    }

    static string? Below(string root, string path)
    {
        root = root.Replace('\\', '/').TrimEnd('/') + "/";
        return path.Replace('\\', '/') is var plain && plain.StartsWith(root, StringComparison.Ordinal) ? plain[root.Length..] : null;
    }
}
