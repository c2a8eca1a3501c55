using System.Text.Json.Serialization;

namespace Tovix.Platform;

/// <summary>The manifest, package.json: the package's name and its assets in order.</summary>
public sealed class PackageContents
{
    public const string File = "package.json";

    public string name = "";
    public List<PackageAsset> assets = [];
}

public sealed class PackageAsset
{
    public string name = "";
    /// <summary>One of template, texture, cube, material, profile, text, bytes, data.</summary>
    public string type = "";
    /// <summary>The name of the entry in the zip archive.</summary>
    public string file = "";
    /// <summary>Whether a texture gets mipmaps. Colour lookup tables must not.</summary>
    public bool mips = true;

    /// <summary>The name without folders and extension.</summary>
    internal string ShortName => Path.GetFileNameWithoutExtension(name);

    /// <summary>Matches the full name or its last segment, with or without extension, ignoring case.</summary>
    public bool MatchesName(string query, bool fullOnly = false)
    {
        return Matches(name) || !fullOnly && Matches(name[(name.LastIndexOf('/') + 1)..]);

        bool Matches(string candidate) => candidate.Equals(query, StringComparison.OrdinalIgnoreCase)
            || candidate.LastIndexOf('.') is > 0 and var dot && dot > candidate.LastIndexOf('/')
                && candidate.AsSpan(0, dot).Equals(query, StringComparison.OrdinalIgnoreCase);
    }
}

// Source-generated, because reflection would take 10 ms of the start, which reads three packages.
[JsonSourceGenerationOptions(IncludeFields = true, IgnoreReadOnlyProperties = true,
    GenerationMode = JsonSourceGenerationMode.Metadata)]
[JsonSerializable(typeof(PackageContents))]
[JsonSerializable(typeof(MaterialFile))]
[JsonSerializable(typeof(AnimatorController))]
sealed partial class PackageJson : JsonSerializerContext;
