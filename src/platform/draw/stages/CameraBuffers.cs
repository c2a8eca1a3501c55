using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The framebuffers of one camera, kept between frames: the scene's colour and depth, and an overlay layer that shares that depth. With
/// multisampling, they are resolved into textures for the shaders to sample.
/// </summary>
sealed class CameraBuffers : IDisposable
{
    // The multisampled renderbuffers; 0 without multisampling.
    readonly uint sceneColor;
    readonly uint overlayColor;

    readonly uint sceneFbo;
    readonly uint overlayFbo;
    readonly uint resolvedFbo;
    readonly uint resolvedOverlayFbo;
    uint savedFbo;
    uint savedDepth;
    uint multisampledMask;
    bool isOverlayReleased;
    BufferTexture? overlay;
    BufferTexture? characterMask;
    bool hasCharacterMask;

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }
    public Vector2 SizePx => new(Width, Height);

    /// <summary>The scene colour: linear, with premultiplied alpha.</summary>
    public Texture Scene { get; }
    public Texture Depth { get; }
    /// <summary>The depth of each sample; null without multisampling.</summary>
    public DepthSamples? DepthSamples { get; }
    /// <summary>The overlay colour: sRGB, with premultiplied alpha.</summary>
    public Texture Overlay => overlay!;

    /// <summary>Whether only the resolved textures are left of the scene.</summary>
    public bool AreSamplesReleased { get; private set; }

    /// <summary>Whether the overlays have jagged edges, because the samples of the scene below them had been released.</summary>
    public bool IsOverlayJagged { get; private set; }

    /// <summary>A mask that is 1 on characters; null if it was not rendered.</summary>
    public Texture? Characters => hasCharacterMask ? characterMask : null;

    public CameraBuffers(int width, int height, int samples)
    {
        Width = width;
        Height = height;
        Samples = samples;
        Scene = new BufferTexture(width, height, SizedInternalFormat.Rgba16f, "scene");
        Depth = new BufferTexture(width, height, SizedInternalFormat.DepthComponent24, "depth");
        resolvedFbo = CreateFbo(Scene.Handle, Depth.Handle);
        resolvedOverlayFbo = CreateFbo(0, Depth.Handle);
        sceneFbo = resolvedFbo;
        overlayFbo = resolvedOverlayFbo;
        if (samples == 1) return;
        sceneColor = Renderbuffer(InternalFormat.Rgba16f);
        DepthSamples = new(width, height, samples);
        overlayColor = Renderbuffer(InternalFormat.Rgba8);
        sceneFbo = CreateMultisampledFbo(sceneColor);
        overlayFbo = CreateMultisampledFbo(overlayColor);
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
        if (multisampledMask != 0) SetStorage(multisampledMask, InternalFormat.Rgba8, width, height);
    }

    public void BindScene()
    {
        if (AreSamplesReleased) SetSceneStorage(Width, Height);
        AreSamplesReleased = false;
        Bind(sceneFbo);
        hasCharacterMask = false;
    }

    public void BindOverlay()
    {
        if (overlay == null)
        {
            overlay = new(Width, Height, SizedInternalFormat.Rgba8, "overlay");
            AttachOverlay(overlay.Handle);
        }
        IsOverlayJagged = AreSamplesReleased;
        if (isOverlayReleased && !AreSamplesReleased)
        {
            SetStorage(overlayColor, InternalFormat.Rgba8, Width, Height);
            isOverlayReleased = false;
        }
        Bind(UsedOverlayFbo);
    }

    uint UsedOverlayFbo => AreSamplesReleased ? resolvedOverlayFbo : overlayFbo;

    void Bind(uint fbo)
    {
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, fbo);
        Gpu.Gl.Viewport(0, 0, (uint)Width, (uint)Height);
    }

    /// <summary>
    /// Draw calls also write the character mask until <see cref="EndCharacterMask"/>. The scene framebuffer must be bound.
    /// </summary>
    public unsafe void BeginCharacterMask()
    {
        hasCharacterMask = true;
        if (characterMask == null) CreateCharacterMask();
        Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0, DrawBufferMode.ColorAttachment1]);
        var zero = stackalloc float[4];
        Gpu.Gl.ClearBuffer(BufferKind.Color, 1, zero);
    }

    public void EndCharacterMask() => Gpu.Gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);

    void CreateCharacterMask()
    {
        var gl = Gpu.Gl;
        characterMask = new BufferTexture(Width, Height, SizedInternalFormat.Rgba8, "characters");
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, resolvedFbo);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2D,
            characterMask.Handle, 0);
        if (sceneFbo == resolvedFbo) return;
        multisampledMask = Renderbuffer(InternalFormat.Rgba8);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, sceneFbo);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, RenderbufferTarget.Renderbuffer,
            multisampledMask);
    }

    /// <summary>Resolves the multisampled scene buffers into the textures.</summary>
    public void ResolveScene()
    {
        IsOverlayJagged = false;
        Resolve(sceneFbo, resolvedFbo, ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        if (!hasCharacterMask || sceneFbo == resolvedFbo) return;
        var gl = Gpu.Gl;
        gl.ReadBuffer(ReadBufferMode.ColorAttachment1);
        gl.DrawBuffers([DrawBufferMode.None, DrawBufferMode.ColorAttachment1]);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        gl.ReadBuffer(ReadBufferMode.ColorAttachment0);
        gl.DrawBuffers([DrawBufferMode.ColorAttachment0]);
    }

    public void ResolveOverlay() => Resolve(UsedOverlayFbo, resolvedOverlayFbo, ClearBufferMask.ColorBufferBit);

    void Resolve(uint from, uint to, ClearBufferMask mask)
    {
        if (from == to) return;
        var gl = Gpu.Gl;
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, mask, BlitFramebufferFilter.Nearest);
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
        SetStorage(buffer, format, Width, Height);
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
        foreach (var buffer in new[] { sceneColor, overlayColor, savedDepth, multisampledMask })
            Gpu.Free(Gpu.Kind.Renderbuffer, buffer);
        DepthSamples?.Dispose();
        characterMask?.Dispose();
        overlay?.Dispose();
        foreach (var texture in new[] { Scene, Depth }) ((BufferTexture)texture).Dispose();
    }
}
