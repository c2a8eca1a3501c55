using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.CapturePainting.Types;

namespace Tovix3.Painting;

// The capture command: which picture each shot type takes.
public sealed partial class PaintingCom
{
    public Shotcut GetShotcut => field ??= Object.Add<Shotcut>();
    /// <summary>True while the main camera is drawn for a captured page.</summary>
    public bool IsShoting { get; private set; }
    /// <summary>True while a depth shot is drawn.</summary>
    public bool IsDepthCopy { get; private set; }

    /// <summary>The size of the main camera's pictures. The view's render target may be smaller, or may not exist.</summary>
    internal Vector2 MainShotSize => tempPaintingMsg switch
    {
        { IsNeedBlend: true } => curGridRect.Size,
        { PageSize: { } page } => new(page.Width, page.Height),
        _ => LayerCom.Get.IsViewModeCamera ? LayerCom.Get.cameraMain.SizePx : Screen.Size,
    };

    /// <summary>The size that this picture has on the finished page, which the view may show smaller.</summary>
    internal Vector2 FinishedShotSize => tempPaintingMsg switch
    {
        { IsNeedBlend: true } => ProtocalTools.MaskToRect(originNode!).Size,
        not null => new(finishedSize.Width, finishedSize.Height),
        _ => MainShotSize,
    };

    Size finishedSize = new();   // of a page without layers
    (CapturePainting Request, Pixels Picture)? prepared;

    /// <summary>Takes the picture of a request that will get its path later. Null gives that picture up.</summary>
    public void Prepare(CapturePainting? request)
    {
        prepared = null;
        if (request != null && ShotFor(request) is { } shot) GetShotcut.Enqueue(Take);

        void Take()
        {
            try { prepared = (request, shot(request)); }
            catch (InvalidOperationException) { }   // The request will fail for the same reason, and tell it.
        }
    }

    Pixels? FindPrepared(CapturePainting request) =>
        prepared is var (asked, picture) && asked.Equals(new CapturePainting(request) { Path = "" }) ? picture : null;

    void CapturePainting(CapturePainting request) => GetShotcut.Enqueue(() =>
    {
        if (request.ShotType == ShotType.Aidepth && !IsDefaultMode && !IsDepthCut) CopyDepth(request);
        if (ShotFor(request) is { } shot) GetShotcut.Save(request, () => FindPrepared(request) ?? shot(request), Answer);
        else Answer(ReasonForNoShot(request.ShotType));

        void Answer(string? error)
        {
            if (error == null) ProtocalTools.SendProtocal(Method.UpdateGrid3D);
            else ProtocalTools.SendProtocal(Method.CapturePainting, new CapturePainting(request) { Error = error });
        }
    });

    static string ReasonForNoShot(ShotType type) => type switch
    {
        ShotType.Shotcut => "a page with layers needs a renderSize",
        ShotType.FinPage => "FinPage needs the view mode Camera, which SetViewMode sets",
        _ => $"{ProtocalTools.NameOf(type)} writes no file; CreateAIPic takes the control images",
    };

    /// <summary>Null for requests that get no file. The AI shot types belong to <see cref="AICom"/>.</summary>
    Func<CapturePainting, Pixels>? ShotFor(CapturePainting request) => request.ShotType switch
    {
        ShotType.To2D => IsManga && IsDepthCut ? CapturePanel : CaptureMainCamera,
        ShotType.MainRt when LayerCom.Get.IsViewModeDefault => IsDepthCut ? CapturePanel : CaptureMainCamera,
        ShotType.MainRt => CaptureMainRT,
        ShotType.FinPage when !LayerCom.Get.IsViewModeCamera => null,
        ShotType.FinPage when IsManga => IsDepthCut ? shot => CapturePage(shot, tempPaintingMsg!.PageSize) : CaptureMainCamera,
        ShotType.FinPage => CaptureFinPage,
        ShotType.Shotcut when IsDepthCut && request is { RenderSize: null, Path: not "" } => null,
        ShotType.Shotcut => CaptureView,
        _ => null,
    };

