using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// A camera's 8-bit target together with a depth buffer, so that a moving picture without effects needs neither the half-float buffer nor
/// the encoding pass. Most shaders write sRGB values into it. Transparent things are drawn through an sRGB view of the target: the device
/// encodes their linear light and still blends it linearly.
/// </summary>
sealed class DirectTarget : IDisposable
{
    readonly BufferTexture depth;
    readonly uint view;

    public DirectTarget(RenderTexture target)
    {
        Target = target;
        depth = new(target.Width, target.Height, SizedInternalFormat.DepthComponent24, "direct depth");
        view = Gpu.Gl.GenTexture();
        Gpu.Gl.TextureView(view, TextureTarget.Texture2D, target.Handle, SizedInternalFormat.Srgb8Alpha8, 0, 1, 0, 1);
        Framebuffer = CameraBuffers.CreateFbo(view, depth.Handle);
    }

    public RenderTexture Target { get; }
    public Texture Depth => depth;
    public uint Framebuffer { get; }

    public void Bind()
    {
        Target.Bind();
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
    }

    /// <summary>
    /// Switches the device's encoding on or off. It must be off for sRGB values. A software renderer takes longer for it than a shader.
    /// </summary>
    public static void Encode(bool on)
    {
        if (on) Gpu.Gl.Enable(EnableCap.FramebufferSrgb);
        else Gpu.Gl.Disable(EnableCap.FramebufferSrgb);
    }

    public void Dispose()
    {
        Gpu.Free(Gpu.Kind.Framebuffer, Framebuffer);
        Gpu.Free(Gpu.Kind.Texture, view);
        depth.Dispose();
    }
}
