using Silk.NET.OpenGL;

namespace Tovix.Platform;

partial class Drawing
{
    const int BytesPerPixel = 80;   // four samples of 16 bytes, and their average

    /// <summary>
    /// Renders a camera into its target now, at full quality, whether or not the camera is enabled. Call it at the end of a frame.
    /// Throws <see cref="InvalidOperationException"/> if the device cannot draw the picture.
    /// </summary>
    public static void Render(Camera camera)
    {
        var target = camera.Target ?? throw new ArgumentException($"{camera} has no render target");
        Gpu.Gl.GetError();   // clears the error flag
        DeferredTexture.WaitForAll(true);
        TakeFromWindow();
        if (camera.Interface) window.DrawInto(camera, target);
        else
        {
            // Not the camera's cached stage: that keeps the buffers of the view, and these can be very large.
            var stage = new CameraStage(camera);
            try
            {
                CHeap.RunWithReserve((long)target.Width * target.Height * BytesPerPixel,
                    () => stage.DrawScene(Quality.Fixed ?? steps!.Still));
            }
            finally { stage.Dispose(); }
        }
        var error = Gpu.Gl.GetError();
        Gpu.DeleteFreedObjects();
        if (error != GLEnum.NoError) throw new InvalidOperationException($"the device cannot draw {target.Width} x {target.Height} pixels");
    }
}
