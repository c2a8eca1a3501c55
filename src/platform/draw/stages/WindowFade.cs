using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Lets what the window showed last fade out over what it shows next. A still picture has finer shapes than the moving one before it, and
/// would otherwise seem to jump.
/// </summary>
sealed class WindowFade
{
    const double Seconds = 0.15;
    const double LongestStep = 0.05;   // The frame that draws a still picture takes long.

    static readonly Material material = new("Blit", "fade");

    RenderTexture? previous;
    double lastTime;
    double secondsLeft;

    public bool IsRunning => previous != null;

    /// <summary>Call this before anything new is drawn into the window.</summary>
    public void Begin()
    {
        End();
        lastTime = Clock.Now;
        secondsLeft = Seconds;
        previous = RenderTexture.Take((int)Window.SizePx.X, (int)Window.SizePx.Y, Format.Byte, "previous window");
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        Gpu.Gl.BindTexture(TextureTarget.Texture2D, previous.Handle);
        Gpu.Gl.CopyTexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, 0, 0, (uint)previous.Width, (uint)previous.Height);
    }

    public void End()
    {
        previous?.Release();
        previous = null;
    }

    /// <summary>Draws what is left of the last picture, if anything.</summary>
    public void Draw()
    {
        if (previous == null) return;
        secondsLeft -= Math.Min(Clock.Now - lastTime, LongestStep);
        lastTime = Clock.Now;
        if (secondsLeft <= 0 || Window.SizePx != new System.Numerics.Vector2(previous.Width, previous.Height))
        {
            End();
            return;
        }
        material.Set("_Opacity", (float)(secondsLeft / Seconds));
        Blitter.Draw(previous, new(0, 0, previous.Width, previous.Height), blend: true, material);
    }
}
