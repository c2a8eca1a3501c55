using System.Diagnostics.CodeAnalysis;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>The pictures that the cameras of the view draw into, and pictures from files.</summary>
public sealed class ResCom : ComSingleton<ResCom>
{
    const float MostPixels = 3840 * 2160;   // a large window; with all that effects need, pictures of that size take a gigabyte

    readonly Dictionary<string, Texture> tex2dMap = [];
    RenderTexture? mainCameraRT, miniCameraRT, mainCameraDepthRT, mainLayerRT, miniLayerRT;   // as large as the page
    RenderTexture? mainCameraForcusRT, miniCameraForcusRT;
    RenderTexture? deputyCameraRT, deputyMiniCameraRT;

    public RenderTexture? GetMainCameraRT() => mainCameraRT;
    public RenderTexture? GetMiniCameraRT() => miniCameraRT;
    public RenderTexture? GetMainLayerRT() => mainLayerRT;
    public RenderTexture? GetMiniLayerRT() => miniLayerRT;
    public RenderTexture? GetDefaultCameraRT() => deputyCameraRT;
    public RenderTexture? GetDepthCopyRT() => mainCameraDepthRT;

    protected override void Created() => SceneCom.Get.preLoadScene += _ =>
    {
        ReleaseRTMain();
        ReleaseRTFocus();
    };

    /// <summary>Main and mini camera draw pictures of that size, or of that shape when it is too large.</summary>
    public void CreateMainCameraRT(int width, int height)
    {
        (width, height) = Drawable(width, height);
        Log.Info($"CreateMainCameraRT : w : {width} h : {height}");
        if (mainCameraRT != null && !Fits(mainCameraRT, width, height))
        {
            Log.Info("Release MainRT");
            ReleaseRTMain();
        }
        if (mainCameraRT == null)
        {
            mainCameraRT = RenderTexture.Take(width, height, Format.Half, "MainCameraRT");
            mainLayerRT = RenderTexture.Take(width, height, Format.Byte, "MainLayerRT");
            miniCameraRT = RenderTexture.Take(width, height, Format.Half, "MiniCameraRT");
            miniLayerRT = RenderTexture.Take(width, height, Format.Byte, "MiniLayerRT");
            mainCameraDepthRT = RenderTexture.Take(width, height, Format.Half, "MainDepthRT");
        }
        (LayerCom.Get.cameraMain.Target, LayerCom.Get.cameraMini.Target) = (mainCameraRT, miniCameraRT);
    }

    /// <summary>The same for the part of the page that is worked on.</summary>
    public void CreateMainCameraFocusRT(int width, int height)
    {
        (width, height) = Drawable(width, height);
        Log.Info($"CreateMainCameraFocusRT : w : {width} h : {height}");
        if (mainCameraForcusRT != null && !Fits(mainCameraForcusRT, width, height))
        {
            Log.Info("Release FocusRT");
            ReleaseRTFocus();
        }
        mainCameraForcusRT ??= RenderTexture.Take(width, height, Format.Byte, "mainCameraForcusRT");
        miniCameraForcusRT ??= RenderTexture.Take(width, height, Format.Byte, "miniCameraForcusRT");
        (LayerCom.Get.cameraMain.Target, LayerCom.Get.cameraMini.Target) = (mainCameraForcusRT, miniCameraForcusRT);
    }

    /// <summary>As large as the window is now.</summary>
    public RenderTexture CreateDeputyCameraRT()
    {
        var (width, height) = ((int)Screen.Size.X, (int)Screen.Size.Y);
        Log.Info($"CreateDeputyCameraRT : w : {width} h : {height}");
        if (deputyCameraRT != null && !Fits(deputyCameraRT, width, height))
        {
            Log.Info("ReCreate DeputyCameraRT!!!");
            Release(ref deputyCameraRT);
        }
        return deputyCameraRT ??= RenderTexture.Take(width, height, Format.Half, "deputyCameraRT");
    }

    /// <summary>Keeps its first size.</summary>
    public RenderTexture CreateDeputyMiniCameraRT()
    {
        var width = (int)Screen.Size.X;
        deputyMiniCameraRT ??= RenderTexture.Take(width, width / 16 * 9, Format.Half, "deputyMiniCameraRT");
        return LayerCom.Get.cameraMini.Target = deputyMiniCameraRT;
    }

    public void ReleaseRTMain()
    {
        Release(ref mainCameraRT);
        Release(ref miniCameraRT);
        Release(ref mainLayerRT);
        Release(ref miniLayerRT);
        Release(ref mainCameraDepthRT);
    }

    public void ReleaseRTFocus()
    {
        Release(ref mainCameraForcusRT);
        Release(ref miniCameraForcusRT);
    }

    /// <summary>The picture as it is in the file now, in the texture that everybody holds; null without such a file.</summary>
    public Texture? RefreshTex2D(string path)
    {
        if (!File.Exists(path)) return null;
        if (!tex2dMap.TryGetValue(path, out var texture)) return TryLoad(path, out texture) ? texture : null;
        if (Files.Read(path) is { } bytes && Pixels.Decode(bytes) is { } picture) texture.Upload(picture);
        else Log.Error($"{path} is no longer a picture: the one from before stays");
        return texture;
    }

    /// <summary>The picture as it was when it was first asked for.</summary>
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

    static (int Width, int Height) Drawable(int width, int height)
    {
        var shrink = Math.Min(1, MathF.Sqrt(MostPixels / Math.Max(1, (float)width * height)));
        return (Side(width), Side(height));

        int Side(int px) => Math.Clamp((int)(px * shrink), 1, RenderTexture.MaxSize);
    }

    static bool Fits(RenderTexture picture, int width, int height) => picture.Width == width && picture.Height == height;

    static void Release(ref RenderTexture? picture)
    {
        if (picture == null) return;
        // The cameras of the old scene still stand for a frame.
        if (LayerCom.Get.layers.Alive())
            foreach (var camera in (ReadOnlySpan<Camera>)[LayerCom.Get.cameraMain, LayerCom.Get.cameraDeputy, LayerCom.Get.cameraMini])
                if (camera.Target == picture) camera.Target = null;
        picture.Release();
        picture = null;
    }
}
