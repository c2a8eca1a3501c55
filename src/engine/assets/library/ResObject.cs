namespace RuruzAdi;

/// <summary>One record of the legacy resource catalogue, res.json.</summary>
public sealed class ResObject
{
    /// <summary>The path relative to the download cache.</summary>
    public string uri { get; set; } = "";
    public string display_name { get; set; } = "";
    public string name { get; set; } = "";
    public string id { get; set; } = "";
    /// <summary>The last element of <see cref="uri"/> without its extension.</summary>
    public string file_name { get; set; } = "";
    public string url { get; set; } = "";
}
