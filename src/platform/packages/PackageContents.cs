namespace Tovix.Platform;

/// <summary>package.json: what a package holds, in order.</summary>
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
    /// <summary>The entry in the archive.</summary>
    public string file = "";
    /// <summary>Textures: with smaller copies for far away surfaces. Look-up pictures go without.</summary>
    public bool mips = true;

    /// <summary>Without folders and ending.</summary>
    internal string ShortName => Path.GetFileNameWithoutExtension(name);

    /// <summary>A full name or its last part, with or without ending, whatever the letter case.</summary>
    public bool IsCalled(string asked, bool fullOnly = false)
    {
        return Fits(name) || !fullOnly && Fits(name[(name.LastIndexOf('/') + 1)..]);

        bool Fits(string own) => own.Equals(asked, StringComparison.OrdinalIgnoreCase)
            || own.LastIndexOf('.') is > 0 and var dot && dot > own.LastIndexOf('/') && own.AsSpan(0, dot).Equals(asked, StringComparison.OrdinalIgnoreCase);
    }
}
