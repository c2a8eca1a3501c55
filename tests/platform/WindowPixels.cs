using Silk.NET.OpenGL;

namespace Tovix.Platform.Tests;

/// <summary>Apart from <see cref="Stage"/>, because not all test projects have access to the graphics device.</summary>
static class WindowPixels
{
    /// <summary>Reads what the user sees. <see cref="Drawing.ReadWindow"/> composes everything again instead.</summary>
    public static unsafe Pixels Read()
    {
        var pixels = new Pixels((int)Window.SizePx.X, (int)Window.SizePx.Y);
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        fixed (byte* to = pixels.Bytes)
            Gpu.Gl.ReadPixels(0, 0, (uint)pixels.Width, (uint)pixels.Height, PixelFormat.Rgba, PixelType.UnsignedByte, to);
        return pixels;
    }
}
