using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>A camera device. SDL's camera subsystem runs only while one is open. No call waits for a picture.</summary>
public sealed unsafe class Webcam : IDisposable
{
    const int PicturesPerSecond = 30;
    // A camera that delivers as fast as its pictures are copied must not hold up the frame.
    const int MaxPicturesPerRead = 8;

    SDL_Camera* device;
    Pixels? picture;

    Webcam(SDL_Camera* device) => this.device = device;

    /// <summary>True if the user has refused access. Until they answer, no pictures arrive.</summary>
    public bool IsDenied => (int)SDL_GetCameraPermissionState(device) < 0;

    /// <summary>Opens the last camera of the system, or returns null. SDL converts its pictures to the given size.</summary>
    public static Webcam? Open(int width, int height)
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA)) return null;
        var format = new SDL_CameraSpec
        {
            format = SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888,   // R, G, B, A in memory
            width = width,
            height = height,
            framerate_numerator = PicturesPerSecond,
            framerate_denominator = 1,
        };
        using var cameras = SDL_GetCameras();
        var device = cameras is { Count: > 0 } ? SDL_OpenCamera(cameras[cameras.Count - 1], &format) : null;
        if (device != null) return new(device);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
        return null;
    }

    /// <summary>The newest picture, or null if none has arrived since the last call. The next call overwrites it.</summary>
    public Pixels? ReadNewest()
    {
        Pixels? newest = null;
        for (var i = 0; i < MaxPicturesPerRead; i++)
        {
            ulong timestamp;
            var surface = SDL_AcquireCameraFrame(device, &timestamp);
            if (surface == null) break;
            newest = Copy(surface);
            SDL_ReleaseCameraFrame(device, surface);
        }
        return newest;
    }

    public void Dispose()
    {
        // SDL has closed the device itself if it was shut down first.
        if (device == null || SDL_WasInit(SDL_InitFlags.SDL_INIT_CAMERA) == 0) return;
        SDL_CloseCamera(device);
        device = null;
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);
    }

    Pixels Copy(SDL_Surface* surface)
    {
        if (picture?.Width != surface->w || picture.Height != surface->h) picture = new(surface->w, surface->h);
        var rowBytes = picture.Width * 4;
        for (var y = 0; y < picture.Height; y++)
        {
            var row = new ReadOnlySpan<byte>((byte*)surface->pixels + y * surface->pitch, rowBytes);
            row.CopyTo(picture.Bytes.AsSpan((picture.Height - 1 - y) * rowBytes));
        }
        return picture;
    }
}
