using System.Numerics;
using Tovix.Platform;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>The images of the layers by file path, scaled to the page that they were last read for.</summary>
sealed class PageImages
{
    readonly Dictionary<string, Texture> tmpTex2Ds = [];

    public Texture? Find(string path) => tmpTex2Ds.GetValueOrDefault(path);

    public void ClearTmpTex2Ds() => tmpTex2Ds.Clear();

    /// <summary>
    /// Reads a file for the same page at another size. Returns null for an image that could not be read when the page was opened.
    /// </summary>
    public RenderTexture? ReadAgain(string path, OpenPainting page)
    {
        if (!tmpTex2Ds.ContainsKey(path)) return null;
        var image = Read(path, page.OriginSize) ?? throw new InvalidDataException($"图层文件 {path} 已无法读取");
        image = ResizeTex(image, path, page);
        var texture = RenderTexture.Take(image.Width, image.Height, image.Format, "layer");
        texture.Upload(image);
        return texture;
    }

    /// <summary>Reads one file per frame, then calls <paramref name="done"/> with whether all could be read.</summary>
    public IEnumerator<Wait> LoadAllTexDataBy2D(OpenPainting page, Action<bool> done)
    {
        var isComplete = true;
        foreach (var path in FindAllTexDataPath(page))
        {
            if (Read(path, page.OriginSize) is { } image) tmpTex2Ds[path] = new(ResizeTex(image, path, page), name: Path.GetFileName(path));
            else
            {
                tmpTex2Ds.Remove(path);   // an older version may have been scaled for another page
                isComplete = false;
            }
            yield return Wait.Frame;
        }
        done(isComplete);
    }

    // Cached files are read again, because the host edits them between two openings and need not say which.
    static string[] FindAllTexDataPath(OpenPainting page)
    {
        if (page.UpdateList.Count == 0) Log.Info("清除合图缓存图片");
        foreach (var path in page.UpdateList) Log.Info("更新缓存图片: " + path);
        return [.. LayerTree.All(page.TovixLayer).Select(static node => node.Path).Union(page.UpdateList).Where(static path => path != "")];
    }

    static Pixels? Read(string path, Size originSize)
    {
        if (!File.Exists(path) || Files.Read(path) is not { } data)
        {
            Log.Warn("Cant Find " + path);
            return null;
        }
        var image = CreateTex2DByData(data, (int)originSize.Width, (int)originSize.Height, isPng: path.Split('.')[^1] == "png");
        if (image != null) Log.Info($"[{path}]图片数据读取成功!!");
        else Log.Error($"[{path}] : 加载Tex2D失败");
        return image;
    }

    /// <summary>Any file but a PNG holds raw RGBA bytes, bottom row first.</summary>
    static Pixels? CreateTex2DByData(byte[] data, int width, int height, bool isPng)
    {
        if (!isPng) return data.Length == 4L * width * height ? new(width, height, data) : null;
        return Pixels.Decode(data, maxPixels: ResCom.MaxPagePixels);
    }

    // Filtered, because point sampling turns screen tones into moiré and drops thin lines.
    static Pixels ResizeTex(Pixels image, string path, OpenPainting page)
    {
        if (page.PageSize.Equals(page.OriginSize) && image.Reduction == 1) return image;
        var size = new Vector2(page.PageSize.Width, page.PageSize.Height);
        // A placed image keeps its proportion to the page instead of being stretched over it.
        if (LayerTree.All(page.TovixLayer).Any(node => node.Path == path && node.LayerType == LayerType.QuadStable))
            size = new Vector2(image.Width, image.Height) * (image.Reduction * page.PageSize.Width / page.OriginSize.Width);
        size = Vector2.Clamp(size, Vector2.One, new(RenderTexture.MaxSize));
        return image.Resize((int)size.X, (int)size.Y);
    }
}
