using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The framebuffers of one camera, kept between frames: the scene's colour and depth, and an overlay layer that shares that depth. With
/// multisampling, they are resolved into textures for the shaders to sample. A large picture can be drawn in strips, because the samples
/// take four fifths of the memory.
/// </summary>
sealed class CameraBuffers : IDisposable
{
    readonly int overlap;
    readonly int stripHeight;

    // The multisampled renderbuffers; 0 without multisampling.
    readonly uint sceneColor;
    readonly uint overlayColor;

    readonly uint sceneFbo;
    readonly uint overlayFbo;
    readonly uint resolvedFbo;
    readonly uint resolvedOverlayFbo;
    uint savedFbo;
    uint savedDepth;
    bool isOverlayReleased;
    BufferTexture? overlay;
    BufferTexture? marks;
    SampleTexture? markSamples;
    bool hasMarks;

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }
    public Vector2 SizePx => new(Width, Height);

    /// <summary>Whether only a part of the picture has samples at a time.</summary>
    public bool IsInStrips => stripHeight < Height;

    /// <summary>The part of the picture that the current strip completes; the whole picture if it is not drawn in strips.</summary>
    public Rect Strip { get; private set; }

    /// <summary>The first row that has samples. It is negative if the first strip starts with an overlap.</summary>
    public int FirstRow { get; private set; }

    /// <summary>The scene colour: linear, with premultiplied alpha.</summary>
    public RenderTexture Scene { get; }
    public Texture Depth { get; }
    /// <summary>The depth of each sample; null without multisampling.</summary>
    public SampleTexture? DepthSamples { get; }
    /// <summary>The overlay colour: sRGB, with premultiplied alpha.</summary>
    public Texture Overlay => overlay!;

    /// <summary>Whether only the resolved textures are left of the scene.</summary>
    public bool AreSamplesReleased { get; private set; }

    /// <summary>Whether the overlays have jagged edges, because the samples of the scene below them had been released.</summary>
    public bool IsOverlayJagged { get; private set; }

    /// <summary>
    /// What outlines have to know about each surface; see <c>marks.glsl</c>. The red channel is above 0.5 on characters. Null if it was not
    /// rendered.
    /// </summary>
    public Texture? Marks => hasMarks ? marks : null;
    public SampleTexture? MarkSamples => hasMarks ? markSamples : null;

    /// <param name="maxStripHeight">The number of rows that one strip completes.</param>
    /// <param name="overlap">How many more each strip has on either side, for effects that look at neighbouring samples.</param>
    public CameraBuffers(int width, int height, int samples, int maxStripHeight = int.MaxValue, int overlap = 0)
    {
        Width = width;
        Height = height;
        Samples = samples;
        overlap += overlap & 1;
        var isInStrips = samples > 1 && maxStripHeight < height - 2 * overlap;
        this.overlap = isInStrips ? overlap : 0;
        // Even, because shaders measure slopes in squares of two by two pixels.
        stripHeight = isInStrips ? maxStripHeight / 2 * 2 + 2 * overlap : height;
        SetStrip(0);
        Scene = RenderTexture.Take(width, height, Format.Half, "scene");
        Depth = new BufferTexture(width, height, SizedInternalFormat.DepthComponent24, "depth");
        resolvedFbo = CreateFbo(Scene.Handle, Depth.Handle);
        resolvedOverlayFbo = CreateFbo(0, Depth.Handle);
        sceneFbo = resolvedFbo;
        overlayFbo = resolvedOverlayFbo;
        if (samples == 1) return;
        sceneColor = Renderbuffer(InternalFormat.Rgba16f);
        DepthSamples = new(width, stripHeight, samples, InternalFormat.DepthComponent24, "depth samples");
        overlayColor = Renderbuffer(InternalFormat.Rgba8);
        sceneFbo = CreateMultisampledFbo(sceneColor);
        overlayFbo = CreateMultisampledFbo(overlayColor);
    }

    /// <summary>Moves on to the next strip of the picture. After the last one, it returns false and begins again.</summary>
    public bool MoveToNextStrip()
    {
        var next = (int)Strip.Max.Y;
        SetStrip(next % Height);
        return next < Height;
    }

    void SetStrip(int first)
    {
        FirstRow = first - overlap;
        Strip = Rect.Between(new(0, first), new(Width, Math.Min(Height, first + stripHeight - 2 * overlap)));
    }

    /// <summary>Saves the scene's depth, so that it can be restored after overlays that write depth.</summary>
    public void SaveDepth()
    {
        if (savedFbo == 0) (savedFbo, savedDepth) = CreateSavedDepth();
        CopyDepth(sceneFbo, savedFbo);
    }

    // The overlays' framebuffer has the same depth buffer, and its colour buffer is never released at this point.
    public void RestoreDepth() => CopyDepth(savedFbo, UsedOverlayFbo);

    void CopyDepth(uint from, uint to)
    {
        var gl = Gpu.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
    }

    (uint CreateFbo, uint Depth) CreateSavedDepth()
    {
        var depth = Renderbuffer(InternalFormat.DepthComponent24);
        var fbo = SunMaps.CreateDepthFramebuffer();
        Gpu.Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment,
            RenderbufferTarget.Renderbuffer, depth);
        return (fbo, depth);
    }

    /// <summary>
    /// Frees all but the resolved scene, which takes a sixth of the memory of a still picture and is enough to draw new overlays over it.
    /// The rest is allocated again when something is drawn into it.
    /// </summary>
    public void ReleaseSamples()
    {
        if (Samples == 1) return;
        SetSceneStorage(1, 1);
        SetStorage(overlayColor, InternalFormat.Rgba8, 1, 1);
        AreSamplesReleased = isOverlayReleased = true;
        if (overlay == null) return;
        AttachOverlay(0);   // Otherwise the texture would live on.
        overlay.Dispose();
        overlay = null;
    }

    void AttachOverlay(uint texture)
    {
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, resolvedOverlayFbo);
        Gpu.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture,
            0);
    }

    void SetSceneStorage(int width, int height)
    {
        SetStorage(sceneColor, InternalFormat.Rgba16f, width, height);
        DepthSamples!.Resize(width, height);
        markSamples?.Resize(width, height);
    }

    public void BindScene()
    {
        if (AreSamplesReleased) SetSceneStorage(Width, stripHeight);
        AreSamplesReleased = false;
        Bind(sceneFbo);
        hasMarks = false;
    }

    public void BindOverlay()
    {
        IsOverlayJagged = AreSamplesReleased;
        if (UsedOverlayFbo == resolvedOverlayFbo) CreateOverlay();
        if (isOverlayReleased && !AreSamplesReleased)
        {
            SetStorage(overlayColor, InternalFormat.Rgba8, Width, stripHeight);
            isOverlayReleased = false;
        }
        Bind(UsedOverlayFbo);
    }

    void CreateOverlay()
    {
        if (overlay != null) return;
        overlay = new(Width, Height, SizedInternalFormat.Rgba8, "overlay");
        AttachOverlay(overlay.Handle);
    }

    uint UsedOverlayFbo => AreSamplesReleased ? resolvedOverlayFbo : overlayFbo;

    void Bind(uint fbo)
    {
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, fbo);
        Gpu.Gl.Viewport(0, -FirstRow, (uint)Width, (uint)Height);
    }

    /// <summary>
    /// Draw calls also write the marks until <see cref="EndMarks"/>. The scene framebuffer must be bound.
    /// </summary>
    public unsafe void BeginMarks()
    {
        hasMarks = true;
        if (marks == null) CreateMarks();
        Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0, DrawBufferMode.ColorAttachment1]);
        var zero = stackalloc float[4];
        Gpu.Gl.ClearBuffer(BufferKind.Color, 1, zero);
    }

    public void EndMarks() => Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);

    void CreateMarks()
    {
        var gl = Gpu.Gl;
        marks = new BufferTexture(Width, Height, SizedInternalFormat.Rgba8, "marks");
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, resolvedFbo);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2D,
            marks.Handle, 0);
        if (sceneFbo == resolvedFbo) return;
        markSamples = new(Width, stripHeight, Samples, InternalFormat.Rgba8, "mark samples");
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sceneFbo);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2DMultisample,
            markSamples.Handle, 0);
    }

    /// <summary>Resolves the multisampled scene buffers into the textures.</summary>
    public void ResolveScene()
    {
        IsOverlayJagged = false;
        Resolve(sceneFbo, resolvedFbo, ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        if (!hasMarks || sceneFbo == resolvedFbo) return;
        var gl = Gpu.Gl;
        gl.ReadBuffer(ReadBufferMode.ColorAttachment1);
        gl.DrawBuffers([DrawBufferMode.None, DrawBufferMode.ColorAttachment1]);
        BlitStrip(ClearBufferMask.ColorBufferBit);
        gl.ReadBuffer(ReadBufferMode.ColorAttachment0);
        gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);
    }

    public void ResolveOverlay()
    {
        CreateOverlay();
        Resolve(UsedOverlayFbo, resolvedOverlayFbo, ClearBufferMask.ColorBufferBit);
    }

    void Resolve(uint from, uint to, ClearBufferMask mask)
    {
        if (from == to) return;
        var gl = Gpu.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        BlitStrip(mask);
    }

    void BlitStrip(ClearBufferMask mask)
    {
        var (bottom, top) = (Math.Max(0, FirstRow), Math.Min(Height, FirstRow + stripHeight));
        Gpu.Gl.BlitFramebuffer(0, bottom - FirstRow, Width, top - FirstRow, 0, bottom, Width, top, mask, BlitFramebufferFilter.Nearest);
    }

    public static uint CreateFbo(uint color, uint depth)
    {
        var gl = Gpu.Gl;
        var fbo = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, fbo);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, color, 0);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, depth, 0);
        return fbo;
    }

    uint Renderbuffer(InternalFormat format)
    {
        var buffer = Gpu.Gl.GenRenderbuffer();
        SetStorage(buffer, format, Width, stripHeight);
        return buffer;
    }

    void SetStorage(uint buffer, InternalFormat format, int width, int height)
    {
        Gpu.Gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        Gpu.Gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)(Samples > 1 ? Samples : 0), format, (uint)width,
            (uint)height);
    }

    uint CreateMultisampledFbo(uint color)
    {
        var gl = Gpu.Gl;
        var fbo = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, fbo);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, RenderbufferTarget.Renderbuffer,
            color);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2DMultisample,
            DepthSamples!.Handle, 0);
        return fbo;
    }

    public void Dispose()
    {
        foreach (var fbo in new[] { resolvedFbo, resolvedOverlayFbo, savedFbo }) Gpu.Free(Gpu.Kind.Framebuffer, fbo);
        if (sceneFbo != resolvedFbo)
            foreach (var fbo in new[] { sceneFbo, overlayFbo }) Gpu.Free(Gpu.Kind.Framebuffer, fbo);
        foreach (var buffer in new[] { sceneColor, overlayColor, savedDepth })
            Gpu.Free(Gpu.Kind.Renderbuffer, buffer);
        DepthSamples?.Dispose();
        markSamples?.Dispose();
        marks?.Dispose();
        overlay?.Dispose();
        ((BufferTexture)Depth).Dispose();
        Scene.Release();
    }
}
