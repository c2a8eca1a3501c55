namespace RuruzAdi;

/// <summary>A folder of the resource catalogue.</summary>
public sealed class ResFolder
{
    public Dictionary<string, ResFolder> Folders { get; } = [];
    /// <summary>The records directly in this folder, in the catalogue's order.</summary>
    public List<ResObject> Records { get; } = [];

    /// <summary>Returns the subfolder of that name, which is created if it is missing.</summary>
    public ResFolder SearchPattern(string name)
    {
        if (!Folders.TryGetValue(name, out var folder)) Folders[name] = folder = new();
        return folder;
    }
}
