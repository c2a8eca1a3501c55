using System.Globalization;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Tovix.Platform;

namespace Tovix3.Tools;

/// <summary>Pictures and files for the painting and the captures. What the file system refuses is the caller's to answer.</summary>
public static partial class Utils
{
    /// <summary>The texture takes the size of the picture in the file.</summary>
    public static Texture CreateTex(string path) =>
        new(Pixels.Decode(LoadBytes(path)) ?? throw new InvalidDataException($"{path} is not a picture"), name: Path.GetFileName(path));

    public static byte[] LoadBytes(string path) => File.ReadAllBytes(path);

    /// <summary>With everything that the texture holds, also what is brighter than white.</summary>
    public static Pixels CreateTex2DWithRT(RenderTexture source) => source.Read();

    /// <summary>In 8 bits, whatever the texture holds.</summary>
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

    /// <summary>As PNG; an empty path writes nothing. False when the file could not be written.</summary>
    public static bool TexOutput(Pixels picture, string path) => path == "" || Files.Write(path, picture.ToPng());

    /// <summary>"\u4e2d" becomes the character of that number.</summary>
    public static string ConvertUnicodeToUtf8(string? text) =>
        Escape().Replace(text ?? "", static m => ((char)int.Parse(m.Groups[1].ValueSpan, NumberStyles.HexNumber, CultureInfo.InvariantCulture)).ToString());

    /// <summary>The first object of a JSON array; null when it is empty or begins with something else.</summary>
    public static JsonObject? DecodeConfigJson(string json) => JsonNode.Parse(json) is JsonArray { Count: > 0 } array ? array[0] as JsonObject : null;

    /// <summary>The files of a folder, then those of the folders in it.</summary>
    public static void ForeachFile(string folder, Action<string> visit)
    {
        foreach (var file in Directory.GetFiles(folder)) visit(Path.GetFullPath(file));
        foreach (var inner in Directory.GetDirectories(folder)) ForeachFile(inner, visit);
    }

    [GeneratedRegex(@"\\u([0-9A-F]{4})", RegexOptions.IgnoreCase)]
    private static partial Regex Escape();
}
