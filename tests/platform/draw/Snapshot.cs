/*
 * Draws the registered renderers from a temporary camera into a texture of the stage's size and
 * returns its pixels. Take sets the painter's output and camera first, collects the draw items
 * through Items, draws them by queue and then runs the hooks in immediate mode. The depth buffer
 * from AddDepth belongs to Take, which detaches and deletes it before it releases the texture.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform.Tests;

/// <summary>Draws the renderers directly, bypassing the camera pipeline: sRGB output, no shadows, no effects.</summary>
static class Snapshot
{
    public static Pixels Take(Vector3 from, Vector3 to, Vector4 background = default, Action<Camera>? set = null, Action? hooks = null)
    {
        var camera = new SceneObject("snapshot").Add<Camera>(set);
        camera.Transform.Position = from;
        camera.Transform.LookAt(to);
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        target.Clear(background);
        var depth = AddDepth();
        Painter.Output = Output.Display;
        Painter.Camera = CameraUniforms.Of(camera.WorldToView, camera.ViewToClip, from, camera.Transform.Forward,
            new(Stage.Width, Stage.Height), camera.Near, camera.Far, camera.Orthographic);
        var items = Items(camera);
        target.Bind();
        // OrderBy is stable, so items of one queue keep the order in which they were collected. A
        // material without a shader counts as opaque.
        foreach (var item in items.OrderBy(i => i.Material.Shader?.Queue ?? Queue.Opaque)) Painter.Draw(item);
        Immediate.Enabled = true;
        hooks?.Invoke();
        Immediate.Enabled = false;
        Gpu.Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment,
            RenderbufferTarget.Renderbuffer, 0);
        Gpu.Gl.DeleteRenderbuffer(depth);
        var picture = target.Read();
        target.Release();
        camera.Object.DestroyNow();
        return picture;
    }

    public static List<DrawItem> Items(Camera camera)
    {
        var items = new List<DrawItem>();
        foreach (var renderer in Renderer.All) renderer.Collect(ViewPoint.Of(camera), items);
        return items;
    }

    static uint AddDepth()
    {
        var gl = Gpu.Gl;
        var depth = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, depth);
        gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.DepthComponent24, Stage.Width, Stage.Height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer,
            depth);
        // Clearing the depth obeys the depth mask, so a mask left off by earlier drawing would
        // keep the old values.
        gl.DepthMask(true);
        gl.ClearDepth(1);
        gl.Clear((uint)ClearBufferMask.DepthBufferBit);
        return depth;
    }

    /// <summary>
    /// Writes a PNG only if TOVIX_PICTURES names a folder, which has to exist; otherwise it does
    /// nothing.
    /// </summary>
    public static void Save(this Pixels picture, string name)
    {
        if (Environment.GetEnvironmentVariable("TOVIX_PICTURES") is { } folder)
            File.WriteAllBytes(Path.Combine(folder, name + ".png"), picture.ToPng());
    }
}
