using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Brings the pictures and the interface's sheets into the window, where something changed.</summary>
sealed class WindowStage
{
    static readonly Material divide = new("Tovix/Straight", "straight alpha");

    long done;
    int composition;   // which pictures lay over each other the last time
    readonly Dictionary<Camera, long> interfacesDone = [];

    /// <summary>Interface cameras with a target of their own; those without one are laid into the window.</summary>
    public void DrawInto(Camera camera, RenderTexture target)
    {
        if (Drawing.Sheets is not { } sheets) return;
        var newest = Math.Max(camera.Version, sheets.Paint(camera, out _));
        if (newest <= interfacesDone.GetValueOrDefault(camera) && target.Version <= interfacesDone[camera]) return;
        Drawing.RaiseBegin(camera);
        var together = RenderTexture.Take(target.Width, target.Height, Format.Byte, "sheets");
        var back = camera.Background;
        together.Clear(new(back.X * back.W, back.Y * back.W, back.Z * back.W, back.W));
        sheets.Composite(camera);
        Drawing.RaiseSceneDrawn(camera);
        Blitter.Run(together, target, divide);
        together.Release();
        Drawing.RaiseEnd(camera);
        interfacesDone[camera] = Changes.Latest;
        Stages.Count("sheets");
    }

    /// <summary>True when the window shows something new.</summary>
    public bool Draw(RenderTexture? lowest, List<Camera> interfaces, bool software)
    {
        var whole = new Rect(Vector2.Zero, Window.SizePx);
        var (newest, changed) = (Math.Max(Window.Version, lowest?.Version ?? 0), default(Rect));
        var together = HashCode.Combine(lowest);
        foreach (var camera in interfaces)
        {
            together = HashCode.Combine(together, camera.Id);
            newest = Math.Max(newest, camera.Version);
        }
        if (together != composition) newest = long.MaxValue;
        if (newest > done) changed = whole;
        composition = together;
        foreach (var camera in interfaces) Add(camera);
        Add(null);
        if (newest <= done) return false;
        if (!software || changed.Size == Vector2.Zero) changed = whole;
        foreach (var camera in interfaces) Drawing.RaiseBegin(camera);
        Compose(0, lowest, interfaces, changed);
        foreach (var camera in interfaces)
        {
            Drawing.RaiseSceneDrawn(camera);
            Drawing.RaiseEnd(camera);
        }
        done = Changes.Latest;
        Stages.Count("window");
        return true;

        void Add(Camera? camera)
        {
            if (Drawing.Sheets is not { } sheets) return;
            newest = Math.Max(newest, sheets.Paint(camera, out var part));
            if (part.Size != Vector2.Zero) changed = changed.Size == Vector2.Zero ? part : changed.Join(part);
        }
    }

    /// <summary>Lays the sheets of the window over each other, inside a rectangle.</summary>
    public static void Compose(uint framebuffer, RenderTexture? lowest, List<Camera> interfaces, Rect part)
    {
        var gl = Gpu.Gl;
        var (width, height) = ((int)Window.SizePx.X, (int)Window.SizePx.Y);
        var (low, high) = (part.Min, part.Max);
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor((int)MathF.Floor(low.X), (int)MathF.Floor(low.Y), (uint)(MathF.Ceiling(high.X) - MathF.Floor(low.X)), (uint)(MathF.Ceiling(high.Y) - MathF.Floor(low.Y)));
        if (lowest != null)
        {
            gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, lowest.Framebuffer);
            gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, framebuffer);
            gl.BlitFramebuffer(0, 0, lowest.Width, lowest.Height, 0, 0, width, height, ClearBufferMask.ColorBufferBit,
                lowest.Width == width ? BlitFramebufferFilter.Nearest : BlitFramebufferFilter.Linear);
        }
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        gl.ColorMask(true, true, true, true);
        if (lowest == null)
        {
            var back = interfaces.Count > 0 ? interfaces[0].Background : Vector4.Zero;
            gl.ClearColor(back.X * back.W, back.Y * back.W, back.Z * back.W, 1);
            gl.Clear((uint)ClearBufferMask.ColorBufferBit);
        }
        if (Drawing.Sheets is { } sheets)
        {
            foreach (var camera in interfaces) sheets.Composite(camera);
            sheets.Composite(null);
        }
        gl.Disable(EnableCap.ScissorTest);
    }
}
