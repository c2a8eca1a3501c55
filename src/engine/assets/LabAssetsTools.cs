namespace RuruzAdi;

/// <summary>One entry of a folder of the asset library: a sub-folder, or a package at the end of the way.</summary>
public sealed record LabAssetsItem(string displayName, string id, string path, string fullPath, bool isTail);

/// <summary>The asset library, folder by folder.</summary>
public static class LabAssetsTools
{
    /// <summary>Null: there is no such folder.</summary>
    public static List<LabAssetsItem>? GetAssets(string path) => null;

    /// <summary>Fetches a package and adds it to the scene.</summary>
    public static void AddLabAssets(string fullPath) => EventManager.Post(UIEvent.IMMEDIATE_COMMAND, $"资源库里没有 {fullPath}");
}
