using System.Text;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Shows the program's version in the status bar.</summary>
public sealed class VersionViewer : Component
{
    [Template] StatusText text = null!;

    internal static void AddTo(RectNode strip)
    {
        var line = StatusText.AddTo(strip, "version", Look.White with { W = 0.5f });
        strip.Add<VersionViewer>(v => v.text = line);
    }

    protected override void Created() => text.Text = GetTextFromPackagedFiles("version").Trim();

    /// <summary>Reads a file that ships with the program. Logs an error and returns an empty text if it is missing.</summary>
    public static string GetTextFromPackagedFiles(string path)
    {
        if (Files.Read(PathTools.GetStreamAsset(path)) is { } bytes) return Encoding.UTF8.GetString(bytes);
        LogTools.LogError($"The program came without its file \"{path}\"");
        return "";
    }
}
