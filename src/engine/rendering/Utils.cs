using System.Globalization;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Tovix.Platform;

namespace Tovix3.Tools;

/// <summary>Image and file helpers for painting and screenshots. Callers handle I/O exceptions.</summary>
public static partial class Utils
{
    /// <summary>Loads an image file into a texture of the same size.</summary>
    public static Texture CreateTex(string path) =>
        new(Pixels.Decode(LoadBytes(path)) ?? throw new InvalidDataException($"{path} is not a picture"), name: Path.GetFileName(path));

    public static byte[] LoadBytes(string path) => Files.Load(path);

    /// <summary>Reads the texture back in its own format, keeping HDR values.</summary>
    public static Pixels CreateTex2DWithRT(RenderTexture source) => source.Read();

    /// <summary>Reads the texture back with 8 bits per channel, whatever its format.</summary>
    public static Pixels CreateTex2DWithRtByHDR(Texture source)
    {
        var copy = RenderTexture.Take(source.Width, source.Height, Format.Byte, "read back");
        try
        {
            Drawing.Blit(source, copy);
            return copy.Read();
        }
        finally { copy.Release(); }
    }

    /// <summary>
    /// Writes a PNG file into an existing folder; does nothing for an empty path. Returns false if the file could not be written.
    /// </summary>
    public static bool TexOutput(Pixels picture, string path) => path == "" || Files.Write(path, picture.ToPng(), createFolder: false);

    /// <summary>Replaces escapes such as "\u4e2d" with the characters they encode.</summary>
    public static string ConvertUnicodeToUtf8(string? text) =>
        UnicodeEscape().Replace(text ?? "",
            static m => ((char)int.Parse(m.Groups[1].ValueSpan, NumberStyles.HexNumber, CultureInfo.InvariantCulture)).ToString());

    /// <summary>Returns the first element of a JSON array, or null if there is none or it is not an object.</summary>
    public static JsonObject? DecodeConfigJson(string json) =>
        JsonNode.Parse(json) is JsonArray { Count: > 0 } array ? array[0] as JsonObject : null;

    /// <summary>Visits the files of a folder, then those of its subfolders, recursively.</summary>
    public static void ForeachFile(string folder, Action<string> visit)
    {
        foreach (var file in Directory.GetFiles(folder)) visit(Path.GetFullPath(file));
        foreach (var subfolder in Directory.GetDirectories(folder)) ForeachFile(subfolder, visit);
    }

    [GeneratedRegex(@"\\u([0-9A-F]{4})", RegexOptions.IgnoreCase)]
    private static partial Regex UnicodeEscape();
}
