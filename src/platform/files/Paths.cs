namespace Tovix.Platform;

/// <summary>The program's folders, and validation of untrusted file names.</summary>
public static class Paths
{
    const int MaxNameLength = 1024;
    const int MaxLinks = 40;
    static string? data;

    /// <summary>The writable data folder, created on first use. Some files are stored next to it, for example in "../tmp".</summary>
    public static string Data
    {
        get => data ??= CreateFolder(Path.Combine(UserFolder(Environment.SpecialFolder.LocalApplicationData), "tovix", "files"));
        set => data = CreateFolder(value);
    }

    /// <summary>The "app" folder next to <see cref="Data"/>.</summary>
    public static string App => Path.GetFullPath(Path.Combine(Data, "..", "app"));

    /// <summary>The user's pictures folder. It may not exist yet.</summary>
    public static string Pictures { get => field ??= UserFolder(Environment.SpecialFolder.MyPictures); set; }

    /// <summary>The read-only folder of the executable and its packages.</summary>
    public static string Program => AppContext.BaseDirectory;

    /// <summary>The read-only folder of loose files that ship with the program.</summary>
    public static string Shipped => Path.Combine(Program, "files");

    /// <summary>
    /// Resolves an untrusted name, such as one from a scene file or a server, below <paramref name="root"/>. Returns null unless it is a
    /// plain relative path separated by "/" and no symbolic link leads it out of the root.
    /// </summary>
    public static string? Inside(string root, string? name)
    {
        if (!IsPlainRelativePath(name)) return null;
        try
        {
            var fullRoot = Path.GetFullPath(root);
            var path = Path.Combine(fullRoot, name!.Replace('/', Path.DirectorySeparatorChar));
            return ResolveLinks(path) is { } realPath && ResolveLinks(fullRoot) is { } realRoot && IsBelow(realPath, realRoot)
                ? path
                : null;
        }
        catch (Exception e) when (Files.IsFileSystemError(e))
        {
            return null;
        }
    }

    static bool IsPlainRelativePath(string? name)
    {
        if (string.IsNullOrEmpty(name) || name.Length > MaxNameLength) return false;
        if (name.Length > 1 && name[1] == ':' && char.IsAsciiLetter(name[0])) return false;
        foreach (var c in name)
            if (c == '\\' || char.IsControl(c)) return false;
        foreach (var segment in name.Split('/'))
            if (segment is "" or "." or ".." || OperatingSystem.IsWindows() && IsInvalidOnWindows(segment)) return false;
        return true;
    }

    static bool IsInvalidOnWindows(string segment) =>
        segment[^1] is '.' or ' ' || segment.AsSpan().IndexOfAny(Path.GetInvalidFileNameChars()) >= 0;

    static bool IsBelow(string path, string realRoot) =>
        path.StartsWith(Path.TrimEndingDirectorySeparator(realRoot) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    /// <summary>Whether the path is the folder or lies inside it, once all symbolic links are resolved.</summary>
    public static bool IsWithin(string path, string folder) =>
        ResolveLinks(Path.GetFullPath(path)) is { } realPath && ResolveLinks(Path.GetFullPath(folder)) is { } realFolder
        && (realPath == realFolder || IsBelow(realPath, realFolder));

    // Resolves every symbolic link in a full path, or returns null for a loop. Not ResolveLinkTarget: that follows only the last segment,
    // and any folder in the path may be a link.
    internal static string? ResolveLinks(string path)
    {
        var resolved = Path.GetPathRoot(path)!;
        var remaining = new Stack<string>(ReversedSegments(path[resolved.Length..]));
        for (var links = 0; remaining.TryPop(out var segment);)
        {
            if (segment == "..")
            {
                resolved = Path.GetDirectoryName(resolved) ?? resolved;
                continue;
            }
            var next = Path.Combine(resolved, segment);
            if (new FileInfo(next).LinkTarget is not { } target)
            {
                resolved = next;
                continue;
            }
            if (++links > MaxLinks) return null;
            if (Path.IsPathRooted(target)) resolved = Path.GetPathRoot(target)!;
            foreach (var step in ReversedSegments(target[(Path.GetPathRoot(target)?.Length ?? 0)..])) remaining.Push(step);
        }
        return resolved;

        static IEnumerable<string> ReversedSegments(string path) =>
            path.Split(Path.DirectorySeparatorChar).Where(static p => p is not ("" or ".")).Reverse();
    }

    static string UserFolder(Environment.SpecialFolder kind)
    {
        var folder = Environment.GetFolderPath(kind, Environment.SpecialFolderOption.DoNotVerify);
        return folder != "" ? folder : Path.GetTempPath();
    }

    static string CreateFolder(string folder)
    {
        folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        try { Directory.CreateDirectory(folder); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Not logged, because the log file is in this folder.
            Log.Print($"{folder} cannot be used as data folder: {e.Message}");
        }
        return folder;
    }
}
