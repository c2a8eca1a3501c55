namespace Tovix.Platform;

/// <summary>
/// The UI layer as the renderer sees it: it paints its canvases into cached textures (sheets) and composites them. Each call takes the
/// UI camera whose canvases are meant, or null for the canvases of the window itself.
/// </summary>
interface ISheets
{
    /// <summary>
    /// Repaints the dirty areas. Returns the version of the newest content, or 0 if there is no canvas. <paramref name="changed"/> is
    /// the pixel rectangle that has to be composited again since the last call.
    /// </summary>
    long Paint(Camera? camera, out Rect changed);

    /// <summary>The bottom layer of the interface, if that is an opaque picture which fills the window and is shown only there.</summary>
    RenderTexture? FindBackdrop(List<Camera> uiCameras);

    /// <summary>Whether an opaque picture hides everything below it in a part of the window.</summary>
    bool Covers(Camera? camera, Rect region);

    /// <summary>
    /// Composites all sheets back to front, with premultiplied alpha, into the bound framebuffer. The caller has set the viewport, and
    /// the scissor to the <paramref name="region"/>.
    /// </summary>
    void Composite(Camera? camera, Rect region);

    /// <summary>Frees the memory that only the next repaint needs.</summary>
    void Release();
}
