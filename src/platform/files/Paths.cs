namespace Tovix.Platform;

/// <summary>The program's folders, and the gate for names that come from outside.</summary>
public static class Paths
{
    const int LongestName = 1024, MostLinks = 40;
    static string? data;

    /// <summary>Writable, and there from the first use on. Some files go beside it, as "../tmp".</summary>
    public static string Data
    {
        get => data ??= Prepare(Path.Combine(UserData(), "tovix", "files"));
        set => data = Prepare(value);
    }

    /// <summary>The neighbour of <see cref="Data"/>.</summary>
    public static string App => Path.GetFullPath(Path.Combine(Data, "..", "app"));

    /// <summary>Where the executable and its packages lie; only read.</summary>
    public static string Program => AppContext.BaseDirectory;

    /// <summary>Plain files that come with the program; only read.</summary>
    public static string Shipped => Path.Combine(Program, "files");

    /// <summary>
    /// The full path of a name from a scene file, command, catalogue or server; null when it is not a plain relative
    /// name with "/" between its parts, or when a link on its way leads out of <paramref name="root"/>.
    /// </summary>
    public static string? Inside(string root, string? name)
    {
        if (!IsPlain(name)) return null;
        try
        {
            var home = Path.GetFullPath(root);
            var path = Path.Combine(home, name!.Replace('/', Path.DirectorySeparatorChar));
            return ResolveLinks(path) is { } end && ResolveLinks(home) is { } top && IsBelow(end, top) ? path : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException)
        {
            return null;
        }
    }

    static bool IsPlain(string? name)
    {
        if (string.IsNullOrEmpty(name) || name.Length > LongestName) return false;
        if (name.Length > 1 && name[1] == ':' && char.IsAsciiLetter(name[0])) return false;
        foreach (var c in name)
            if (c == '\\' || char.IsControl(c)) return false;
        foreach (var part in name.Split('/'))
            if (part is "" or "." or ".." || OperatingSystem.IsWindows() && IsBadOnWindows(part)) return false;
        return true;
    }

    static bool IsBadOnWindows(string part) => part[^1] is '.' or ' ' || part.AsSpan().IndexOfAny(Path.GetInvalidFileNameChars()) >= 0;

    static bool IsBelow(string path, string top) =>
        path.StartsWith(Path.TrimEndingDirectorySeparator(top) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    // Part by part: ResolveLinkTarget looks at the last part only, and a folder on the way may be the link.
    internal static string? ResolveLinks(string path)
    {
        var at = Path.GetPathRoot(path)!;
        var left = new Stack<string>(Parts(path[at.Length..]));
        for (var links = 0; left.TryPop(out var part);)
        {
            if (part == "..") { at = Path.GetDirectoryName(at) ?? at; continue; }
            var next = Path.Combine(at, part);
            if (new FileInfo(next).LinkTarget is not { } target) { at = next; continue; }
            if (++links > MostLinks) return null;
            if (Path.IsPathRooted(target)) at = Path.GetPathRoot(target)!;
            foreach (var step in Parts(target[(Path.GetPathRoot(target)?.Length ?? 0)..])) left.Push(step);
        }
        return at;

        static IEnumerable<string> Parts(string path) =>
            path.Split(Path.DirectorySeparatorChar).Where(static p => p is not ("" or ".")).Reverse();
    }

    static string UserData()
    {
        var folder = Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify);
        return folder != "" ? folder : Path.GetTempPath();
    }

    static string Prepare(string folder)
    {
        folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        try { Directory.CreateDirectory(folder); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"{folder} cannot be used as data folder: {e.Message}");   // the log itself lives there
        }
        return folder;
    }
}
