using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>The working textures of a blend. Call <see cref="Init"/> first and <see cref="Release"/> when done.</summary>
public sealed class PipelineContext
{
    readonly HashSet<string> reportedPaths = [];
    IReadOnlyDictionary<string, Texture>? tmpData;
    Texture? start;

    public int width { get; private set; }
    public int height { get; private set; }

    public RenderTexture rtMask { get; private set; } = null!;
    /// <summary>The composite so far.</summary>
    public RenderTexture rtDstBlend { get; private set; } = null!;
    /// <summary>The flattened layers above the 3D image, for the live blend.</summary>
    public RenderTexture rtSrcBlend { get; private set; } = null!;
    /// <summary>The output of the next step.</summary>
    public RenderTexture rtTempBlend { get; private set; } = null!;

    /// <summary>The camera image to place in the page. Owned by the caller.</summary>
    public Texture? rtCamera { get; set; }
    /// <summary>The output of the live blend and of focus mode. Owned by the caller.</summary>
    public RenderTexture? rtTemp { get; set; }
    /// <summary>Whether <see cref="rtTemp"/> still holds the last live blend, so that only the camera image has to be replaced.</summary>
    public bool TempHoldsLivePage { get; set; }
    /// <summary>The index of the panel that holds the 3D image.</summary>
    public int activeIndex { get; set; }

    /// <summary>The texture that the next step blends onto.</summary>
    internal Texture Backdrop => start ?? rtDstBlend;
    /// <summary>The shape that <see cref="rtMask"/> was last drawn with.</summary>
    internal MaskShape? MaskShape { get; set; }

    /// <summary>Takes the working textures, unless they already have this size. <paramref name="images"/> maps paths to layers.</summary>
    public void Init(int w, int h, IReadOnlyDictionary<string, Texture>? images = null)
    {
        tmpData = images;
        reportedPaths.Clear();
        Log.Info($"CreateRT W:{w} H: {h}");
        if (rtTempBlend is { Released: false } && w == width && h == height) return;
        Release();
        width = w;
        height = h;
        rtTempBlend = CreateRT("_TempBlend");
        rtDstBlend = CreateRT("_Dst");
        rtSrcBlend = CreateRT("_Src");
        rtMask = CreateRT("_Mask");
    }

    RenderTexture CreateRT(string suffix) => RenderTexture.Take(width, height, Format.Half, "PipelineContext" + suffix);

    public void Release()
    {
        rtTempBlend?.Release();
        rtDstBlend?.Release();
        rtSrcBlend?.Release();
        rtMask?.Release();
        MaskShape = null;
        start = null;
    }

    /// <summary>Has the effect of copying the page into <see cref="rtDstBlend"/> for the next step, without the cost of a copy.</summary>
    public void StartFrom(Texture page) => start = page;

    /// <summary>Makes the output of the last step the composite.</summary>
    public void SwitchRT()
    {
        (rtDstBlend, rtTempBlend) = (rtTempBlend, rtDstBlend);
        start = null;
    }

    /// <summary>Returns the image of a layer, or null. A missing image is reported once, as the page is blended many times.</summary>
    public Texture? GetTex(string path)
    {
        if (path == "") return null;
        var image = tmpData?.GetValueOrDefault(path);
        if (image == null && reportedPaths.Add(path)) Log.Error("合图所需图片找不到或没有加载 : " + path);
        return image;
    }
}