    // A composited page never shows the painted sky, so it must not take the place of the gradient that the request turns off.
    TemporaryChanges PrepareLayerShot(CapturePainting request)
    {
        var changes = Shotcut.PreShoting(request);
        var camera = LayerCom.Get.cameraMain;
        if (IsDepthCut && !request.ShowBgColor) changes.Set(camera.Background, default, color => camera.Background = color);
        return changes;
    }

    Pixels CaptureMainCamera(CapturePainting request)
    {
        using var changes = PrepareLayerShot(request);
        return Shotcut.Draw(LayerCom.Get.cameraMain, MainShotSize, changes).Read();
    }

    // Outside the free view, the grid and the background stay as the view shows them.
    Pixels CaptureMainRT(CapturePainting request)
    {
        using var changes = Shotcut.PreShoting();
        return Shotcut.Draw(LayerCom.Get.cameraMain, MainShotSize, changes).Read();
    }

    /// <summary>The camera's picture, cut to its panel on a transparent page of the size of the layer files.</summary>
    Pixels CapturePanel(CapturePainting request)
    {
        using var changes = PrepareLayerShot(request);
        var size = tempPaintingMsg!.OriginSize;
        var image = Shotcut.Draw(LayerCom.Get.cameraMain, ProtocalTools.MaskToRect(originNode!).Size, changes);
        var shot = new PipelineContext { rtCamera = image };
        changes.AtEnd(shot.Release);
        shot.Init((int)size.Width, (int)size.Height);
        new BlendShotcutPipeline().Blend(shot, originNode!);
        return Utils.CreateTex2DWithRT(shot.rtTempBlend);
    }

    /// <summary>The page as the view shows it, at any size.</summary>
    Pixels CapturePage(CapturePainting request, Size size)
    {
        Log.Info("完整合图...");
        using var changes = Shotcut.PreShoting(request);
        changes.Set(false, true, isOn => IsShoting = isOn);
        var isViewSize = size.Equals(tempPaintingMsg!.PageSize);
        var (page, root) = isViewSize ? (context, tempPaintingMsg.TovixLayer) : PreparePage(size, changes);
        page.rtCamera = Shotcut.Draw(LayerCom.Get.cameraMain, ProtocalTools.MaskToRect(root.Nodes[page.activeIndex]).Size, changes);
        page.rtTemp = RenderTexture.Take(page.width, page.height, Format.Half, "page shot");
        changes.AtEnd(page.rtTemp.Release);
        pagePipeline.Blend(page, root);
        var picture = Utils.CreateTex2DWithRtByHDR(page.rtTemp);
        QuadComponent.DrawTopImages(picture);
        return picture;
    }

    /// <summary>Opens the page for one capture in another size than the view's.</summary>
    (PipelineContext, TovixLayer2D) PreparePage(Size size, TemporaryChanges changes)
    {
        var message = new OpenPainting(tempPaintingMsg) { PageSize = size, TovixLayer = originTree!.Clone() };
        if (LayerTree.FindFault(message, "renderSize") is { } fault) throw new InvalidOperationException(fault);
        LayerTree.CompressTovixLayerNode(message.TovixLayer, size.Width / message.OriginSize.Width);
        var page = new PipelineContext { activeIndex = context.activeIndex, ImagesAtOnce = 1 };
        RenderTexture? image = null;   // all images of a large page would not fit into the memory
        changes.AtEnd(page.Release);
        changes.AtEnd(() => image?.Release());
        page.Init((int)MathF.Ceiling(size.Width), (int)MathF.Ceiling(size.Height), path =>
        {
            image?.Release();
            return image = images.Resize(path, message);
        });
        CreateBomAndTopTex(page, message.TovixLayer);
        return (page, message.TovixLayer);
    }

    /// <summary>Fills <see cref="ResCom.GetDepthCopyRT"/>.</summary>
    void CopyDepth(CapturePainting request)
    {
        if (!LayerCom.Get.layers.Alive()) return;
        using var changes = Shotcut.PreShoting(request);
        changes.Set(false, true, SetFrontImgEnable);
        changes.Set(false, true, isOn => IsDepthCopy = isOn);
        DrawIntoView(changes);
    }

