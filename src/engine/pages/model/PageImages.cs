using System.Diagnostics;
using System.Numerics;
using Tovix.Platform;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// The images of the layers by file path, scaled to the page that they were last read for. The host may edit or delete the files of an open
/// page, so a capture in another size takes their content from here.
/// </summary>
sealed class PageImages
{
    // Some file systems count in steps of two seconds. A file that has just been written can change once more and keep its time.
    static readonly TimeSpan clockStep = TimeSpan.FromSeconds(2);

    readonly Dictionary<string, LayerImage> tmpTex2Ds = [];

    /// <param name="Time">When the file was last written; null if that was only just before it was read.</param>
    /// <param name="Scale">What the texture's size depends on.</param>
    /// <param name="File">The content as a PNG file.</param>
    sealed record LayerImage(DateTime? Time, (Size Page, Size Files, bool IsPlaced) Scale, Texture Texture, Task<byte[]> File);

    /// <summary>How long files may be read before the next frame is drawn.</summary>
    internal static int MaxMsPerFrame { get; set; } = 30;

    public Texture? Find(string path) => tmpTex2Ds.GetValueOrDefault(path)?.Texture;

    public void ClearTmpTex2Ds() => tmpTex2Ds.Clear();

    /// <summary>
    /// Returns the image in the size for another page with the same layers, or null if it could not be read when the page was opened.
    /// </summary>
    public RenderTexture? Resize(string path, OpenPainting page)
    {
        if (!tmpTex2Ds.TryGetValue(path, out var layer)) return null;
        var image = ResizeTex(Pixels.Decode(layer.File.Result, maxPixels: ResCom.MaxPagePixels)!, ScaleFor(path, page));
        var texture = RenderTexture.Take(image.Width, image.Height, image.Format, "layer");
        texture.Upload(image);
        return texture;
    }

    /// <summary>
    /// Reads the files that have changed since the last page, a few in each frame. Then calls <paramref name="done"/> with whether all
    /// could be read.
    /// </summary>
    public IEnumerator<Wait> LoadAllTexDataBy2D(OpenPainting page, Action<bool> done)
    {
        var isComplete = true;
        var watch = Stopwatch.StartNew();
        foreach (var path in FindAllTexDataPath(page))
        {
            if (watch.ElapsedMilliseconds >= MaxMsPerFrame)
            {
                yield return Wait.Frame;
                watch.Restart();
            }
            isComplete &= Load(path, page);
        }
        done(isComplete);
    }

    static string[] FindAllTexDataPath(OpenPainting page)
    {
        if (page.UpdateList.Count == 0) Log.Info("清除合图缓存图片");
        foreach (var path in page.UpdateList) Log.Info("更新缓存图片: " + path);
        return [.. LayerTree.All(page.TovixLayer).Select(static node => node.Path).Union(page.UpdateList).Where(static path => path != "")];
    }

    bool Load(string path, OpenPainting page)
    {
        var file = new FileInfo(path);
        DateTime? time = file.Exists && DateTime.UtcNow - file.LastWriteTimeUtc > clockStep ? file.LastWriteTimeUtc : null;
        var scale = ScaleFor(path, page);
        if (time != null && tmpTex2Ds.GetValueOrDefault(path) is { } old && old.Time == time && old.Scale.Equals(scale)
            && !page.UpdateList.Contains(path)) return true;
        tmpTex2Ds.Remove(path);   // an older version may have been scaled for another page
        if (!file.Exists || Files.Read(path) is not { } data)
        {
            Log.Warn("Cant Find " + path);
            return false;
        }
        var isPng = path.Split('.')[^1] == "png";
        if (CreateTex2DByData(data, (int)page.OriginSize.Width, (int)page.OriginSize.Height, isPng) is not { } image)
        {
            Log.Error($"{path} is neither a PNG file nor RGBA bytes in the originSize");
            return false;
        }
        Log.Info($"[{path}]图片数据读取成功!!");
        var texture = new Texture(ResizeTex(image, scale), name: Path.GetFileName(path));
        // Raw layers of a large page would not fit into the memory.
        tmpTex2Ds[path] = new(time, scale, texture, isPng ? Task.FromResult(data) : Task.Run(image.ToPng));
        return true;
    }

    // A placed image keeps its proportion to the page instead of being stretched over it.
    static (Size, Size, bool) ScaleFor(string path, OpenPainting page) => (page.PageSize.Clone(), page.OriginSize.Clone(),
        LayerTree.All(page.TovixLayer).Any(node => node.Path == path && node.LayerType == LayerType.QuadStable));

    /// <summary>Any file but a PNG holds raw RGBA bytes, bottom row first.</summary>
    static Pixels? CreateTex2DByData(byte[] data, int width, int height, bool isPng)
    {
        if (!isPng) return data.Length == 4L * width * height ? new(width, height, data) : null;
        return Pixels.Decode(data, maxPixels: ResCom.MaxPagePixels);
    }

    // Filtered, because point sampling turns screen tones into moiré and drops thin lines.
    static Pixels ResizeTex(Pixels image, (Size Page, Size Files, bool IsPlaced) scale)
    {
        var (page, files, isPlaced) = scale;
        if (page.Equals(files) && image.Reduction == 1) return image;
        var size = isPlaced
            ? new Vector2(image.Width, image.Height) * (image.Reduction * page.Width / files.Width)
            : new Vector2(page.Width, page.Height);
        size = Vector2.Clamp(size, Vector2.One, new(RenderTexture.MaxSize));
        return image.Resize((int)size.X, (int)size.Y);
    }
}
