using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// A camera's 8-bit target together with its depth buffer, so that a moving picture without effects needs neither the half-float buffer
/// nor the encoding pass. The target is attached through an sRGB view: the device encodes linear light and still blends it linearly.
/// </summary>
sealed class DirectTarget : IDisposable
{
    readonly uint view;

    public DirectTarget(RenderTexture target, Texture depth)
    {
        Target = target;
        view = Gpu.Gl.GenTexture();
        Gpu.Gl.TextureView(view, TextureTarget.Texture2D, target.Handle, SizedInternalFormat.Srgb8Alpha8, 0, 1, 0, 1);
        Framebuffer = CameraBuffers.CreateFbo(view, depth.Handle);
    }

    public RenderTexture Target { get; }
    public uint Framebuffer { get; }

    /// <summary>Switches the device's encoding on or off. It must be off for sRGB values: overlays, the interface, the window.</summary>
    public static void Encode(bool on)
    {
        if (on) Gpu.Gl.Enable(EnableCap.FramebufferSrgb);
        else Gpu.Gl.Disable(EnableCap.FramebufferSrgb);
    }

    public void Dispose()
    {
        Gpu.Free(Gpu.Kind.Framebuffer, Framebuffer);
        Gpu.Free(Gpu.Kind.Texture, view);
    }
}