    /// <summary>Draws the main camera into the textures of the view, which draws it again once the changes are taken back.</summary>
    static void DrawIntoView(TemporaryChanges changes)
    {
        var camera = LayerCom.Get.cameraMain;
        changes.AtEnd(camera.Redraw);
        if (camera.Target != null) Drawing.Render(camera);
    }

    /// <summary>The layer stack as it lies in the window, on a transparent background.</summary>
    static Pixels CaptureFinPage(CapturePainting request)
    {
        var view = LayerCom.Get;
        var layers = view.layers!;
        using var changes = Shotcut.PreShoting(request);
        DrawIntoView(changes);
        foreach (var part in (Component[])[layers.mangaPanel, layers.mangaBlack, layers.axisCube, layers.miniView.Transform.Parent!])
            changes.Set(part.Object.Active, false, active => part.Object.Active = active);
        changes.Set(false, true, view.SetCameraBGClear);
        changes.Set(view.cameraUI.Background, default, color => view.cameraUI.Background = color);
        return Shotcut.Draw(view.cameraUI, Screen.Size, changes).Read();
    }

    /// <summary>What the view shows. For a composited page, a size has to be asked for.</summary>
    Pixels CaptureView(CapturePainting request)
    {
        var camera = LayerCom.Get.mainCamera;
        using var changes = Shotcut.PreShoting();
        if (request.RenderSize != null)
        {
            var hidden = SceneLayers.Symbols | (request.ShowGuides ? 0 : 1u << SceneLayers.Grid);
            changes.Set(camera.Mask, camera.Mask & ~hidden, mask => camera.Mask = mask);
        }
        if (IsDepthCut && LayerCom.Get.IsViewModeCamera)
        {
            var page = CapturePage(request, request.RenderSize!);
            return request.IsMask ? ShotcutMask(page, page.Height / tempPaintingMsg!.PageSize.Height) : page;
        }
        var viewSize = LayerCom.Get.IsViewModeCamera ? MainShotSize : Screen.Size;
        var size = viewSize;
        if (request.RenderSize is { } wanted)
        {
            size = new(wanted.Width, wanted.Height);
            // The free view's mask may be wider than the picture that was asked for, and must keep its shape.
            if (request.IsMask && LayerCom.Get.IsViewModeDefault && CameraCom.Get.GetHollowOutMaskByIndex(-1) is (_, _, _, true))
                size.X = MathF.Round(size.Y * viewSize.X / viewSize.Y);
        }
        var picture = Shotcut.Draw(camera, size, changes).Read();
        if (request.RenderSize != null) QuadComponent.DrawTopImages(picture);
        // The field of view is vertical, so the mask grows with the height.
        return request.IsMask ? ShotcutMask(picture, size.Y / viewSize.Y) : picture;
    }

    /// <summary>Crops the picture to the current camera's mask, if that is on.</summary>
    internal static Pixels ShotcutMask(Pixels picture, float scale = 1)
    {
        var (maskWidth, maskHeight, _, isOn) = CameraCom.Get.GetHollowOutMaskByIndex(-1);
        Log.Info($"ShotcutMask w : {maskWidth} h : {maskHeight} : isOn : {isOn}");
        if (!isOn) return picture;
        var window = Vector2.Round(LayerCom.Get.MaskWindow(maskWidth, maskHeight) * scale);
        var width = (int)Math.Clamp(window.X, 1, picture.Width);
        var height = (int)Math.Clamp(window.Y, 1, picture.Height);
        var left = (picture.Width - width) / 2;
        var bottom = (picture.Height - height) / 2;
        Log.Info($"ShotcutMask ND  A: ({left}, {bottom})  C: ({left + width}, {bottom + height})");
        var crop = new Pixels(width, height);
        for (var y = 0; y < height; y++)
            picture.Bytes.AsSpan(((bottom + y) * picture.Width + left) * 4, width * 4).CopyTo(crop.Bytes.AsSpan(y * width * 4));
        return crop;
    }
}
