using System.IO.Compression;

namespace Tovix.Platform;

/// <summary>
/// A .txb file: a zip archive of models, textures, tables and texts. It contains no code and is never extracted to disk. Packages are
/// untrusted: a broken one, or one that exceeds its <see cref="MemoryBudget"/>, logs an error and yields null.
/// </summary>
public sealed class Package
{
    const int MaxAssets = 20_000;
    const int MaxManifestBytes = 16 << 20;

    readonly string source;
    readonly ZipArchive archive;
    readonly PackageContents contents;
    readonly Dictionary<(PackageAsset, Type), object?> loaded = [];
    readonly Dictionary<PackageAsset, object?> prepared = [];
    readonly Lock gate = new();   // Prepare runs on a background thread.
    readonly MemoryBudget budget = new();
    bool closed;

    Package(string source, ZipArchive archive, PackageContents contents)
    {
        this.source = source;
        this.archive = archive;
        this.contents = contents;
    }

    /// <summary>The name stored inside the package, such as "ch/movable/a1".</summary>
    public string Name => contents.name;

    /// <summary>The path of the file, or the label that was given for a package in memory.</summary>
    public string Source => source;

    /// <summary>The last segment of <see cref="Name"/>.</summary>
    public string Key => Name[(Name.LastIndexOf('/') + 1)..];

    /// <summary>The full names of the assets, in stored order.</summary>
    public IReadOnlyList<string> Assets => field ??= [.. contents.assets.Select(static a => a.name)];

    public static Package? Open(string path)
    {
        try { return Open(Files.Open(path), path); }
        catch (Exception e) when (Files.IsFileSystemError(e))
        {
            Log.Error($"The package {path} cannot be opened: {e.Message}");
            return null;
        }
    }

    public static Package? Open(byte[] bytes, string source = "from memory") => Open(new MemoryStream(bytes, writable: false), source);

    /// <summary>Whether the file opens as a package. A download may have been cut off, or may be the login page of a network.</summary>
    public static bool IsReadable(string path) => Check(Open(path));

    /// <inheritdoc cref="IsReadable(string)"/>
    public static bool IsReadable(byte[] bytes, string source) => Check(Open(bytes, source));

    static bool Check(Package? opened)
    {
        opened?.Close();
        return opened != null;
    }

    static Package? Open(Stream stream, string source)
    {
        try
        {
            var archive = new ZipArchive(stream, ZipArchiveMode.Read);
            var contents =
                Json.Read<PackageContents>(Read(archive, PackageContents.File, MaxManifestBytes), $"{PackageContents.File} in {source}");
            if (contents != null && Validate(archive, contents) is { } error) throw new InvalidDataException(error);
            if (contents != null) return new(source, archive, contents);
        }
        // The archive, model and image libraries throw almost any exception type on corrupt files, so this class catches all.
        catch (Exception e) { Log.Error($"The package {source} is broken: {e.Message}"); }
        stream.Dispose();
        return null;
    }

    static string? Validate(ZipArchive archive, PackageContents contents)
    {
        if (string.IsNullOrEmpty(contents.name)) return "it has no name";
        if (contents.assets is not { Count: <= MaxAssets }) return "its list of assets is missing or too long";
        foreach (var asset in contents.assets)
        {
            if (asset is not { name.Length: > 0, type: not null, file.Length: > 0 }) return "an asset has no name or file";
            if (archive.GetEntry(asset.file) == null) return $"the file {asset.file} is missing";
        }
        return null;
    }

    /// <summary>
    /// Loads and caches an asset by its full name or, if there is none, by the last segment, with or without extension. A "data" asset
    /// loads as text or as any class with matching fields. A template stays outside the scene; instantiate it with
    /// <see cref="SceneObject.Copy"/>.
    /// </summary>
    public T? Load<T>(string name) where T : class => Load<T>(name, fullOnly: true) ?? Load<T>(name, fullOnly: false);

    internal T? Load<T>(string name, bool fullOnly) where T : class
    {
        foreach (var asset in contents.assets)
            if (asset.MatchesName(name, fullOnly) && Load<T>(asset) is { } found) return found;
        return null;
    }

    /// <summary>Loads all assets of a type, in stored order. "data" assets are included only as text.</summary>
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
            if (loaded.TryGetValue((asset, typeof(T)), out var cached)) return cached as T;
            if (closed) return null;
            T? created = null;
            try
            {
                if (!prepared.Remove(asset, out var decoded)) decoded = Decode(asset, kind);
                created = kind.Create(this, asset, decoded, typeof(T)) as T;
            }
            catch (Exception e) { Log.Error($"{asset.name} in {source} is broken: {e.Message}"); }
            if (budget.IsExceeded)
            {
                // The package is refused as a whole. Dropping the cache frees what it has decoded so far.
                Close();
                loaded.Clear();
                return null;
            }
            loaded[(asset, typeof(T))] = created;
            return created;
        }
    }

    /// <summary>Decodes models and images on a background thread, so that loading them later does not stall a frame.</summary>
    public Task Prepare() => Task.Run(() =>
    {
        foreach (var asset in contents.assets)
            if (AssetKind.Of(asset.type) is { IsSlowToDecode: true } kind)
                lock (gate)
                {
                    try { if (!closed && !prepared.ContainsKey(asset)) prepared[asset] = Decode(asset, kind); }
                    catch (Exception) { }   // The error is reported when the asset is loaded.
                }
    });

    object? Decode(PackageAsset asset, AssetKind kind)
    {
        budget.Reserve(archive.GetEntry(asset.file)!.Length);
        return kind.Decode(Read(archive, asset.file), budget);
    }

    /// <summary>Resolves a reference from a material, profile or template: first in this package, then in the built-in resources.</summary>
    internal T? Find<T>(string name) where T : class => Load<T>(name) ?? Resources.Load<T>(name);

    /// <summary>Closes the archive. Loaded assets stay usable, but <paramref name="withObjects"/> destroys the loaded templates.</summary>
    public void Close(bool withObjects = false)
    {
        lock (gate)
        {
            closed = true;
            archive.Dispose();
            prepared.Clear();
            if (!withObjects) return;
            foreach (var value in loaded.Values) (value as SceneObject)?.DestroyNow();
            loaded.Clear();
        }
    }

    static byte[] Read(ZipArchive archive, string file, int limit = int.MaxValue)
    {
        var entry = archive.GetEntry(file) ?? throw new InvalidDataException($"{file} is missing");
        if (entry.Length > limit) throw new InvalidDataException($"{file} is too long");
        var bytes = new byte[entry.Length];
        using var stream = entry.Open();
        stream.ReadExactly(bytes);   // The declared length is untrusted: extra data is ignored, and missing data throws.
        return bytes;
    }

    public override string ToString() => $"{Name} ({source})";
}
