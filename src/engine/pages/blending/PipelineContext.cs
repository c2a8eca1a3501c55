using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>The textures of a page at one size. Call <see cref="Init"/> first and <see cref="Release"/> when done.</summary>
public sealed class PipelineContext
{
    readonly HashSet<string> reportedPaths = [];
    readonly List<TopLayer> top = [];
    readonly List<TopLayer> topOfPanel = [];
    Func<string, Texture?>? tmpData;
    RenderTexture? dst;
    RenderTexture? temp;

    public int width { get; private set; }
    public int height { get; private set; }

    public RenderTexture rtMask { get; private set; } = null!;
    /// <summary>The composite so far.</summary>
    public RenderTexture rtDstBlend => dst ??= CreateRT("_Dst");
    /// <summary>The output of the next step.</summary>
    public RenderTexture rtTempBlend => temp ??= CreateRT("_TempBlend");

    /// <summary>The page below the 3D image. Null until <see cref="KeepBottom"/> is called.</summary>
    public RenderTexture? bomTex { get; private set; }
    /// <summary>What lies above the 3D image, in order.</summary>
    internal IReadOnlyList<TopLayer> topTex => top;
    /// <summary>The same without what lies beside the active panel, where the 3D image changes nothing.</summary>
    internal IReadOnlyList<TopLayer> topTexOfPanel => topOfPanel;

    /// <summary>The camera image to place in the page. Owned by the caller.</summary>
    public Texture? rtCamera { get; set; }
    /// <summary>The part of the camera image that a live page does not show yet; null for all of it.</summary>
    public Rect? CameraChange { get; set; }
    /// <summary>The finished page, or the active panel in focus mode. Owned by the caller.</summary>
    public RenderTexture? rtTemp { get; set; }
    /// <summary>The index of the panel that holds the 3D image.</summary>
    public int activeIndex { get; set; }

    /// <summary>How many images of layers may be in use at the same time, at most three.</summary>
    public int ImagesAtOnce { get; init; } = 3;

    /// <summary>The outline that <see cref="rtMask"/> was last drawn with.</summary>
    internal MaskQuad? Outline { get; set; }

    /// <summary>Sets the size of all textures. <paramref name="images"/> finds the image of a layer by its path.</summary>
    public void Init(int w, int h, Func<string, Texture?>? images = null)
    {
        Release();
        tmpData = images;
        reportedPaths.Clear();
        Log.Info($"CreateRT W:{w} H: {h}");
        width = w;
        height = h;
        rtMask = CreateRT("_Mask", Format.Byte);
    }

    RenderTexture CreateRT(string suffix, Format format = Format.Half) =>
        RenderTexture.Take(width, height, format, "PipelineContext" + suffix);

    public void Release()
    {
        ReleaseSteps();
        rtMask?.Release();
        bomTex?.Release();
        bomTex = null;
        foreach (var layer in top) layer.Texture!.Release();
        top.Clear();
        topOfPanel.Clear();
        Outline = null;
    }

    /// <summary>Frees the textures that are needed only while layers are drawn; the next layer takes them again.</summary>
    public void ReleaseSteps()
    {
        dst?.Release();
        temp?.Release();
        dst = null;
        temp = null;
    }

    /// <summary>Makes the output of the last step the composite.</summary>
    public void SwitchRT() => (dst, temp) = (temp, dst);

    /// <summary>Keeps the composite as <see cref="bomTex"/>.</summary>
    internal void KeepBottom()
    {
        bomTex?.Release();
        bomTex = TakeComposite();
    }

    /// <summary>Adds the composite to <see cref="topTex"/>.</summary>
    internal void KeepTop(int blendMode, bool coversPanel)
    {
        top.Add(new(TakeComposite(), blendMode));
        if (coversPanel) topOfPanel.Add(top[^1]);
    }

    RenderTexture TakeComposite()
    {
        var composite = rtDstBlend;
        dst = null;
        return composite;
    }

    /// <summary>Returns the image of a layer, or null. A missing image is reported once, as the page is blended many times.</summary>
    public Texture? GetTex(string path)
    {
        if (path == "") return null;
        var image = tmpData?.Invoke(path);
        if (image == null && reportedPaths.Add(path)) Log.Error($"The page is shown without {path}, which could not be read");
        return image;
    }
}
