using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The kinds of resources. Their names are also folders of the download cache.</summary>
public enum RES_TYPE { actor, obj, pose, shader, zip, anim, mat, scene, texture }

/// <summary>One record of the legacy resource catalogue, res.json.</summary>
public sealed class ResObject
{
    // Private, so that a catalogue cannot set it.
    string? localFile;

    /// <summary>The path relative to the download address, such as "ch/basic/1001.txb".</summary>
    public string uri { get; set; } = "";
    public string display_name { get; set; } = "";
    public string name { get; set; } = "";
    public string id { get; set; } = "";
    /// <summary>The last element of <see cref="uri"/> without its extension.</summary>
    public string file_name { get; set; } = "";
    /// <summary><see cref="uri"/> without its extension.</summary>
    public string url { get; set; } = "";

    /// <summary>Where the resource lies once it has been downloaded.</summary>
    public string CachePath => localFile ?? PathTools.GetFileCache(uri);

    /// <summary>The kind that the first folder stands for; null if it is none of the known ones.</summary>
    public RES_TYPE? Kind => uri.Split('/')[0] switch
    {
        "ch" => RES_TYPE.actor,
        "pro" => RES_TYPE.obj,
        "bg" => RES_TYPE.scene,
        var folder => Enum.GetNames<RES_TYPE>().Contains(folder) ? Enum.Parse<RES_TYPE>(folder) : null,
    };

    /// <summary>A record for a cached file that need not be in the catalogue.</summary>
    public static ResObject Of(FileInfo file) =>
        new() { localFile = file.FullName, file_name = Path.GetFileNameWithoutExtension(file.Name) };

    /// <summary>Sets the fields that follow from the uri. Returns false unless it names a file in a folder of the cache.</summary>
    internal bool DeriveNames()
    {
        if (Paths.Inside(PathTools.FileCache, uri) == null || !uri.Contains('/') || !Path.HasExtension(uri)) return false;
        file_name = Path.GetFileNameWithoutExtension(uri);
        url = uri[..uri.LastIndexOf('.')];
        return true;
    }
}
