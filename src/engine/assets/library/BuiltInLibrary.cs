/*
 * Answers requests to the "library" address from the package files under PackagePaths.Shipped, in
 * the form that LabAssetsTools expects of a server. A client asks for the folder tree, then for a
 * package's checksum and url, and then fetches that url, which leads back to Answer. Register
 * makes the address known, so it comes before the first request.
 */
using System.Text.Json.Nodes;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Serves the asset library's HTTP API from the packages shipped with the program.</summary>
static class BuiltInLibrary
{
    public const string Address = "library:";
    const string FilesPrefix = "files/";
    const string Extension = ".txb";

    static BuiltInLibrary() => Http.Answer("library", Answer);

    /// <summary>Forces the static constructor to run, which registers the address once.</summary>
    public static void Register() { }

    /// <summary>
    /// If Find returns null, the guard fails and the request falls through to the 404.
    /// </summary>
    static HttpReply Answer(HttpRequest request) => request.Path switch
    {
        "assets/get-assets-tree" => Reply(new(BuildTree().Select(static folder =>
            KeyValuePair.Create(folder.Key, (JsonNode?)new JsonArray([.. folder.Value.Select(static name => (JsonNode)name)]))))),
        "assets/get-assets" when Find(request.Fields.GetValueOrDefault("name")) is { } file =>
            Reply(new JsonObject { ["md5"] = Checksum(file), ["url"] = $"{Address}/{FilesPrefix}{request.Fields["name"]}" }),
        var path when path.StartsWith(FilesPrefix) && Find(path[FilesPrefix.Length..]) is { } file => new(200, File.ReadAllBytes(file)),
        var path => HttpReply.Failed($"The library has no {path}", 404),
    };

    /// <summary>
    /// LabAssetsTools.Ask reads the "data" member and treats an answer without it as none.
    /// </summary>
    static HttpReply Reply(JsonObject data) => new(new JsonObject { ["data"] = data }.ToJsonString());

    /// <summary>Maps every folder to the names of its direct entries.</summary>
    public static Dictionary<string, string[]> BuildTree()
    {
        var tree = new Dictionary<string, string[]>();
        if (Directory.Exists(PackagePaths.Shipped)) Add(new(PackagePaths.Shipped), LabAssetsTools.Root);
        return tree;

        void Add(DirectoryInfo folder, string key)
        {
            var entries = folder.GetFileSystemInfos()
                .Where(static e => e is DirectoryInfo || e.Extension == Extension)
                .OrderBy(static e => e.Name, StringComparer.Ordinal)
                .ToArray();
            tree[key] = [.. entries.Select(static e => e.Name)];
            // Keys keep a trailing slash because LabAssetsTools.GetAssets looks folders up that
            // way: pro/chair.txb is listed as "chair.txb" under "ruruzadi/android/pro/".
            foreach (var subfolder in entries.OfType<DirectoryInfo>()) Add(subfolder, $"{key}{subfolder.Name}/");
        }
    }

    /// <summary>
    /// Looks "ruruzadi/android/pro/chair.txb" up as "pro/chair". A name without that root or
    /// extension gives null.
    /// </summary>
    static string? Find(string? name) =>
        name?.StartsWith(LabAssetsTools.Root) == true && name.EndsWith(Extension)
            ? PackagePaths.FindShipped(name[LabAssetsTools.Root.Length..^Extension.Length])
            : null;

    /// <summary>
    /// The letter case must stay the same, since LabAssetsTools compares this with its stored
    /// checksum as exact text.
    /// </summary>
    static string Checksum(string file) => Convert.ToHexStringLower(Md5.Hash(File.ReadAllBytes(file)));
}
