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
    /// <param name="second">Receives the shader's second result.</param>
    public static void Run(Texture from, RenderTexture to, Material? with = null, Rect? area = null, RenderTexture? second = null) =>
        Run(from, to, with, area, second, tiles: 0);

    static void Run(Texture from, RenderTexture to, Material? with, Rect? area, RenderTexture? second, int tiles)
    {
        using var group = Gpu.Group((with ?? copy).Name);
        to.Bind();
        if (second != null) to.Attach(second);
        if (area is var (corner, size))
        {
            Gpu.Gl.Enable(EnableCap.ScissorTest);
            Gpu.Gl.Scissor((int)corner.X, (int)corner.Y, (uint)size.X, (uint)size.Y);
        }
        if (tiles > 0)
        {
            Gpu.Gl.ClearColor(0, 0, 0, 0);
            Gpu.Gl.Clear((uint)ClearBufferMask.ColorBufferBit);
        }
        Draw(from, new(to.Width, to.Height), with ?? copy, blend: false, tiles);
        if (area != null) Gpu.Gl.Disable(EnableCap.ScissorTest);
        if (second != null) to.Detach();
        to.Touch(area ?? to.Whole);
    }

    /// <summary>
    /// Clears an area of the target and draws some tiles of it. The shader places six vertices for each of them, by gl_VertexID.
    /// </summary>
    public static void RunTiles(Texture from, RenderTexture to, Material with, int count, Rect area, RenderTexture? second) =>
        Run(from, to, with, area, second, count);

    /// <summary>
    /// Draws an image into a pixel rectangle of the bound framebuffer, or blends it with straight alpha. Changes the GL viewport.
    /// </summary>
    public static void Draw(Texture from, Rect to, bool blend, Material? with = null)
    {
        Gpu.Gl.Viewport((int)to.Min.X, (int)to.Min.Y, (uint)to.Size.X, (uint)to.Size.Y);
        Draw(from, to.Size, with ?? copy, blend);
    }

    static void Draw(Texture from, Vector2 sizePx, Material material, bool blend, int tiles = 0)
    {
        var previousCamera = Painter.Camera;
        var previousOutput = Painter.Output;
        Painter.Camera = CameraUniforms.Screen(sizePx) with { Range = previousCamera.Range };
        Painter.Output = Output.Display;
        overrides.Set("_MainTex", from);
        var item = new DrawItem(fullscreenQuad, material, Matrix4x4.Identity) { Overrides = overrides, DisableBlending = !blend };
        if (tiles == 0) Painter.Draw(item);
        else
        {
            Painter.Prepare(material.Shader!, material.Properties, item);
            Gpu.Gl.DrawArrays(PrimitiveType.Triangles, 0, (uint)tiles * 6);
        }
        Painter.Camera = previousCamera;
        Painter.Output = previousOutput;
        overrides.Clear();
    }

    static readonly Properties overrides = new();
}
