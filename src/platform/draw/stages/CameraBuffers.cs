using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// What one camera draws into and keeps between frames: light and depth of the scene, and the overlays in a layer of
/// their own over the same depth. With several samples a pixel there are plain copies beside them, for shaders to read.
/// </summary>
sealed class CameraBuffers : IDisposable
{
    readonly uint sceneColor, sceneDepth, overlayColor;   // with samples; 0 otherwise
    readonly uint sceneFrame, overlayFrame, plainFrame, plainOverlayFrame;
    uint savedFrame, savedDepth, sampledMarks;
    BufferTexture? marks;
    bool marked;

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }

    /// <summary>Linear light, multiplied by alpha.</summary>
    public Texture Scene { get; }
    public Texture Depth { get; }
    /// <summary>Display values, multiplied by alpha.</summary>
    public Texture Overlay { get; }

    /// <summary>1 where a character stands, for effects that treat them apart; null when nothing was marked.</summary>
    public Texture? Characters => marked ? marks : null;

    public CameraBuffers(int width, int height, int samples)
    {
        (Width, Height, Samples) = (width, height, samples);
        Scene = new BufferTexture(width, height, SizedInternalFormat.Rgba16f, "scene");
        Depth = new BufferTexture(width, height, SizedInternalFormat.DepthComponent24, "depth");
        Overlay = new BufferTexture(width, height, SizedInternalFormat.Rgba8, "overlay");
        plainFrame = Frame(Scene.Handle, Depth.Handle);
        plainOverlayFrame = Frame(Overlay.Handle, Depth.Handle);
        (sceneFrame, overlayFrame) = (plainFrame, plainOverlayFrame);
        if (samples == 1) return;
        sceneColor = Renderbuffer(InternalFormat.Rgba16f);
        sceneDepth = Renderbuffer(InternalFormat.DepthComponent24);
        overlayColor = Renderbuffer(InternalFormat.Rgba8);
        sceneFrame = SampledFrame(sceneColor);
        overlayFrame = SampledFrame(overlayColor);
    }

    /// <summary>The scene's depth as it was, for guides that write depth of their own: the next ones find it untouched.</summary>
    public void SaveDepth()
    {
        if (savedFrame == 0) (savedFrame, savedDepth) = MakeSaved();
        CopyDepth(sceneFrame, savedFrame);
    }

    public void RestoreDepth() => CopyDepth(savedFrame, sceneFrame);

    void CopyDepth(uint from, uint to)
    {
        var gl = Gpu.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
    }

    (uint Frame, uint Depth) MakeSaved()
    {
        var depth = Renderbuffer(InternalFormat.DepthComponent24);
        var frame = SunMaps.DepthFrame();
        Gpu.Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer, depth);
        return (frame, depth);
    }

    public void BindScene()
    {
        Bind(sceneFrame);
        marked = false;
    }

    public void BindOverlay() => Bind(overlayFrame);

    void Bind(uint frame)
    {
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        Gpu.Gl.Viewport(0, 0, (uint)Width, (uint)Height);
    }

    /// <summary>Until <see cref="EndMarks"/> what is drawn also says where characters are. The scene is bound.</summary>
    public unsafe void BeginMarks()
    {
        marked = true;
        if (marks == null) AddMarks();
        Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0, DrawBufferMode.ColorAttachment1]);
        var none = stackalloc float[4];
        Gpu.Gl.ClearBuffer(BufferKind.Color, 1, none);
    }

    public void EndMarks() => Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);

    void AddMarks()
    {
        var gl = Gpu.Gl;
        marks = new BufferTexture(Width, Height, SizedInternalFormat.R8, "characters");
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, plainFrame);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2D, marks.Handle, 0);
        if (sceneFrame == plainFrame) return;
        sampledMarks = Renderbuffer(InternalFormat.R8);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sceneFrame);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, RenderbufferTarget.Renderbuffer, sampledMarks);
    }

    /// <summary>Brings the samples together in the textures.</summary>
    public void ResolveScene()
    {
        Resolve(sceneFrame, plainFrame, ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        if (!marked || sceneFrame == plainFrame) return;
        var gl = Gpu.Gl;
        gl.ReadBuffer(ReadBufferMode.ColorAttachment1);
        gl.DrawBuffers([DrawBufferMode.None, DrawBufferMode.ColorAttachment1]);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        gl.ReadBuffer(ReadBufferMode.ColorAttachment0);
        gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);
    }

    public void ResolveOverlay() => Resolve(overlayFrame, plainOverlayFrame, ClearBufferMask.ColorBufferBit);

    void Resolve(uint from, uint to, ClearBufferMask what)
    {
        if (from == to) return;
        var gl = Gpu.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, what, BlitFramebufferFilter.Nearest);
    }

    static uint Frame(uint color, uint depth)
    {
        var gl = Gpu.Gl;
        var frame = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, color, 0);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, depth, 0);
        return frame;
    }

    uint Renderbuffer(InternalFormat format)
    {
        var gl = Gpu.Gl;
        var buffer = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)(Samples > 1 ? Samples : 0), format, (uint)Width, (uint)Height);
        return buffer;
    }

    uint SampledFrame(uint color)
    {
        var gl = Gpu.Gl;
        var frame = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, RenderbufferTarget.Renderbuffer, color);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer, sceneDepth);
        return frame;
    }

    public void Dispose()
    {
        foreach (var frame in new[] { plainFrame, plainOverlayFrame, savedFrame }) Gpu.Free(Gpu.Kind.Framebuffer, frame);
        if (sceneFrame != plainFrame)
            foreach (var frame in new[] { sceneFrame, overlayFrame }) Gpu.Free(Gpu.Kind.Framebuffer, frame);
        foreach (var buffer in new[] { sceneColor, sceneDepth, overlayColor, savedDepth, sampledMarks }) Gpu.Free(Gpu.Kind.Renderbuffer, buffer);
        marks?.Dispose();
        foreach (var texture in new[] { Scene, Depth, Overlay }) ((BufferTexture)texture).Dispose();
    }
}
