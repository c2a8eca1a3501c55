using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>The textures in which the main view or the mini view shows a page.</summary>
sealed class PageView(string name)
{
    RenderTexture? page;
    RenderTexture? focus;
    long liveVersion;
    long imageVersion;

    /// <summary>Whether nothing has been drawn into the page since <see cref="MarkLive"/>.</summary>
    public bool HoldsLivePage => page?.Version == liveVersion;

    /// <summary>Records that the page shows this camera image.</summary>
    public void MarkLive(RenderTexture image)
    {
        liveVersion = page!.Version;
        imageVersion = image.Version;
    }

    /// <summary>Returns the part of the camera image that the live page does not show yet, or null for all of it.</summary>
    public Rect? ChangeOf(RenderTexture image) => image.Change.Since == imageVersion ? image.Change.Area : null;

    /// <summary>Has the whole page drawn again.</summary>
    public void Invalidate() => liveVersion = 0;

    /// <summary>The whole page, or the active panel in focus mode. Null unless a composited page is open.</summary>
    public RenderTexture? Output(bool isFocused) => isFocused ? focus : page;

    public void CreatePAPRenderTex(int width, int height) => Create(ref page, width, height, name + "RT");
    public void CreateFocusPAPRenderTex(int width, int height) => Create(ref focus, width, height, name + "FocusRT");

    public void Release()
    {
        page?.Release();
        focus?.Release();
        page = null;
        focus = null;
    }

    static void Create(ref RenderTexture? texture, int width, int height, string name)
    {
        if (texture != null && texture.Width == width && texture.Height == height) return;
        texture?.Release();
        texture = RenderTexture.Take(width, height, Format.Byte, name);
        texture.Clear(default);
    }
}
