using System.Numerics;

namespace Tovix.Platform;

/// <summary>Fills a whole picture from another one through a material.</summary>
static class Blitter
{
    static readonly Material copy = new("Blit", "copy");
    static readonly Mesh screen = Shapes.Screen();

    /// <summary>Scaled to fit. The source is the shader's _MainTex.</summary>
    public static void Run(Texture from, RenderTexture to, Material? with = null)
    {
        to.Bind();
        var (eye, output) = (Painter.Eye, Painter.Output);
        Painter.Eye = Eye.Screen(new(to.Width, to.Height)) with { Range = eye.Range };
        Painter.Output = Output.Display;
        source.Set("_MainTex", from);
        Painter.Draw(new(screen, with ?? copy, Matrix4x4.Identity) { Overrides = source, Replaces = true });
        (Painter.Eye, Painter.Output) = (eye, output);
        source.Clear();
        to.Touch();
    }

    static readonly Properties source = new();
}
