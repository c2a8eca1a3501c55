using Silk.NET.OpenGL;

namespace Tovix.Platform;

partial class Drawing
{
    const int MaxSampledPixels = 1 << 21;   // Each takes 80 bytes, and all others about 30.
    const int HugePixels = 1 << 24;

    /// <summary>
    /// Asked several times during a large picture, which can take minutes. If it returns true, <see cref="Render"/> gives up. The program
    /// sets it, so that it can save and end when the system demands it.
    /// </summary>
    public static Func<bool>? IsCancelled { get; set; }

    /// <summary>
    /// Renders a camera into its target now, at full quality, whether or not the camera is enabled. Call it at the end of a frame.
    /// Throws <see cref="InvalidOperationException"/> if the device cannot draw the picture, and
    /// <see cref="OperationCanceledException"/> if the program has to end.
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
            if (target.Width * target.Height > HugePixels)
            {
                foreach (var view in stages.Values) view.ReleaseBuffers();
                CHeap.Trim();
            }
            // Not the camera's cached stage: that keeps the buffers of the view, and these can be very large.
            var stage = new CameraStage(camera, MaxSampledPixels);
            try
            {
                if (!stage.DrawScene(Quality.Fixed ?? steps!.Still, interrupted: IsCancelled))
                    throw new OperationCanceledException("The program has to end");
            }
            finally { stage.Dispose(); }
        }
        var error = Gpu.Gl.GetError();
        // The caller needs the memory to read and encode the picture.
        Gpu.Finish();
        RenderTexture.DropUnused(maxIdleFrames: 0);
        Gpu.DeleteFreedObjects();
        if (error != GLEnum.NoError) throw new InvalidOperationException($"the device cannot draw {target.Width} x {target.Height} pixels");
    }
}
