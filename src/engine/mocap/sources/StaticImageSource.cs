using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A photograph. It is delivered again in every frame, so that the detector closes in on the person.</summary>
public sealed class StaticImageSource : ImageSource
{
    /// <summary>The file name extensions of photographs, separated by semicolons.</summary>
    public const string Extensions = "png;jpg;jpeg;webp;bmp";

    const int MaxFileBytes = 256 << 20;

    Task<Pixels?>? decoding;

    public string Path { get; set; } = "";

    public static bool IsPhotograph(string path) =>
        Extensions.Split(';').Any(extension => path.EndsWith($".{extension}", StringComparison.OrdinalIgnoreCase));

    protected override void Open()
    {
        var path = Path;
        decoding = Task.Run(() => Decode(path));
    }

    protected override Pixels? Read()
    {
        if (!decoding!.IsCompleted) return null;
        if (decoding is { IsCompletedSuccessfully: true, Result: { } picture }) return picture;
        Fail($"无法读取图片：{System.IO.Path.GetFileName(Path)}");
        return null;
    }

    protected override void Close() => decoding = null;

    static Pixels? Decode(string path)
    {
        if (Files.Read(path, MaxFileBytes) is not { } file || Pixels.Decode(file, MaxSide) is not { } picture) return null;
        FlattenOntoWhite(picture.Bytes);
        return picture;
    }

    // The detector ignores alpha, and the transparent pixels of a cut-out figure can hold any colour.
    static void FlattenOntoWhite(byte[] rgba)
    {
        for (var i = 0; i < rgba.Length; i += 4)
        {
            for (var channel = i; channel < i + 3; channel++) rgba[channel] = (byte)(255 - (255 - rgba[channel]) * rgba[i + 3] / 255);
            rgba[i + 3] = 255;
        }
    }
}
