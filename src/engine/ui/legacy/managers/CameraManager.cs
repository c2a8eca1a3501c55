using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// The older captures and camera moves. Call the captures at the end of a frame. As a component, which the program does not create,
/// it saves a test picture when Space is pressed.
/// </summary>
public sealed class CameraManager : BaseManager, IUpdate
{
    const double MoveSeconds = 0.5;
    static readonly Vector2 fullFrame = new(1080, 1920);
    static readonly Vector2 smallFrame = new(900, 1600);

    static Tween? moveTween;
    static Tween? rotateTween;

    public static string TestPicturePath => Path.Combine(Paths.App, "Temp", "test.png");

    static Camera mainCamera => LayerCom.Get.mainCamera;

    void IUpdate.Update(in Tick frame)
    {
        if (Input.Pressed(Key.Space)) Start(SaveTestPicture());
    }

    static IEnumerator<Wait> SaveTestPicture()
    {
        yield return Wait.FrameEnd;
        Files.Write(TestPicturePath, Render(mainCamera, Screen.Size).ToPng());
    }

    /// <summary>The whole picture at the size of the window.</summary>
    public static Texture CaputreCameraOrin(Camera camera) => new(Render(camera, Screen.Size));

    /// <summary>
    /// The part of a 1080 x 1920 picture from the start point up to (width, height), in the lower left corner of a texture of that size.
    /// </summary>
    public static Texture Capture(Camera camera, Vector2 start, int width, int height)
    {
        var result = new Pixels(width, height);
        Copy(Render(camera, fullFrame), (int)start.X, (int)start.Y, result, width - (int)start.X, height - (int)start.Y);
        return new(result);
    }

    /// <summary>The whole picture at that size. The grid is asked to hide meanwhile.</summary>
    public static Texture CaptureCamWithRes(Camera camera, int width, int height)
    {
        EventManager.Post(LayerEvent.SET_GRID, false);
        try { return new(Render(camera, new(width, height))); }
        finally { EventManager.Post(LayerEvent.SET_GRID, true); }
    }

    /// <summary>The lower left part of a 900 x 1600 picture, reduced to the output width unless that is 0.</summary>
    public static Texture CaputreCamera(Camera camera, float widthRatio, float heightRatio, int outputWidth = 0) =>
        Crop(Render(camera, smallFrame), widthRatio, heightRatio, outputWidth, fromTop: false);

    /// <summary>The upper left part of a picture at the size of the window, reduced to the output width unless that is 0.</summary>
    public static Texture CaputreReverseCamera(Camera camera, float widthRatio, float heightRatio, int outputWidth = 0) =>
        Crop(Render(camera, Screen.Size), widthRatio, heightRatio, outputWidth, fromTop: true);

    static Pixels Render(Camera camera, Vector2 size)
    {
        var previous = camera.Target;
        var target = RenderTexture.Take((int)size.X, (int)size.Y, Format.Byte, "capture");
        try
        {
            camera.Target = target;
            Drawing.Render(camera);
            return target.Read();
        }
        finally
        {
            camera.Target = previous;
            target.Release();
        }
    }

    static Texture Crop(Pixels frame, float widthRatio, float heightRatio, int outputWidth, bool fromTop)
    {
        var width = Math.Clamp((int)MathF.Round(widthRatio * frame.Width), 1, frame.Width);
        var height = Math.Clamp((int)MathF.Round(heightRatio * frame.Height), 1, frame.Height);
        var part = new Pixels(width, height);
        Copy(frame, 0, fromTop ? frame.Height - height : 0, part, width, height);
        var texture = new Texture(part);
        var widest = fromTop ? frame.Width : width;
        if (outputWidth > 0 && outputWidth < widest) TextureTools.Bilinear(texture, outputWidth, Math.Max(1, outputWidth * height / width));
        return texture;
    }

    /// <summary>Copies a region to the target's lower left corner, as far as it lies inside both pictures.</summary>
    static void Copy(Pixels source, int left, int bottom, Pixels target, int width, int height)
    {
        width = Math.Min(width, Math.Min(target.Width, source.Width - left));
        height = Math.Min(height, Math.Min(target.Height, source.Height - bottom));
        for (var y = Math.Max(0, -bottom); y < height; y++)
            for (var x = Math.Max(0, -left); x < width; x++)
                target[x, y] = source[left + x, bottom + y];
    }

    public static void MoveCamera(Vector3 position, Action? done = null)
    {
        var camera = mainCamera.Transform;
        var from = camera.Position;
        moveTween?.Stop();
        moveTween = Tween.Run(camera, MoveSeconds, t => camera.Position = Vector3.Lerp(from, position, t), done: done);
    }

    public static void RotateCamera(Vector3 eulerDegrees, Action? done = null)
    {
        var camera = mainCamera.Transform;
        var from = camera.Rotation;
        var to = Maths.FromEuler(eulerDegrees);
        rotateTween?.Stop();
        rotateTween = Tween.Run(camera, MoveSeconds, t => camera.Rotation = Quaternion.Slerp(from, to, t), done: done);
    }

    /// <summary>Stops both moves where they are, without calling back.</summary>
    public static void ClearTween()
    {
        moveTween?.Stop();
        rotateTween?.Stop();
    }
}
