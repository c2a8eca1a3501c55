using System.Numerics;

namespace Tovix.Platform;

/// <summary>Draws a texture over a whole render target, optionally through a material.</summary>
static class Blitter
{
    static readonly Material copy = new("Blit", "copy");
    static readonly Mesh fullscreenQuad = Shapes.Screen();

    /// <summary>Scales the source to fit. The shader receives it as _MainTex.</summary>
    public static void Run(Texture from, RenderTexture to, Material? with = null)
    {
        to.Bind();
        var previousCamera = Painter.Camera;
        var previousOutput = Painter.Output;
        Painter.Camera = CameraUniforms.Screen(new(to.Width, to.Height)) with { Range = previousCamera.Range };
        Painter.Output = Output.Display;
        overrides.Set("_MainTex", from);
        Painter.Draw(new(fullscreenQuad, with ?? copy, Matrix4x4.Identity) { Overrides = overrides, DisableBlending = true });
        Painter.Camera = previousCamera;
        Painter.Output = previousOutput;
        overrides.Clear();
        to.Touch();
    }

    static readonly Properties overrides = new();
}
