using System.Reflection;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Collects what the groups make, and writes it once all are done.</summary>
sealed class Output
{
    readonly SortedDictionary<string, PackageWriter> library = new(StringComparer.Ordinal);
    readonly SortedDictionary<string, byte[]> files = new(StringComparer.Ordinal);

    /// <summary>What <see cref="Resources.Load{T}"/> finds; names are full paths without ending.</summary>
    public PackageWriter BuiltIn { get; } = new("builtin");

    /// <summary>A package of the library, "pro/chair". Its main template bears the last part of the path.</summary>
    public PackageWriter Library(string path) => library.TryGetValue(path, out var known) ? known : library[path] = new(path);

    /// <summary>What the menus call a folder or package of the library, by its path.</summary>
    public SortedDictionary<string, string> Names { get; } = new(StringComparer.Ordinal);

    /// <summary>A plain file below <see cref="Paths.Shipped"/>.</summary>
    public void File(string path, byte[] bytes) => files.Add(path, bytes);

    /// <summary>A data file of this project, by its name without folder.</summary>
    public static string Data(string name)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream(name) ?? throw new FileNotFoundException($"{name} is no data file of this project");
        return new StreamReader(stream).ReadToEnd();
    }

    public void Write(string folder)
    {
        Directory.CreateDirectory(folder);
        using var turn = WaitForTurn(folder);
        BuiltIn.AddData("AssetsTreeTrans", Names);
        var made = new Dictionary<string, byte[]> { ["builtin.txb"] = BuiltIn.ToBytes() };
        foreach (var (path, bytes) in library.AsParallel().Select(p => (p.Key, p.Value.ToBytes()))) made[$"library/{path}.txb"] = bytes;
        foreach (var (path, bytes) in files) made[$"files/{path}"] = bytes;

        var known = made.Keys.Select(name => Path.GetFullPath(Path.Combine(folder, name))).ToHashSet();
        foreach (var old in Directory.GetFiles(folder, "*", SearchOption.AllDirectories))
            if (!known.Contains(Path.GetFullPath(old))) System.IO.File.Delete(old);
        foreach (var (name, bytes) in made) Write(Path.Combine(folder, name), bytes);
    }

    // Equal files keep their date, so that nobody copies them again.
    static void Write(string path, byte[] bytes)
    {
        if (System.IO.File.Exists(path) && bytes.AsSpan().SequenceEqual(System.IO.File.ReadAllBytes(path))) return;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        if (!Files.Write(path, bytes)) throw new IOException($"{path} cannot be written");
    }

    /// <summary>Two builds at once write one after the other.</summary>
    static FileStream WaitForTurn(string folder)
    {
        for (var patience = Environment.TickCount64 + 60_000; ; Thread.Sleep(50))
            try { return new(Path.TrimEndingDirectorySeparator(folder) + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            catch (IOException) when (Environment.TickCount64 < patience) { }
    }
}
