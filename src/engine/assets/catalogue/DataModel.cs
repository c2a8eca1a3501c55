using System.Text.Json;
using Tovix3;

namespace RuruzAdi;

/// <summary>The resource catalogue, the listing of the download cache, and configuration texts.</summary>
public sealed partial class DataModel
{
    Dictionary<string, string> _configs = [];

    /// <summary>The catalogue's records in file order.</summary>
    public IReadOnlyList<ResObject> resList { get; private set; } = [];
    /// <summary>The catalogue's root folder; null until a catalogue has been loaded.</summary>
    public ResFolder? resDict { get; private set; }
    /// <summary>The records by <see cref="ResObject.url"/>. If one repeats, the last wins.</summary>
    public Dictionary<string, ResObject> uriDict { get; } = [];
    /// <summary>The cached files by folder, relative to the cache, as <see cref="ScanLocalDir"/> last found them.</summary>
    public OrderedDictionary<string, List<FileInfo>> localDict { get; } = [];
    /// <summary>Packages that were loaded from cached files, by path. They are unloaded when their file is downloaded again.</summary>
    public Dictionary<string, TovixAsset> bundleList { get; } = [];

    internal void SetCatalogue(List<ResObject> records)
    {
        resList = records;
        resDict = new();
        uriDict.Clear();
        foreach (var record in records)
        {
            record.uri.Split('/')[..^1].Aggregate(resDict, static (folder, name) => folder.SearchPattern(name)).Records.Add(record);
            uriDict[record.url] = record;
        }
    }

    /// <summary>The catalogue's records by kind. Records of an unknown kind are left out.</summary>
    public ILookup<RES_TYPE, ResObject> GetRes() =>
        resList.Where(static record => record.Kind != null).ToLookup(static record => record.Kind!.Value);

    public void ScanLocalDir()
    {
        var files = PathTools.GetDirAllFileSystemInfos(PathTools.FileCache).OrderBy(static file => file.FullName, StringComparer.Ordinal);
        localDict.Clear();
        foreach (var folder in files.GroupBy(FolderInCache)) localDict[folder.Key] = [.. folder];
    }

    static string FolderInCache(FileInfo file) =>
        Path.GetDirectoryName(Path.GetRelativePath(PathTools.FileCache, file.FullName))!.Replace('\\', '/');

    /// <summary>Unloads the package that was loaded from the file, and the objects that were loaded from it.</summary>
    internal void UnloadBundle(string path)
    {
        if (bundleList.Remove(path, out var asset)) asset.bundle.Close(withObjects: true);
    }

    /// <summary>Replaces all configuration texts by those of a JSON object. They stay as they are if it cannot be read.</summary>
    public void SetConfigsData(string? json)
    {
        try { _configs = JsonSerializer.Deserialize<Dictionary<string, string>>(json ?? "") ?? []; }
        catch (JsonException e) { LogTools.LogError("配置解析异常" + e.Message); }
    }

    /// <summary>Returns "" for an unknown name.</summary>
    public string GetConfigWithName(string? name) => _configs.GetValueOrDefault(name ?? "") ?? "";
}
