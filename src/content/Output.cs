using System.Reflection;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Collects the generated content and writes it once all generators have run.</summary>
sealed class Output
{
    readonly SortedDictionary<string, PackageWriter> library = new(StringComparer.Ordinal);
    readonly SortedDictionary<string, byte[]> files = new(StringComparer.Ordinal);

    /// <summary>The package behind <see cref="Resources.Load{T}"/>. Asset names are full paths without extension.</summary>
    public PackageWriter BuiltIn { get; } = new("builtin");

    /// <summary>Returns the library package at a path such as "pro/chair". Its main template is named after the last segment.</summary>
    public PackageWriter Library(string path) => library.TryGetValue(path, out var known) ? known : library[path] = new(path);

    /// <summary>The display names of library folders and packages, by path.</summary>
    public SortedDictionary<string, string> Names { get; } = new(StringComparer.Ordinal);

    /// <summary>Adds a loose file below <see cref="Paths.Shipped"/>.</summary>
    public void File(string path, byte[] bytes) => files.Add(path, bytes);

    /// <summary>Reads an embedded data file of this project by its file name.</summary>
    public static string Data(string name)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream(name)
            ?? throw new FileNotFoundException($"{name} is not a data file of this project");
        return new StreamReader(stream).ReadToEnd();
    }

    public void Write(string folder)
    {
        Directory.CreateDirectory(folder);
        using var outputLock = AcquireLock(folder);
        BuiltIn.AddData("AssetsTreeTrans", Names);
        var outputs = new Dictionary<string, byte[]> { ["builtin.txb"] = BuiltIn.ToBytes() };
        foreach (var (path, bytes) in library.AsParallel().Select(p => (p.Key, p.Value.ToBytes()))) outputs[$"library/{path}.txb"] = bytes;
        foreach (var (path, bytes) in files) outputs[$"files/{path}"] = bytes;

        var known = outputs.Keys.Select(name => Path.GetFullPath(Path.Combine(folder, name))).ToHashSet();
        foreach (var old in Directory.GetFiles(folder, "*", SearchOption.AllDirectories))
            if (!known.Contains(Path.GetFullPath(old))) System.IO.File.Delete(old);
        foreach (var (name, bytes) in outputs) Write(Path.Combine(folder, name), bytes);
    }

    // An unchanged file keeps its timestamp, so that the build does not copy it again.
    static void Write(string path, byte[] bytes)
    {
        if (System.IO.File.Exists(path) && bytes.AsSpan().SequenceEqual(System.IO.File.ReadAllBytes(path))) return;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        if (!Files.Write(path, bytes)) throw new IOException($"{path} cannot be written");
    }

    /// <summary>Takes a lock file, so that concurrent builds write one after the other.</summary>
    static FileStream AcquireLock(string folder)
    {
        var lockPath = Path.TrimEndingDirectorySeparator(folder) + ".lock";
        for (var deadline = Environment.TickCount64 + 60_000; ; Thread.Sleep(50))
            try { return new(lockPath, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            catch (IOException) when (Environment.TickCount64 < deadline) { }
    }
}
