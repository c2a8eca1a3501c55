using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Draws a texture over a whole render target, optionally through a material.</summary>
static class Blitter
{
    static readonly Material copy = new("Blit", "copy");
    static readonly Mesh fullscreenQuad = Shapes.Screen();

    /// <summary>Scales the source to fit. The shader receives it as _MainTex.</summary>
    /// <param name="area">The part of the target that is drawn, in whole pixels; null for all.</param>
    public static void Run(Texture from, RenderTexture to, Material? with = null, Rect? area = null)
    {
        using var group = Gpu.Group((with ?? copy).Name);
        to.Bind();
        if (area is var (corner, size))
        {
            Gpu.Gl.Enable(EnableCap.ScissorTest);
            Gpu.Gl.Scissor((int)corner.X, (int)corner.Y, (uint)size.X, (uint)size.Y);
        }
        Draw(from, new(to.Width, to.Height), with ?? copy, blend: false);
        if (area != null) Gpu.Gl.Disable(EnableCap.ScissorTest);
        to.Touch(area ?? to.Whole);
    }

    /// <summary>
    /// Draws an image into a pixel rectangle of the bound framebuffer, or blends it with straight alpha. Changes the GL viewport.
    /// </summary>
    public static void Draw(Texture from, Rect to, bool blend)
    {
        Gpu.Gl.Viewport((int)to.Min.X, (int)to.Min.Y, (uint)to.Size.X, (uint)to.Size.Y);
        Draw(from, to.Size, copy, blend);
    }

    static void Draw(Texture from, Vector2 sizePx, Material material, bool blend)
    {
        var previousCamera = Painter.Camera;
        var previousOutput = Painter.Output;
        Painter.Camera = CameraUniforms.Screen(sizePx) with { Range = previousCamera.Range };
        Painter.Output = Output.Display;
        overrides.Set("_MainTex", from);
        Painter.Draw(new(fullscreenQuad, material, Matrix4x4.Identity) { Overrides = overrides, DisableBlending = !blend });
        Painter.Camera = previousCamera;
        Painter.Output = previousOutput;
        overrides.Clear();
    }

    static readonly Properties overrides = new();
}
