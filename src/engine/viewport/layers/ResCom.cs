using System.Diagnostics.CodeAnalysis;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Owns the render targets of the viewport's cameras, and caches textures loaded from files.</summary>
public sealed class ResCom : ComSingleton<ResCom>
{
    /// <summary>The largest page that is drawn: 8K, or A4 at 600 dpi.</summary>
    public const int MaxPagePixels = 36_000_000;
    const float MaxViewPixels = 3840 * 2160;   // with the post effect buffers, targets of this size take about a gigabyte

    readonly Dictionary<string, Texture> tex2dMap = [];
    RenderTexture? mainCameraRT;
    RenderTexture? miniCameraRT;
    RenderTexture? mainCameraDepthRT;
    RenderTexture? mainCameraForcusRT;
    RenderTexture? miniCameraForcusRT;
    RenderTexture? deputyCameraRT;
    RenderTexture? deputyMiniCameraRT;

    public RenderTexture? GetMainCameraRT() => mainCameraRT;
    public RenderTexture? GetMiniCameraRT() => miniCameraRT;
    public RenderTexture? GetDefaultCameraRT() => deputyCameraRT;
    public RenderTexture? GetDepthCopyRT() => mainCameraDepthRT;

    /// <summary>The target of the mini camera while it looks through a shot camera.</summary>
    public RenderTexture? GetMiniShotRT() => IsFocused ? miniCameraForcusRT : miniCameraRT;

    /// <summary>False for the targets of captures and of the free view.</summary>
    public bool IsPageTarget(RenderTexture? target) =>
        target != null && (target == (mainCameraForcusRT ?? mainCameraRT) || target == GetMiniShotRT());

    bool IsFocused => mainCameraForcusRT != null;

    protected override void Created() => SceneCom.Get.preLoadScene += _ =>
    {
        ReleaseRTMain();
        ReleaseRTFocus();
        tex2dMap.Clear();
    };

    /// <summary>Gives the main and mini cameras page-sized render targets.</summary>
    public void CreateMainCameraRT(int width, int height)
    {
        Log.Info($"CreateMainCameraRT : w : {width} h : {height}");
        if (mainCameraRT != null && !HasSize(mainCameraRT, width, height))
        {
            Log.Info("Release MainRT");
            ReleaseRTMain();
        }
        if (mainCameraRT == null)
        {
            mainCameraRT = RenderTexture.Take(width, height, Format.Byte, "MainCameraRT");
            miniCameraRT = RenderTexture.Take(width, height, Format.Byte, "MiniCameraRT");
            mainCameraDepthRT = RenderTexture.Take(width, height, Format.Half, "MainDepthRT");
        }
        ReleaseRTFocus();
        SetTargets(mainCameraRT, miniCameraRT);
    }

    /// <summary>Gives the main and mini cameras render targets for the focused region of the page.</summary>
    public void CreateMainCameraFocusRT(int width, int height)
    {
        Log.Info($"CreateMainCameraFocusRT : w : {width} h : {height}");
        if (mainCameraForcusRT != null && !HasSize(mainCameraForcusRT, width, height))
        {
            Log.Info("Release FocusRT");
            ReleaseRTFocus();
        }
        mainCameraForcusRT ??= RenderTexture.Take(width, height, Format.Byte, "mainCameraForcusRT");
        miniCameraForcusRT ??= RenderTexture.Take(width, height, Format.Byte, "miniCameraForcusRT");
        SetTargets(mainCameraForcusRT, miniCameraForcusRT);
    }

    static void SetTargets(RenderTexture main, RenderTexture? mini)
    {
        var view = LayerCom.Get;
        view.cameraMain.Target = main;
        if (view.miniCameraIndex == 0) return;   // the free view keeps its own target
        view.cameraMini.Target = mini;
        view.SetMiniCameraRT(mini);   // a composited page takes its place when it is shown
    }

    /// <summary>Returns a render target of the window's current size.</summary>
    public RenderTexture CreateDeputyCameraRT()
    {
        var width = (int)Screen.Size.X;
        var height = (int)Screen.Size.Y;
        Log.Info($"CreateDeputyCameraRT : w : {width} h : {height}");
        if (deputyCameraRT != null && !HasSize(deputyCameraRT, width, height))
        {
            Log.Info("ReCreate DeputyCameraRT!!!");
            Release(ref deputyCameraRT);
        }
        return deputyCameraRT ??= RenderTexture.Take(width, height, Format.Byte, "deputyCameraRT");
    }

    /// <summary>Gives the mini camera a 16:9 render target, which keeps the size that it was first created with.</summary>
    public RenderTexture CreateDeputyMiniCameraRT()
    {
        var width = (int)Screen.Size.X;
        deputyMiniCameraRT ??= RenderTexture.Take(width, width / 16 * 9, Format.Byte, "deputyMiniCameraRT");
        return LayerCom.Get.cameraMini.Target = deputyMiniCameraRT;
    }

    public void ReleaseRTMain()
    {
        Release(ref mainCameraRT);
        Release(ref miniCameraRT);
        Release(ref mainCameraDepthRT);
    }

    public void ReleaseRTFocus()
    {
        Release(ref mainCameraForcusRT);
        Release(ref miniCameraForcusRT);
    }

    /// <summary>
    /// Reloads the file into its cached texture, so that all users see the new image. Returns null when the file does not exist.
    /// </summary>
    public Texture? RefreshTex2D(string path)
    {
        if (!File.Exists(path)) return null;
        if (!tex2dMap.TryGetValue(path, out var texture)) return TryLoad(path, out texture) ? texture : null;
        if (Files.Read(path) is { } bytes && Pixels.Decode(bytes) is { } image) texture.Upload(image);
        else Log.Error($"{path} is no longer a valid image; the previous texture is kept");
        return texture;
    }

    /// <summary>Returns the texture that the open scene has loaded from the file, which may be gone; null if there is none.</summary>
    public Texture? FindTex2D(string path) => tex2dMap.GetValueOrDefault(path);

    /// <summary>Returns the cached texture, loading it on first use.</summary>
    public Texture? GetTex2D(string path) => tex2dMap.TryGetValue(path, out var texture) || TryLoad(path, out texture) ? texture : null;

    bool TryLoad(string path, [NotNullWhen(true)] out Texture? texture)
    {
        texture = null;
        try { texture = tex2dMap[path] = Utils.CreateTex(path); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            Log.Error($"{path} cannot be shown: {e.Message}");
        }
        return texture != null;
    }

    /// <summary>Scales an oversized view down, keeping its aspect ratio.</summary>
    public static (int Width, int Height) ClampViewSize(int width, int height)
    {
        var shrink = Math.Min(1, MathF.Sqrt(MaxViewPixels / Math.Max(1, (float)width * height)));
        return (ClampSide(width), ClampSide(height));

        int ClampSide(int px) => Math.Clamp((int)(px * shrink), 1, RenderTexture.MaxSize);
    }

    static bool HasSize(RenderTexture image, int width, int height) => image.Width == width && image.Height == height;

    static void Release(ref RenderTexture? image)
    {
        if (image == null) return;
        // The previous scene's cameras live for one more frame and must not render into a released target.
        if (LayerCom.Get.layers.Alive())
            foreach (var camera in (ReadOnlySpan<Camera>)[LayerCom.Get.cameraMain, LayerCom.Get.cameraDeputy, LayerCom.Get.cameraMini])
                if (camera.Target == image) camera.Target = null;
        image.Release();
        image = null;
    }
}
