using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>Composites the scene images and the UI into the window whenever any of them has changed.</summary>
sealed class WindowStage
{
    /// <summary>A scene camera's image and its place in the window, in pixels.</summary>
    public readonly record struct SceneImage(RenderTexture Texture, Rect Place);

    static readonly Material unpremultiply = new("Tovix/Straight", "straight alpha");

    readonly WindowFade fade = new();
    long renderedVersion;
    int composition;   // a hash of the layers that were composited last time

    /// <summary>Renders a UI camera that has its own target. UI cameras without one are composited into the window.</summary>
    public void DrawInto(Camera camera, RenderTexture target)
    {
        if (Drawing.Sheets is not { } sheets) return;
        var newest = Math.Max(camera.Version, sheets.Paint(camera, out _));
        if (Math.Max(newest, target.Version) <= camera.RenderedUiVersion) return;
        Drawing.TakeFromWindow();
        using var group = Gpu.Group(camera.Object.Name);
        Drawing.RaiseBegin(camera);
        var premultiplied = RenderTexture.Take(target.Width, target.Height, Format.Byte, "sheets");
        var background = camera.Background;
        premultiplied.Clear(new(background.X * background.W, background.Y * background.W, background.Z * background.W, background.W));
        sheets.Composite(camera, new(0, 0, target.Width, target.Height));
        Drawing.RaiseSceneDrawn(camera);
        Blitter.Run(premultiplied, target, unpremultiply);
        premultiplied.Release();
        Drawing.RaiseEnd(camera);
        camera.RenderedUiVersion = Changes.Latest;
        Stages.Count("sheets");
    }

    /// <summary>Makes the next <see cref="Draw"/> redraw the whole window.</summary>
    public void Invalidate() => renderedVersion = -1;

    /// <summary>Whether the window still changes by itself.</summary>
    public bool IsFading => fade.IsRunning;

    /// <summary>Lets the next still picture replace a moving one gradually, or ends that because something moves again.</summary>
    public void Fade(bool isOn)
    {
        if (isOn) fade.Begin();
        else fade.End();
    }

    /// <summary>Returns true if the window's contents changed.</summary>
    public bool Draw(List<SceneImage> sceneImages, List<Camera> uiCameras, bool software)
    {
        var windowRect = new Rect(Vector2.Zero, Window.SizePx);
        var newest = Window.Version;
        var changed = default(Rect);
        var layersHash = 0;
        foreach (var image in sceneImages)
        {
            layersHash = HashCode.Combine(layersHash, image);
            newest = Math.Max(newest, image.Texture.Version);
        }
        foreach (var camera in uiCameras)
        {
            layersHash = HashCode.Combine(layersHash, camera.Id);
            newest = Math.Max(newest, camera.Version);
        }
        if (layersHash != composition || fade.IsRunning) newest = long.MaxValue;
        if (newest > renderedVersion) changed = windowRect;
        composition = layersHash;
        foreach (var camera in uiCameras) PaintUi(camera);
        PaintUi(null);
        if (newest <= renderedVersion) return false;
        var backdrop = FindBackdrop(sceneImages, uiCameras);
        Drawing.TakeFromWindow(backdrop);
        WindowTarget.Backdrop = backdrop;
        if (!software || changed.Size == Vector2.Zero) changed = windowRect;
        foreach (var camera in uiCameras) Drawing.RaiseBegin(camera);
        Compose(0, sceneImages, uiCameras, changed);
        fade.Draw();
        WindowTarget.IsBare = false;
        foreach (var camera in uiCameras)
        {
            Drawing.RaiseSceneDrawn(camera);
            Drawing.RaiseEnd(camera);
        }
        renderedVersion = Changes.Latest;
        Stages.Count("window");
        return true;

        void PaintUi(Camera? camera)
        {
            if (Drawing.Sheets is not { } sheets) return;
            newest = Math.Max(newest, sheets.Paint(camera, out var region));
            changed = changed.Join(region);
        }
    }

    /// <summary>Composites the scene images and all UI layers within a rectangle.</summary>
    public static void Compose(uint framebuffer, List<SceneImage> sceneImages, List<Camera> uiCameras, Rect region)
    {
        using var group = Gpu.Group("window");
        var gl = Gpu.Gl;
        var (width, height) = ((int)Window.SizePx.X, (int)Window.SizePx.Y);
        var (min, max) = (region.Min, region.Max);
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor((int)MathF.Floor(min.X), (int)MathF.Floor(min.Y), (uint)(MathF.Ceiling(max.X) - MathF.Floor(min.X)),
            (uint)(MathF.Ceiling(max.Y) - MathF.Floor(min.Y)));
        var backdrop = FindBackdrop(sceneImages, uiCameras);
        var isSceneImage = backdrop != null && sceneImages.Count > 0;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.ColorMask(true, true, true, true);
        // A software renderer takes a pass of its own to clear what a copy then overwrites.
        if (!isSceneImage && !IsCovered(uiCameras, region))
        {
            var background = uiCameras.Count > 0 ? uiCameras[0].Background : Vector4.Zero;
            gl.ClearColor(background.X * background.W, background.Y * background.W, background.Z * background.W, 1);
            gl.Clear((uint)ClearBufferMask.ColorBufferBit);
        }
        for (var i = 0; i < sceneImages.Count; i++)
        {
            var (image, place) = sceneImages[i];
            if (!image.IsInWindow) Blitter.Draw(image, place, blend: image != backdrop);
        }
        gl.Viewport(0, 0, (uint)width, (uint)height);
        if (Drawing.Sheets is { } sheets)
        {
            foreach (var camera in uiCameras) sheets.Composite(camera, region);
            sheets.Composite(null, region);
        }
        gl.Disable(EnableCap.ScissorTest);
    }

    static bool IsCovered(List<Camera> uiCameras, Rect region)
    {
        if (Drawing.Sheets is not { } sheets) return false;
        foreach (var camera in uiCameras)
            if (sheets.Covers(camera, region)) return true;
        return sheets.Covers(null, region);
    }

    /// <summary>Returns the opaque camera image that fills the window below everything else, or null.</summary>
    static RenderTexture? FindBackdrop(List<SceneImage> sceneImages, List<Camera> uiCameras) =>
        sceneImages is [var bottom, ..] ? bottom.Place.Size == Window.SizePx ? bottom.Texture : null
            : Drawing.Sheets?.FindBackdrop(uiCameras);
}
