using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// A camera's moving picture, drawn straight into the camera's target or the window. In the target, only the part that differs from the
/// last picture is drawn again.
/// </summary>
sealed class DirectPicture(Camera camera)
{
    const float MaxPart = 0.7f;   // of a picture; with more, it is faster to draw all of it into the window

    readonly ChangeFinder changes = new(camera);
    DirectTarget? target;
    Rect area;      // the part that was drawn last
    long version;   // of the image, if nobody else has drawn into it

    /// <summary>The depth of the last picture, unless it was drawn into the window.</summary>
    public Texture Depth => target!.Depth;

    /// <summary>Binds the image or the window, and returns the part that has to be drawn. The list loses what lies outside.</summary>
    /// <param name="onlyObjectsChanged">Whether the view, the lights and the set of objects are still the same.</param>
    /// <param name="groundFirst">Whether the ground is drawn before the objects.</param>
    /// <param name="canUseWindow">Whether nothing will be drawn over the finished image.</param>
    public Rect Bind(RenderTexture image, SceneList list, bool onlyObjectsChanged, bool groundFirst, bool canUseWindow)
    {
        var change = changes.Find(list, onlyObjectsChanged, groundFirst);
        area = image.Whole;
        // The interface covers the picture in the window, so only what changes most of it is drawn there.
        if (change.Size.X * change.Size.Y > MaxPart * image.Width * image.Height && canUseWindow && WindowTarget.Accepts(image))
        {
            WindowTarget.Bind(image);
            return area;
        }
        TargetFor(image).Bind();
        if (image.Version != version) return area;
        list.Restrict(camera.WorldToClip, image.Whole.Size, change);
        return area = change;
    }

    /// <summary>Binds what <see cref="Bind"/> would. Its format decides what is compiled, and the image stays where it is.</summary>
    public void BindForWarmUp(RenderTexture image, bool canUseWindow)
    {
        var isWindow = canUseWindow && WindowTarget.Accepts(image);
        Gpu.Gl.BindFramebuffer(FramebufferTarget.Framebuffer, isWindow ? 0 : TargetFor(image).Framebuffer);
    }

    public void DrawOverlays(SceneList list)
    {
        using var group = Gpu.Group("overlays");
        Painter.Output = Output.Display;
        foreach (var item in list.Overlays) Painter.Draw(item);
        changes.Overlays.Draw();
    }

    /// <summary>Tells the image's users which part of it is new.</summary>
    public void Finish(RenderTexture image)
    {
        image.Touch(area);
        version = image.IsInWindow ? 0 : image.Version;
    }

    /// <summary>Makes the next picture a whole one, because something else was drawn into the image.</summary>
    public void Invalidate() => version = 0;

    public void Release()
    {
        target?.Dispose();
        target = null;
    }

    DirectTarget TargetFor(RenderTexture image)
    {
        if (target?.Target == image) return target;
        target?.Dispose();
        version = 0;
        return target = new(image);
    }
}
