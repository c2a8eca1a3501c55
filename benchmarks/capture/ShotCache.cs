using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tovix.Benchmarks;

/// <summary>
/// Taking pictures takes minutes, so they are kept in obj/ as the points that the network finds in them, for as long as the network, its
/// tracker, the figures and the poses stay the same.
/// </summary>
/// <param name="sources">What these pictures depend on besides.</param>
sealed class ShotCache(string name, params string[] sources)
{
    const string Figures = "src/content/figures";
    const string Poses = Figures + "/poses";

    /// <summary>The folder of the checkout.</summary>
    public static readonly string Root = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));

    static readonly string[] SharedSources =
    [
        "benchmarks/capture", Figures, "src/engine/mocap/detector/networks",
        .. new[] { "BodyTracker", "Crowd", "FollowedPerson", "DetectedPerson", "VisibilityFilter" }
            .Select(static name => $"src/engine/mocap/detector/tracking/{name}.cs"),
    ];

    readonly string path = Path.Combine(Root, "obj", "capture", $"{name}-{Fingerprint([.. SharedSources, .. sources])}.json");

    public bool Exists => File.Exists(path);

    public List<Shot> Read() => JsonSerializer.Deserialize<List<Shot>>(File.ReadAllText(path), Shot.Json)!;

    public void Write(List<Shot> shots)
    {
        var folder = Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        foreach (var outdated in folder.GetFiles($"{name}-*.json")) outdated.Delete();
        File.WriteAllText(path, JsonSerializer.Serialize(shots, Shot.Json));
    }

    static string Fingerprint(string[] sources)
    {
        var files = sources.Select(static source => Path.Combine(Root, source))
            .SelectMany(static path => File.Exists(path) ? [path] : Directory.GetFiles(path, "*.*", SearchOption.AllDirectories))
            .Where(static path => !path.StartsWith(Path.Combine(Root, Poses), StringComparison.Ordinal));
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in files.Order()) hash.AppendData(File.ReadAllBytes(file));
        // Not the poses for two, nor the code that fits poses to the figures.
        var poses = JsonNode.Parse(File.ReadAllText(Path.Combine(Root, Poses + ".json")))!["poses"]!;
        hash.AppendData(Encoding.UTF8.GetBytes(poses.ToJsonString()));
        return Convert.ToHexString(hash.GetHashAndReset())[..12];
    }
}
