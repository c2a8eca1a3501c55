using System.IO.Compression;

namespace Tovix.Platform;

/// <summary>
/// Models, pictures, tables and texts in one .txb file, a zip archive. Data only, and nothing is unpacked to disk.
/// Packages may come from anywhere: what is broken gives null and a log line.
/// </summary>
public sealed class Package
{
    const int MostAssets = 20_000, LongestContents = 16 << 20;

    readonly string source;
    readonly ZipArchive archive;
    readonly PackageContents contents;
    readonly Dictionary<(PackageAsset, Type), object?> loaded = [];
    readonly Dictionary<PackageAsset, object?> prepared = [];
    readonly Lock gate = new();   // Prepare works beside the frame
    readonly MemoryBudget budget = new();
    bool closed;

    Package(string source, ZipArchive archive, PackageContents contents) =>
        (this.source, this.archive, this.contents) = (source, archive, contents);

    /// <summary>The inner name, "ch/movable/a1".</summary>
    public string Name => contents.name;

    /// <summary>The path of the file, or the label that was given for a package in memory.</summary>
    public string Source => source;

    /// <summary>The last part of the name.</summary>
    public string Key => Name[(Name.LastIndexOf('/') + 1)..];

    /// <summary>Full names, in order.</summary>
    public IReadOnlyList<string> Assets => field ??= [.. contents.assets.Select(static a => a.name)];

    public static Package? Open(string path)
    {
        try { return Open(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete), path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException or NotSupportedException)
        {
            Log.Error($"The package {path} cannot be opened: {e.Message}");
            return null;
        }
    }

    public static Package? Open(byte[] bytes, string source = "from memory") => Open(new MemoryStream(bytes, writable: false), source);

    static Package? Open(Stream stream, string source)
    {
        try
        {
            var archive = new ZipArchive(stream, ZipArchiveMode.Read);
            var contents = Json.Read<PackageContents>(Read(archive, PackageContents.File, LongestContents), $"{PackageContents.File} in {source}");
            if (contents != null && Fault(archive, contents) is { } fault) throw new InvalidDataException(fault);
            if (contents != null) return new(source, archive, contents);
        }
        // Here and below: the libraries for archives, models and pictures throw nearly anything at spoiled files.
        catch (Exception e) { Log.Error($"The package {source} is broken: {e.Message}"); }
        stream.Dispose();
        return null;
    }

    static string? Fault(ZipArchive archive, PackageContents contents)
    {
        if (string.IsNullOrEmpty(contents.name)) return "it has no name";
        if (contents.assets is not { Count: <= MostAssets }) return "its list of assets is missing or too long";
        foreach (var asset in contents.assets)
        {
            if (asset is not { name.Length: > 0, type: not null, file.Length: > 0 }) return "an asset has no name or file";
            if (archive.GetEntry(asset.file) == null) return $"the file {asset.file} is missing";
        }
        return null;
    }

    /// <summary>
    /// By full name or its last part, with or without ending; always the same object. Tables ("data") come as any class
    /// with their fields, or as text. Templates wait outside the scene for <see cref="SceneObject.Copy"/>.
    /// </summary>
    public T? Load<T>(string name) where T : class => Load<T>(name, fullOnly: false);

    internal T? Load<T>(string name, bool fullOnly) where T : class
    {
        foreach (var asset in contents.assets)
            if (asset.IsCalled(name, fullOnly) && Load<T>(asset) is { } found) return found;
        return null;
    }

    /// <summary>Everything of a type, in order; tables only as text.</summary>
    public List<T> All<T>() where T : class
    {
        var found = new List<T>();
        foreach (var asset in contents.assets)
            if (AssetKind.Of(asset.type)?.Type is { } type && typeof(T).IsAssignableFrom(type) && Load<T>(asset) is { } one) found.Add(one);
        return found;
    }

    T? Load<T>(PackageAsset asset) where T : class
    {
        if (AssetKind.Of(asset.type) is not { } kind || !kind.CanLoadAs(typeof(T))) return null;
        lock (gate)
        {
            if (loaded.TryGetValue((asset, typeof(T)), out var known)) return known as T;
            if (closed) return null;
            T? made = null;
            try
            {
                if (!prepared.Remove(asset, out var decoded)) decoded = Decode(asset, kind);
                made = kind.Create(this, asset, decoded, typeof(T)) as T;
            }
            catch (Exception e) { Log.Error($"{asset.name} in {source} is broken: {e.Message}"); }
            if (budget.IsExceeded)
            {
                // The package is refused as a whole. Dropping the cache frees what it has decoded so far.
                Close();
                loaded.Clear();
                return null;
            }
            loaded[(asset, typeof(T))] = made;
            return made;
        }
    }

    /// <summary>On another thread: unpacks models and pictures, so that loading them costs the frame little.</summary>
    public Task Prepare() => Task.Run(() =>
    {
        foreach (var asset in contents.assets)
            if (AssetKind.Of(asset.type) is { IsSlowToDecode: true } kind)
                lock (gate)
                {
                    try { if (!closed && !prepared.ContainsKey(asset)) prepared[asset] = Decode(asset, kind); }
                    catch (Exception) { }   // told when it is loaded
                }
    });

    object? Decode(PackageAsset asset, AssetKind kind)
    {
        budget.Reserve(archive.GetEntry(asset.file)!.Length);
        return kind.Decode(Read(archive, asset.file), budget);
    }

    /// <summary>For names inside materials, profiles and templates: of this package, else built in.</summary>
    internal T? Find<T>(string name) where T : class => Load<T>(name) ?? Resources.Load<T>(name);

    /// <summary>What was loaded stays in use, unless <paramref name="withObjects"/> says that its templates go too.</summary>
    public void Close(bool withObjects = false)
    {
        lock (gate)
        {
            closed = true;
            archive.Dispose();
            prepared.Clear();
            if (!withObjects) return;
            foreach (var thing in loaded.Values) (thing as SceneObject)?.DestroyNow();
            loaded.Clear();
        }
    }

    static byte[] Read(ZipArchive archive, string file, int limit = int.MaxValue)
    {
        var entry = archive.GetEntry(file) ?? throw new InvalidDataException($"{file} is missing");
        if (entry.Length > limit) throw new InvalidDataException($"{file} is too long");
        var bytes = new byte[entry.Length];
        using var stream = entry.Open();
        stream.ReadExactly(bytes);   // the length is only what the archive says: more is left, less is an error
        return bytes;
    }

    public override string ToString() => $"{Name} ({source})";
}
