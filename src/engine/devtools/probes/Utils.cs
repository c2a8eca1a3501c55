using Tovix.Platform;

namespace Tovix3.Probes;

/// <summary>Helpers for developers' tools. Copies overwrite existing files, and throw an <see cref="IOException"/> on failure.</summary>
public static class Utils
{
    /// <summary>Destroys the children whose names begin with the text.</summary>
    public static void DelNodes(Transform root, string str)
    {
        Log.Info(root.Children.Count.ToString());
        foreach (var child in root.Children.ToArray())
        {
            var matches = child.Object.Name.StartsWith(str, StringComparison.Ordinal);
            Log.Info((matches ? "DEL : " : "") + child.Object.Name);
            if (matches) child.Object.DestroyNow();
        }
    }

    /// <summary>Copies the folder itself, so that it becomes a subfolder of the destination.</summary>
    public static void CopyDirectory(string sourcePath, string destPath) =>
        CopyFilesNDirectories(sourcePath, Path.Combine(destPath, new DirectoryInfo(sourcePath).Name));

    /// <summary>Copies the folder's files, but not its subfolders.</summary>
    public static void CopyFiles(string sourcePath, string destPath)
    {
        var files = Directory.GetFiles(sourcePath);
        Directory.CreateDirectory(destPath);
        foreach (var file in files) File.Copy(file, Path.Combine(destPath, Path.GetFileName(file)), overwrite: true);
    }

    /// <summary>Copies everything in the folder. A destination inside it is refused, because that copy would never end.</summary>
    public static void CopyFilesNDirectories(string sourceDir, string destDir)
    {
        if (Paths.IsWithin(destDir, sourceDir)) throw new IOException($"{sourceDir} cannot be copied into itself ({destDir})");
        CopyFiles(sourceDir, destDir);
        foreach (var folder in Directory.GetDirectories(sourceDir)) CopyDirectory(folder, destDir);
    }
}
