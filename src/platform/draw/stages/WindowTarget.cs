using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The window as the target of a moving picture, like a <see cref="DirectTarget"/>. It saves the copy from the camera's target into the
/// window, which costs a software renderer as much as drawing the sky. The target keeps its old contents meanwhile.
/// </summary>
static class WindowTarget
{
    static readonly Lazy<bool> isSuitable = new(HasDepthAndEncoding);

    /// <summary>The camera image that filled the window below everything else in the last frame. Only this one may be drawn here.</summary>
    public static RenderTexture? Backdrop { get; set; }

    /// <summary>Whether the interface has not been laid over the picture yet.</summary>
    public static bool IsBare { get; set; }

    public static bool Accepts(RenderTexture image) =>
        image == Backdrop && Window.SizePx == new Vector2(image.Width, image.Height) && isSuitable.Value;

    /// <summary>Binds the window in place of a camera's target.</summary>
    public static void Bind(RenderTexture image)
    {
        image.Bind();
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        image.IsInWindow = true;
        IsBare = true;
    }

    // Not every driver has a window with both.
    static bool HasDepthAndEncoding()
    {
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        return Read(GLEnum.Depth, FramebufferAttachmentParameterName.ObjectType) != (int)GLEnum.None
            && Read(GLEnum.BackLeft, FramebufferAttachmentParameterName.ColorEncoding) == (int)GLEnum.Srgb;
    }

    static int Read(GLEnum buffer, FramebufferAttachmentParameterName parameter)
    {
        Gpu.Gl.GetFramebufferAttachmentParameter(FramebufferTarget.Framebuffer, (FramebufferAttachment)buffer, parameter, out var value);
        return value;
    }
}
